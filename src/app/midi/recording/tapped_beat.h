#pragma once

#include <deque>
#include <optional>

#include "app/midi/recording/beat.h"
#include "app/midi/recording/settings.h"

// A person taps the beat with one key or pedal, flowtap, while playing with the others. Neither music nor
// click sound. Where a note lies between two taps is known with the second one.
class TappedBeat : public Beat {
public:
    explicit TappedBeat(int16_t first_measure);
    ~TappedBeat() override;

    bool is_ready() const override { return ready_; }
    void follow(Take& take, const Heard& heard) override;
    // What was played behind the last tap goes on as fast as before it.
    void finish(Take& take, const Heard& heard) override;
    ODU now() const override;

private:
    struct Tap {
        int32_t milliseconds;
        ODU position;
    };
    ODU position_at(int32_t milliseconds) const;
    void tap(int32_t milliseconds);
    void place_waiting(Take& take, const Heard& heard);

    const int16_t first_measure_;
    bool ready_ = false;
    std::optional<Tap> before_, last_;
    int16_t worth_ = flowtap.beatLength, next_worth_ = worth_;  // of a tap, in ODU
    std::deque<MIDIPACKET> waiting_;
};
