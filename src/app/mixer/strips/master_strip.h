#pragma once

#include "app/mixer/strips/strip.h"
#include "app/mixer/views/level_view.h"

// What holds for all staves: mute and solo, volume, and the room that their sound fills.
class MasterTrack final : public Strip {
public:
    MasterTrack();
    void refresh() override;

private:
    void press(int16_t item) override;

    LevelView& reverb_;
    LevelView& volume_;
};
