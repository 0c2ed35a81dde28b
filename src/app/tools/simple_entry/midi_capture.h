#pragma once

#include <cstdint>
#include <map>
#include <optional>

// The keys of one chord on the MIDI keyboard, each with the virtual channel that it came on.
using PlayedChord = std::map<int16_t, int16_t>;

// Gathers what is received into chords. It never waits: ask it again and again.
class KCMidiHandler {
public:
    static constexpr int32_t kChordMs = 100;  // from a chord's first key to its last

    // Also after somebody else has stopped MIDI; nothing happens while all runs.
    bool StartMIDI();
    void StopMIDI();
    void FlushMIDI();

    // The oldest chord that is complete, with no more keys than an entry has notes.
    std::optional<PlayedChord> CaptureMidiChord();

private:
    bool started_ = false;
    PlayedChord keys_;
    int32_t first_time_ = 0;  // on the MIDI clock
    int64_t closes_at_ = 0;   // on the monotonic one, which nobody stops or sets
};
