#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "engine/records/far_limits.h"
#include "engine/records/fret_style.h"

// A document's styles have numbers from 1 on, without gaps. Each chord names one. Texts are the document's
// bytes.
class KCFretStyle : public FretStyleData {
public:
    static constexpr int kMostFrets = 63;

    KCFretStyle() { Init(); }
    explicit KCFretStyle(uint16_t number) { LoadFretStyle(number); }
    KCFretStyle(const KCFretStyle& other) : FretStyleData(other) {}  // the copy has no number
    KCFretStyle& operator=(const KCFretStyle& other);
    bool operator==(const KCFretStyle& other) const;

    void Init();
    bool LoadFretStyle(uint16_t number);  // false: it has the defaults
    void SaveFretStyle(bool create);
    void SaveFretStyle(uint16_t number, bool create);
    static bool Exist(uint16_t number);
    static uint16_t GetNextCmper();
    static bool Sweep(uint16_t& number);
    static bool IsUsed(uint16_t number);  // by a chord
    // Its chords take the replacement. Later styles move down, and chords and the default follow them.
    static bool Delete(uint16_t number, uint16_t replacement);
    // Those from this number on give way to earlier ones that are equal.
    static void StripDupAddedFretStyles(uint16_t first_added);

    uint16_t number() const { return number_; }
    int16_t GetDefNumFrets() const;
    void SetDefNumFrets(int16_t count);
    std::string GetName() const;
    void SetName(std::string_view text);
    std::string GetFretNumText() const;
    void SetFretNumText(std::string_view text);

private:
    uint16_t number_ = 0;
};

constexpr OFIX length_of(FretStyleData::Distance d) { return within_limits(OFIX(d.high * 0x10000 + d.low)); }
constexpr FretStyleData::Distance style_distance(OFIX length) {
    return {int16_t(length.value >> 16), uint16_t(length.value)};
}

// The size of all diagrams of the document: from 10 to 1000, with two decimals. With `store` it is an
// undoable step.
float GetGlobalFretPercent();
void SetGlobalFretPercent(float percent, bool store);
