#include "app/mixer/strips/master_strip.h"

#include "app/dialogs/items/items.h"
#include "app/dialogs/items/popups.h"
#include "app/shell/commands/commands.h"
#include "platform/texts.h"

namespace {

enum MasterItem : int16_t {
    kMuteAllButton = 3,
    kSoloAllButton,
    kRoomPopup,
    kReverbDial,
    kMasterFader,
    kListButton,
};

constexpr int kRooms = 6;

}  // namespace

MasterTrack::MasterTrack()
    : Strip(2011),
      reverb_(put(kReverbDial, std::make_unique<TDialView>(MixLevel{kReverbController}))),
      volume_(put(kMasterFader, std::make_unique<SliderView>(MixLevel{kVolumeController}))) {
    for (int room = 0; room < kRooms; ++room)
        TamsorPopupAppendString(dialog(), kRoomPopup, platform::text(10258, 11 + room));
    refresh();
}

void MasterTrack::refresh() {
    show_button(kMuteAllButton, CellOfButton(kMuteColumn, gPlaySpecHandler.GetGlobalMute()));
    show_button(kSoloAllButton, CellOfButton(kSoloColumn, gPlaySpecHandler.GetGlobalSolo()));
    reverb_.refresh(), volume_.refresh();
    const int16_t room = gPlaySpecHandler.GetGlobalRevType();
    SetTamsorPopupByIndex(dialog(), kRoomPopup, room >= 0 && room < kRooms ? room + 1 : 0);
    ShowHideDlgControl(dialog(), kRoomPopup, gPlaySpecHandler.GetGlobalRevOn());
}

void MasterTrack::press(int16_t item) {
    if (item == kMuteAllButton) gPlaySpecHandler.ToggleGlobalMute();
    if (item == kSoloAllButton) gPlaySpecHandler.ToggleGlobalSolo();
    if (item == kRoomPopup)
        gPlaySpecHandler.SetGlobalRevType(int16_t(GetTamsorPopupIndex(dialog(), kRoomPopup) - 1));
    if (item == kListButton) DoMenuCommand(command("InsL"));
}
