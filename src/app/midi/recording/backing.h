#pragma once

#include <vector>

#include "app/midi/recording/beat.h"
#include "engine/playback/run/play_request.h"

// The music that a person plays to: the click, and the staves that aren't recorded. It goes on behind the end
// of the score.
class Backing : public Beat {
public:
    Backing(const PlayRequest& request, const std::vector<INPUTMAP_INFO>& recorded);
    ~Backing() override;

    bool is_ready() const override { return ready_; }
    void follow(Take& take, const Heard& heard) override;
    ODU now() const override;

private:
    void play_on(Take& take) const;

    bool ready_ = false;
    bool plays_ = false;  // the start signal has come
};
