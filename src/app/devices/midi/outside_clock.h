#pragma once

#include <cstdint>

#include "engine/playback/midi/packet.h"
#include "engine/playback/midi/sync.h"
#include "engine/utility/texts/time_code.h"

// The time that somebody else keeps: by MIDI clock, time code or taps. `now` is always the system's own time
// in ms.
class OutsideClock {
public:
    struct Verdict {
        bool is_input = true;     // the packet goes on to the input queue
        bool needs_time = false;  // the system's own clock must run from now on
    };

    PlaySyncMode mode = kSyncSendsClock;

    bool Leads() const { return SyncCountsODU(mode) || mode == kSyncToTimeCode; }
    // Nothing of the music may be sent yet.
    bool IsAwaited() const { return SyncCountsODU(mode) && state_ != kRunning; }
    void Rest() { state_ = kWaiting, growing_frame_ = last_frame_ = {}; }

    // While it leads: ODU, or ms of time code, which are 0 until the first frame has come.
    int32_t TimeAt(int32_t now) const;
    // While it counts ODU.
    void SetTime(ODU time, int32_t now);

    Verdict Hear(const MIDIPACKET& packet, int32_t now);

private:
    enum State : int16_t { kWaiting, kStarted, kRunning };

    Verdict HearClock(const MIDIPACKET& packet, int32_t now);
    void HearQuarterFrame(const MIDIPACKET& packet, int32_t now);
    int32_t TimeOfCode(int32_t now) const;
    void Tap(uint8_t key, int32_t now);
    ODU WorthOfTap(uint8_t key) const;
    void ReportTempo(int32_t now) const;
    void Tick(int32_t now) { previous_tick_ = last_tick_, last_tick_ = now; }

    State state_ = kWaiting;
    int32_t last_tick_ = 0, previous_tick_ = 0;  // ms of the last two ticks or taps
    int32_t ticks_ = 0, first_tick_ = 0;         // 24 to the quarter note

    MTCFrame growing_frame_, last_frame_;

    ODU beat_, previous_beat_;  // what the last two taps are worth
    ODU tap_position_;
    int taps_to_count_in_ = 0;
};
