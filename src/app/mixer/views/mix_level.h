#pragma once

#include <cstdint>
#include <string>

#include "engine/playback/settings/play_spec_handler.h"

// What a fader or a dial shows and changes: volume, pan or reverb of a staff, of one of its entries, or of
// the master. Its value counts from 0 to most().
struct MixLevel {
    static constexpr int16_t kMaster = -2;  // in the place of a slot

    PlayController which = kVolumeController;
    int16_t slot = kMaster;
    int16_t entry = KC_PlaySpecHandler::kWholeStaff;

    int most() const;
    int value() const;   // kNoPlayValue or kMixedPlayValue where there is none
    int16_t on() const;  // whether it is sent: 1 or 0; kNoPlayValue: there is no such setting
    void set_value(int value) const;
    void set_on(bool on) const;

    int32_t undo_name() const;
    std::string words_for(int value) const;

private:
    bool is_track_volume() const;
};
