#include "app/devices/menus/popups.h"

#include "app/dialogs/asks.h"
#include "app/dialogs/items/items.h"
#include "platform/controls/popup.h"

namespace {

platform::PopupControl* popup_at(EDLG dialog, int16_t item) {
    return item ? dynamic_cast<platform::PopupControl*>(GetDlgItem(dialog, item)) : nullptr;
}

DeviceChannel output_of(int16_t virtual_channel) {
    DeviceChannel output;
    if (virtual_channel >= 0) GetFirstDeviceIDForVirtChan(virtual_channel, output);
    return output;
}

class PopupsOfPatchGroup final : public PatchDevicePopups {
public:
    PopupsOfPatchGroup(EDLG dialog, int16_t device_item, int16_t patch_item, int16_t channel) {
        devices_.Init(dialog, device_item, channel);
        patches_.Init(dialog, patch_item, channel);
    }

    bool AllowEnabling() const override { return devices_.AllowEnablingOfDlgControl(); }
    void SelectPatch(const TMX_PATCH& patch) override { patches_.SetByTmxPatch(patch); }
    std::optional<TMX_PATCH> ChosenPatch() const override { return patches_.GetTmxPatch(); }

    std::optional<int16_t> FollowDevice() override {
        patches_.SetDeviceInfo(devices_.selected().value_or(DeviceChannel()));
        return devices_.GetVirtualChannel();
    }
    void FollowChannel(int16_t channel) override {
        devices_.SetDeviceInfo(channel);
        patches_.SetDeviceInfo(channel);
    }

private:
    UCoreMIDIDevicePopupMenu devices_;
    UCoreMIDIPatchPopupMenu patches_;
};

}  // namespace

std::unique_ptr<PatchDevicePopups> MakePatchDevicePopups(EDLG dialog, int16_t device_item, int16_t patch_item,
                                                         int16_t channel) {
    if (!HaveMIDISystem()) return nullptr;
    return std::make_unique<PopupsOfPatchGroup>(dialog, device_item, patch_item, channel);
}

UCoreMIDIPopupMenu::~UCoreMIDIPopupMenu() {
    if (platform::PopupControl* popup = popup_at(dialog_, item_)) popup->set_menu(nullptr, {});
}

void UCoreMIDIPopupMenu::Bind(EDLG dialog, int16_t item, NestedMenu& menu,
                              std::function<bool(platform::Command)> choose) {
    dialog_ = dialog, item_ = item;
    if (platform::PopupControl* popup = popup_at(dialog, item))
        popup->set_menu(&menu.menu, std::move(choose));
}

void UCoreMIDIPopupMenu::Show(const std::string& caption) {
    if (platform::PopupControl* popup = popup_at(dialog_, item_)) popup->set_caption(caption, false);
}

// ---- outputs

void UCoreMIDIDevicePopupMenu::Init(EDLG dialog, int16_t item, int16_t virtual_channel) {
    devices_ = {};
    Bind(dialog, item, devices_, [this](platform::Command code) {
        return devices_.Choose(code) && (Show(devices_.Caption()), true);
    });
    SetDeviceInfo(virtual_channel);
    EnableDlgItem(dialog, item, AllowEnablingOfDlgControl());
}

void UCoreMIDIDevicePopupMenu::SetDeviceInfo(int16_t virtual_channel) {
    devices_.Select(output_of(virtual_channel));
    Show(devices_.Caption());
}

std::optional<int16_t> UCoreMIDIDevicePopupMenu::GetVirtualChannel() const {
    int16_t channel;
    return selected() && ::GetVirtualChannel(channel, *selected()) ? std::optional(channel) : std::nullopt;
}

// ---- sounds

void UCoreMIDIPatchPopupMenu::Init(EDLG dialog, int16_t item, int16_t virtual_channel,
                                   std::function<void(platform::Command)> do_command) {
    has_commands_ = bool(do_command);
    shown_.reset();
    Bind(dialog, item, patches_, [this, do_command](platform::Command code) {
        if (patches_.Choose(code)) return Show(patches_.Caption()), true;
        if (do_command) do_command(code);
        return false;
    });
    SetDeviceInfo(virtual_channel);
}

void UCoreMIDIPatchPopupMenu::SetDeviceInfo(int16_t virtual_channel) {
    SetDeviceInfo(output_of(virtual_channel));
}

void UCoreMIDIPatchPopupMenu::SetDeviceInfo(DeviceChannel of) {
    if (shown_ == of) return;
    shown_ = of;
    patches_ = PatchMenu(of, has_commands_);
    Show(patches_.Caption());
}

void UCoreMIDIPatchPopupMenu::SetByTmxPatch(const TMX_PATCH& patch) {
    patches_.Select(patch);
    Show(patches_.Caption());
}
