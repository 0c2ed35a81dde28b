#pragma once

#include <optional>
#include <utility>

#include "app/midi/edits/midi_edits.h"

// What is picked in the MIDI window, and the region that it lies in.
struct PickedMusic {
    TMXREGION region;
    MidiSelection selection;
};

// While one lives, the tool's commands work on what was picked, or on nothing, in place of the selected
// region.
class StPickedMusic {
public:
    explicit StPickedMusic(std::optional<PickedMusic> picked)
        : picked_(std::move(picked)), before_(std::exchange(current_, this)) {}
    ~StPickedMusic() { current_ = before_; }
    StPickedMusic(const StPickedMusic&) = delete;
    StPickedMusic& operator=(const StPickedMusic&) = delete;

    // Null outside of the window.
    static const StPickedMusic* current() { return current_; }
    const std::optional<PickedMusic>& get() const { return picked_; }

private:
    std::optional<PickedMusic> picked_;
    const StPickedMusic* before_;
    inline static const StPickedMusic* current_ = nullptr;
};
