#pragma once

#include <cstdint>
#include <vector>

#include "engine/records/units.h"

struct TIMESIG;

// Elements of the two lists of a composite metre. Elements form groups: 3/8 + 2/8 is two groups, (3+2)/8 one
// group of two elements.
inline constexpr uint16_t kStartsGroup = 0x0001;

struct BeatElement {
    uint16_t whole = 0;     // units
    uint16_t fraction = 0;  // of a further unit: numerator in the high byte, denominator in the low one
    uint16_t flags = 0;
    bool operator==(const BeatElement&) const = default;
};
struct DurationElement {
    uint16_t duration = 0;  // of a unit, ODU
    uint16_t flags = 0;
    bool operator==(const DurationElement&) const = default;
};

// One inci of a list of beats or durations, and the numbers of the lists.
struct TIMEUPPER {
    BeatElement elements[2];
    static uint16_t GetNewCmper();  // 0 when none is free
    static bool Delete(uint16_t number);
};
struct TIMELOWER {
    DurationElement elements[3];
    static uint16_t GetNewCmper();
    static bool Delete(uint16_t number);
};
static_assert(sizeof(TIMEUPPER) == 12 && sizeof(TIMELOWER) == 12);

// Both sides of a composite metre in memory: "upper" the beats, "lower" their durations.
class COMPTIMESIG {
public:
    static constexpr int kMostUpper = 24;
    static constexpr int kMostLower = 6;

    void ClearUpper() { upper_.clear(); }
    void ClearLower() { lower_.clear(); }

    // Makes the element the last one of its side. False, and nothing changes, for a position that would
    // leave a gap or is past the limit.
    bool AddUpper(int16_t group, int16_t element, const BeatElement& data);
    bool AddLower(int16_t group, int16_t element, const DurationElement& data);
    bool GetUpper(int16_t group, int16_t element, BeatElement& out) const;
    bool GetLower(int16_t group, int16_t element, DurationElement& out) const;

    int16_t CountUpperGroups() const;
    int16_t CountLowerGroups() const;
    int16_t CountUpperElements(int16_t group) const;
    int16_t CountLowerElements(int16_t group) const;

    // False when there is no such list; the side is empty then.
    bool LoadUpper(uint16_t number);
    bool LoadLower(uint16_t number);
    void SaveUpper(uint16_t number) const;
    void SaveLower(uint16_t number) const;

    bool operator==(const COMPTIMESIG&) const = default;

private:
    std::vector<BeatElement> upper_;
    std::vector<DurationElement> lower_;
};

// A beat of a metre, and the units that it divides into.
struct MetreBeat {
    ODU duration;
    int16_t divisions;
    ODU unit;
};
// The beats of any metre; empty when the metre makes no sense.
void ExpandBeats(const TIMESIG& metre, std::vector<MetreBeat>& beats);
