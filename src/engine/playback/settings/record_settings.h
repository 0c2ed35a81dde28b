#pragma once

#include <cstdint>
#include <span>

// Which staves a recording goes to.

enum SPLIT_TYPE : int16_t {
    kNoSplit = 0,
    kSplitAtKey = 1,
    kSplitByHands = 3,
    kSplitByChannel = 6,  // each staff and layer says for itself whether it records; else one of them does
};
inline SPLIT_TYPE SplitType = kNoSplit;

struct RECORD_SETTING {
    int16_t value = 0;  // the virtual channel that is listened to
    bool records = false;
    bool operator==(const RECORD_SETTING&) const = default;
};

// Of a staff. Index 0 is the whole staff, 1 to 4 are its layers; others are ignored.
struct RECORD_SPEC {
    static constexpr int kWholeStaff = 0, kSettings = 5;

    uint16_t recordBits = 0;
    int16_t values[kSettings] = {};

    RECORD_SPEC() = default;
    explicit RECORD_SPEC(int16_t staff) { LoadRecordSpec(staff); }
    void LoadRecordSpec(int16_t staff);
    void SaveRecordSpec(int16_t staff) const;

    void SetRecordSpec(RECORD_SETTING setting, int index);
    // The whole staff listens where the current layer does.
    RECORD_SETTING GetRecordSetting(int index) const;
    // As the record of staff 0 holds the one target.
    void SetRecordSpec_NonMultiTrack(int16_t staff, int16_t layer);
};
static_assert(sizeof(RECORD_SPEC) == 12);

// What records unless channels decide.
struct RecordTarget {
    static constexpr int16_t kAllLayers = -1;

    int16_t staff = 0;  // 0: none
    int16_t layer = kAllLayers;
    bool operator==(const RecordTarget&) const = default;
};
RecordTarget LoadRecordSpec_NonMultiTrackData();
// The same as it counts: the first staff stands in for one that is gone.
RecordTarget GetRecordTarget();
void SaveRecordSpec_NonMultiTrackData(int16_t staff, int16_t layer);

// The split to go back to when the tap-tempo staff no longer records.
void SetTapTempoSaveSplitType(SPLIT_TYPE type);
SPLIT_TYPE GetTapTempoSaveSplitType();

void LoadFlowtakeRecordSettings(int16_t staff, RECORD_SETTING& whole, std::span<RECORD_SETTING> layers);
