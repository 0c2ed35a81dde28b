#pragma once

#include <cstdint>

#include "engine/containers/notice.h"
#include "engine/score/time/time_range.h"

// What gPlaySpecHandler has changed.
struct PlaySettingChange {
    enum Kind : uint8_t {
        kEverything,  // another document, other staves, or undo
        kMasterVolume,
        kMasterReverb,
        kMasterSolo,
        kMasterMute,
        kInstPatch,
        kInstVirtChannel,
        kSplitType,
        // These name a slot.
        kStaffInst,
        kStaffPatch,
        kStaffVirtChannel,
        kChannelSpec,
        kSolo,
        kMute,
        kRecord,
        kRecordChannel,
    };
    static constexpr int16_t kWholeStaff = -1;

    Kind kind = kEverything;
    int16_t slot = -1;
    int16_t entry = kWholeStaff;  // or a PlayEntry; what sums up the staff has changed with it
    uint8_t controller = 0;       // of kChannelSpec
    bool operator==(const PlaySettingChange&) const = default;
};

// What playback tells the rooms above.
namespace notices {

// Somebody has asked for a run; nothing is set up yet.
inline Notice<> playback_called;
// Music is about to be heard from this point and pass, at this position of the music queue behind the
// count-off: for the cursor, the meters and the movie. `playback_ends` follows when all is quiet again.
inline Notice<MEASPOINT, int16_t, ODU> playback_starts;
inline Notice<> playback_ends;
// The run is ending, and etimeMIDI still tells where the music is.
inline Notice<> playback_counter_due;

inline Notice<const PlaySettingChange&> play_setting_changed;

}  // namespace notices
