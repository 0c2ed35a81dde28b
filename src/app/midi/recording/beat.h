#pragma once

#include <functional>

#include "app/midi/recording/take.h"

// Who gives the beat of a recording, and so tells where in the score the player is. MIDI runs, and what is
// received waits in the input queue, for as long as it lives.
class Beat {
public:
    Beat() = default;
    virtual ~Beat() = default;
    Beat(const Beat&) = delete;
    Beat& operator=(const Beat&) = delete;

    // False when MIDI couldn't be started, which the person was told.
    virtual bool is_ready() const = 0;

    // Takes what has come in, and hands on what isn't a sign, as soon as its place in the music is known.
    // Tells the take which measures come.
    using Heard = std::function<void(ODU time, const MIDIPACKET& packet)>;
    virtual void follow(Take& take, const Heard& heard) = 0;
    // Once more, at the very end.
    virtual void finish(Take& take, const Heard& heard) { follow(take, heard); }

    // On the same time line.
    virtual ODU now() const = 0;
};
