#pragma once

#include "app/devices/menus/popups.h"
#include "app/mixer/strips/strip.h"
#include "app/mixer/views/level_view.h"
#include "app/mixer/views/meter_view.h"
#include "app/mixer/views/speaker_view.h"

// The strip of a staff or an audio track: by its slot, so that it shows another one when staves move.
class MixerTrack final : public Strip {
public:
    // In the mixer it also chooses the output.
    enum Place : int16_t { kBesideStaff = 2012, kInMixer = 2013 };
    MixerTrack(Place place, int16_t slot);

    void refresh() override;
    // The outputs, or the names of their sounds, are others now.
    void refresh_outputs();
    // Meters that nobody sees rest while music plays.
    void follow_playback(bool in_sight);

private:
    void press(int16_t item) override;
    void show_sound();
    void enable_commands();  // of the menu of sounds
    void do_command(platform::Command command) const;

    const int16_t slot_;
    LevelView& volume_;
    LevelView& pan_;
    SpeakerView& speaker_;
    MeterView& left_;
    MeterView& right_;
    UCoreMIDIDevicePopupMenu outputs_;
    UCoreMIDIPatchPopupMenu sounds_;
};
