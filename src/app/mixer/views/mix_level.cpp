#include "app/mixer/views/mix_level.h"

#include "app/devices/sound/fader_scale.h"
#include "engine/utility/texts/texts.h"
#include "texts/4600-edits.h"

bool MixLevel::is_track_volume() const {
    return which == kVolumeController && gPlaySpecHandler.GetIUTrackType(slot) == kAudioTrack;
}

int MixLevel::most() const { return is_track_volume() ? kFaderTop : kHighestMidiValue; }

int MixLevel::value() const {
    if (slot == kMaster)
        return which == kVolumeController ? gPlaySpecHandler.GetGlobalVolLevel()
                                          : gPlaySpecHandler.GetGlobalRevLevel();
    const int16_t level = gPlaySpecHandler.GetStaffLevel(slot, which, entry);
    return is_track_volume() ? mB2GUI(level) : level;
}

int16_t MixLevel::on() const {
    if (slot == kMaster)
        return which == kVolumeController ? gPlaySpecHandler.GetGlobalVolOn()
                                          : gPlaySpecHandler.GetGlobalRevOn();
    return gPlaySpecHandler.GetStaffOn(slot, which, entry);
}

void MixLevel::set_value(int value) const {
    const int16_t level = is_track_volume() ? GUI2mB(value) : int16_t(value);
    if (slot != kMaster)
        gPlaySpecHandler.SetStaffLevel(slot, which, level, entry);
    else if (which == kVolumeController)
        gPlaySpecHandler.SetGlobalVolLevel(level);
    else
        gPlaySpecHandler.SetGlobalRevLevel(level);
}

void MixLevel::set_on(bool on) const {
    if (slot != kMaster)
        gPlaySpecHandler.SetStaffOn(slot, which, on, entry);
    else if (which == kVolumeController)
        gPlaySpecHandler.SetGlobalVolOn(on);
    else
        gPlaySpecHandler.SetGlobalRevOn(on);
}

int32_t MixLevel::undo_name() const {
    return which == kVolumeController ? kUndoVolume : which == kPanController ? kUndoPan : kUndoReverb;
}

std::string MixLevel::words_for(int value) const {
    if (is_track_volume()) {
        const std::string decibels = value ? platform::fill_text("%.3g", {GUI2dB(value)}) : "-∞";
        return platform::fill_text(platform::text(29531, 4), {decibels});
    }
    const int text = which == kVolumeController ? 1 : which == kPanController ? 2 : 3;
    return platform::fill_text(platform::text(29531, text), {value});
}
