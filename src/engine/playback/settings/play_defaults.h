#pragma once

#include <cstdint>

#include "engine/playback/midi/sync.h"
#include "engine/records/playback_options.h"

// PLAYDEFS::flags.
enum PlayDefaultsFlag : uint16_t {
    kPlaysRecordedTimes = 0x0001,  // these two are a run's performance flags
    kPlaysRecordedVelocities = 0x0002,
    kSendsPatchesFirst = 0x0010,
    kPlaysTempoChanges = 0x0020,
    kPlaysMidiData = 0x0080,
    kPlayDefaultsLoaded = 0x0200,
    kPlayControlsCheckbox = 0x0400,
    kReloadsRepeats = 0x0800,
    kSyncChasesControllers = 0x1000,
    kSyncChasesPatches = 0x2000,
    kPlaySyncMask = 0xC000,

    kPerformanceFlags = kPlaysRecordedTimes | kPlaysRecordedVelocities,
    kPlaybackOptionGroup = kPerformanceFlags | kPlaysTempoChanges | kPlaysMidiData,
};

// PLAYDEFS::expressionState: what holds at the start of a run.
enum ExpressionState : int32_t {
    kChaseExpressions = 0,  // what the music before it has set
    kResetExpressions = 1,
    kContinueExpressions = 2,  // what held when the last such run ended
};

// In this edition patches are always sent and the clock is the program's own, whatever the document says.
PLAYDEFS LoadPlayDefs();
// Nothing that is set in them outlasts the run.
inline void SavePlayDefs(const PLAYDEFS&) {}

PlaySyncMode GetPlaySyncMode(const PLAYDEFS& defaults);
void SetPlaySyncMode(PLAYDEFS& defaults, PlaySyncMode mode);
// Switches all of kPlaybackOptionGroup on, or off when they were, as an undoable step.
void TogglePlaybackOptions(PLAYDEFS& defaults);

// Without defaults those of the document count. With `check_internal` false for the internal sound, which
// gets its patches another way.
bool GetSendPatchesBeforePlay(const PLAYDEFS* defaults, bool check_internal);
inline bool GetPlayDefs_SendPatchesBeforePlay() { return GetSendPatchesBeforePlay(nullptr, false); }
void SetPlayDefs_SendPatchesBeforePlay(bool on);
