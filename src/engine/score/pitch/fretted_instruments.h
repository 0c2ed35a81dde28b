#pragma once

#include <cstdint>

#include "engine/containers/list.h"

class EKeySig;
struct TENTRY;

struct KCStringData {
    uint8_t pitch = 0;  // of the open string, a MIDI key
    uint8_t reserved = 0;
    bool operator==(const KCStringData&) const = default;
};

// An instrument with strings and frets. String 1 is the highest. A diatonic one, such as a dulcimer, has
// frets on some semitones only.
class KCFretInst {
public:
    static constexpr int kMostFrets = 63;
    static constexpr int kMostStrings = 24;
    static constexpr int kNameSize = 48;

    KCFretInst() { Init(); }
    explicit KCFretInst(uint16_t number) { LoadFretInst(number); }
    KCFretInst(const KCFretInst& other) { *this = other; }
    KCFretInst& operator=(const KCFretInst& other);  // the copy has no number
    bool operator==(const KCFretInst& other) const;

    void Init();  // a guitar
    bool LoadFretInst(uint16_t number);
    void SaveFretInst(bool create);
    void SaveFretInst(uint16_t number, bool create);
    static bool Exist(uint16_t number);
    static uint16_t GetNextCmper();
    static bool Sweep(uint16_t& number);
    static bool IsUsed(uint16_t number);  // by more than the document's choice of a standard one
    // Later instruments move down, and staves, styles and fretboards follow.
    static bool Delete(uint16_t number);
    static uint16_t CreateSingleStringInst(int16_t pitch);

    uint16_t number() const { return number_; }
    int16_t GetNumFrets() const { return int16_t(header_.frets); }
    void SetNumFrets(int16_t frets);
    int16_t GetNumStrings() const { return int16_t(strings_.count()); }
    void SetNumStrings(int16_t strings);
    int16_t GetStringPitch(int16_t string) const;
    void SetStringPitch(int16_t string, int16_t pitch);
    int16_t GetBriskClef() const { return int16_t(header_.clef); }
    void SetBriskClef(int16_t clef) { header_.clef = uint16_t(clef); }
    void GetName(char* buffer, int16_t length) const;
    void SetName(const char* name);

    bool is_chromatic() const { return !mask(); }
    // Between frets and semitones above the open string.
    int16_t FretToPitchOffset(int16_t fret) const;
    int16_t PitchOffsetToFret(int16_t offset, bool& exact) const;
    // Distances between the frets: "2,2,1,2,2,2,1".
    void GetDiatonicTextDefinition(char* buffer, int16_t length) const;
    void SetDiatonicTextDefinition(const char* text);

    // Finds a string and a fret for each note. `store` keeps the choice with the entry; else choices kept
    // before hold.
    void PlaceEntry(TENTRY& entry, const EKeySig& key, int16_t lowest_fret, bool store, int16_t capo) const;

    void ConvertToTmxR8v2();
    void ReverseBytes();

private:
    struct Header {
        uint16_t mask[2] = {};  // bit k: a fret k + 1 semitones up
        uint16_t frets = 20;
        uint16_t strings = 6;
        uint16_t clef = 0;
        uint16_t reserved = 0;
        char name[kNameSize] = {};
    };
    static_assert(sizeof(Header) == 60);

    uint32_t mask() const { return uint32_t(header_.mask[1]) << 16 | header_.mask[0]; }

    Header header_;
    TMXLIST<KCStringData> strings_;
    uint16_t number_ = 0;
};
