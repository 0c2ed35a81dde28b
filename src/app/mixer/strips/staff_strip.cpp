#include "app/mixer/strips/staff_strip.h"

#include "app/devices/host/virtual_instruments.h"
#include "app/dialogs/items/items.h"
#include "app/mixer/instruments/instrument_dialog.h"
#include "app/shell/commands/commands.h"
#include "app/shell/playback_asks.h"
#include "engine/playback/packets/patches.h"
#include "platform/controls/popup.h"
#include "platform/texts.h"

namespace {

enum StripItem : int16_t {
    kName = 1,
    kRecordButton,
    kMuteButton,
    kSoloButton,
    kVolumeFader,
    kPanDial,
    kSoundPopup = 13,
    kChannel,
    kOutputPopup,
    kLeftMeter = 25,
    kSpeaker = 27,
    kRightMeter,  // of an audio track
};

}  // namespace

MixerTrack::MixerTrack(Place place, int16_t slot)
    : Strip(place),
      slot_(slot),
      volume_(put(kVolumeFader, std::make_unique<SliderView>(MixLevel{kVolumeController, slot}))),
      pan_(put(kPanDial, std::make_unique<TDialView>(MixLevel{kPanController, slot}))),
      speaker_(put(kSpeaker, std::make_unique<SpeakerView>())),
      left_(put(kLeftMeter, std::make_unique<MeterView>(slot, kNoPlayValue))),
      right_(put(kRightMeter, std::make_unique<MeterView>(slot, kNoPlayValue))) {
    // Beside the staves the keys stay with the music.
    if (place == kBesideStaff) view().item(kSoundPopup)->set_takes_focus(false);
    refresh_outputs();
}

void MixerTrack::refresh() {
    const ListRow row = ListRow::of_staff(slot_);
    const bool is_track = row.is_audio_track();
    view().item(kName)->set_long_text(CellOfList(row, kNameColumn).text);
    if (!is_track) show_button(kRecordButton, CellOfList(row, kRecordColumn));
    show_button(kMuteButton, CellOfList(row, kMuteColumn));
    show_button(kSoloButton, CellOfList(row, kSoloColumn));
    volume_.refresh(), pan_.refresh();
    speaker_.show(volume_.level.value() == kMixedPlayValue ? kMixedPlayValue : volume_.level.on());
    for (MeterView* meter : {&left_, &right_}) meter->show_staff(slot_, row.instrument);
    ShowHideDlgControl(dialog(), kRightMeter, is_track);
    for (const int16_t item : {kRecordButton, kSoundPopup, kChannel, kOutputPopup})
        ShowHideDlgControl(dialog(), item, !is_track);
    if (!is_track) show_sound();
}

void MixerTrack::refresh_outputs() {
    const int16_t channel = gPlaySpecHandler.GetStaffVirtChannel(slot_);
    outputs_.Init(dialog(), kOutputPopup, channel);
    sounds_.Init(dialog(), kSoundPopup, channel, [this](platform::Command chosen) { do_command(chosen); });
    refresh();
}

void MixerTrack::show_sound() {
    const int16_t channel = gPlaySpecHandler.GetStaffVirtChannel(slot_);
    outputs_.SetDeviceInfo(channel);
    sounds_.SetDeviceInfo(channel);
    const auto number = channel < 0 ? std::string(platform::text(302, channel == kMixedPlayValue ? 1 : 11))
                                    : std::to_string(channel + 1);
    SetDlgItemText(dialog(), kChannel, number);

    TMX_PATCH patch;
    const int16_t state = gPlaySpecHandler.GetStaffPatch(slot_, patch);
    if (!state) sounds_.SetByTmxPatch(patch);
    auto& popup = *item_as<platform::PopupControl>(dialog(), kSoundPopup);
    if (state)
        popup.set_caption(std::string(platform::text(302, state == kMixedPlayValue ? 2 : 11)), false);
    else if (!sounds_.GetTmxPatch())
        popup.set_caption(GetTmxPatchText(patch), false);
    popup.set_enabled(!state);
    popup.set_hint(state ? "" : popup.text());
    enable_commands();
}

void MixerTrack::enable_commands() {
    const int16_t channel = gPlaySpecHandler.GetStaffVirtChannel(slot_);
    const bool plays = GetPlaybackIsActive(),
               has_editor = channel >= 0 && CanPopEditWindowByVirtualChannel(channel);
    for (platform::MenuItem& item : sounds_.menu().items)
        if (!item.submenu) item.enabled = !plays && (has_editor || item.code != command("EVIn"));
}

void MixerTrack::follow_playback(bool in_sight) {
    const bool plays = GetPlaybackIsActive();
    for (const int16_t item : {kRecordButton, kOutputPopup, kChannel}) EnableDlgItem(dialog(), item, !plays);
    enable_commands();
    for (MeterView* meter : {&left_, &right_}) meter->rest(plays && !in_sight);
}

void MixerTrack::press(int16_t item) {
    constexpr int16_t kWholeStaff = KC_PlaySpecHandler::kWholeStaff;
    const int16_t instrument = gPlaySpecHandler.GetStaffInstNum(slot_);
    if (item == kRecordButton) gPlaySpecHandler.ToggleStaffRecord(slot_, kWholeStaff);
    if (item == kMuteButton) gPlaySpecHandler.ToggleStaffMute(slot_, kWholeStaff);
    if (item == kSoloButton) gPlaySpecHandler.ToggleStaffSolo(slot_, kWholeStaff);
    if (item == kSoundPopup && sounds_.GetTmxPatch())
        gPlaySpecHandler.SetInstPatch(instrument, *sounds_.GetTmxPatch());
    if (item == kOutputPopup && outputs_.GetVirtualChannel())
        gPlaySpecHandler.SetInstVirtChannel(instrument, *outputs_.GetVirtualChannel());
}

// Of the menu of sounds.
void MixerTrack::do_command(platform::Command chosen) const {
    if (chosen == command("EVIn"))
        return PopEditWindowByVirtualChannel(gPlaySpecHandler.GetStaffVirtChannel(slot_));
    if (GetPlaybackIsActive()) return;
    if (chosen == command("ETIn"))
        EditInstrumentDialog(gPlaySpecHandler.GetStaffInstNum(slot_));
    else
        DoMenuCommand(chosen);
}
