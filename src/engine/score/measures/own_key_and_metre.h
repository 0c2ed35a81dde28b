#pragma once

#include <cstdint>

struct TIMESIG;

// FLOATS::flags. The last three are those of a TIMESIG.
enum OwnKeyFlag : uint16_t {
    kShowsOtherOwnMetre = 0x0200,
    kHasOwnMetre = 0x0400,
    kHasOwnKey = 0x0800,
};

// The key and the metre of one staff in one measure. They count only while the staff's definition says that
// it has its own.
struct FLOATS {
    uint16_t key = 0;
    uint16_t beats = 0, beatDur = 0;
    uint16_t reserved = 0;
    uint16_t flags = 0;
    uint16_t dispBeats = 0, dispBeatDur = 0, dispFlags = 0;
    uint16_t reserved2[2] = {};

    bool Load(int16_t staff, int16_t measure);
    void Save(int16_t staff, int16_t measure) const;
    static bool Exist(int16_t staff, int16_t measure);
    static bool Delete(int16_t staff, int16_t measure);  // with its composite lists

    // As for a measure.
    void GetTimeSig(TIMESIG& out) const;
    void SetTimeSig(const TIMESIG& metre);
    void DeleteTimeSig();
    void GetDispTimeSig(TIMESIG& out) const;
    void SetDispTimeSig(const TIMESIG& metre);
    void DeleteDispTimeSig();
    void ReverseBytes();
    bool operator==(const FLOATS&) const = default;
};
static_assert(sizeof(FLOATS) == 20);

// Makes and removes the records of a staff as its definition asks. What is seen and heard stays the same.
void UpdateFloatKeyAndTimeRecords(int16_t staff, int16_t first, int16_t last);
