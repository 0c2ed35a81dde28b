#pragma once

#include <cstdint>

// Whose time a performance keeps.

enum PlaySyncMode : int16_t {
    kSyncNone = 0,
    kSyncSendsClock = 1,
    kSyncToClock = 2,  // follows incoming MIDI clock; the queues count ODU
    kSyncToTimeCode = 3,
    kSyncToTaps = 4,  // the queues count ODU
    kSyncSendsTimeCode = 8,
    kSyncSendsBoth = 9,
};
constexpr bool SyncCountsODU(PlaySyncMode mode) { return mode == kSyncToClock || mode == kSyncToTaps; }
constexpr bool SyncSendsClock(PlaySyncMode mode) { return mode == kSyncSendsClock || mode == kSyncSendsBoth; }

// Other threads read all of these: while the MIDI system runs, change them under a MidiLock.

// What the MIDI setup chose; a run may put a mode of its own here.
inline PlaySyncMode MidiSyncMode = kSyncNone;

inline constexpr int16_t kTapsByKey =
    -1;  // no tap staff: B, C and D around middle C tap eighths, quarters, halves
inline int16_t ExternalSyncTapStaff = 32767;
inline int16_t ExternalSyncTapCountoffTaps = 4;
inline bool ExternalSyncTapUseSpaceBar = true;
inline int32_t ExternalSyncTapInitialODUtoRTU = 0;  // ms per ODU, 16.16, until the second tap

// What SetMIDITimer was given last.
inline int32_t LastTimeRTU = 0;
