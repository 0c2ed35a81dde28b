#pragma once

#include <functional>
#include <optional>

#include "app/devices/menus/device_menus.h"
#include "app/dialogs/handle.h"

// Popups of a dialog that show the menus of device_menus.h. A person's choice comes to the dialog as
// WM_COMMAND for the item. Without an item they keep their state all the same.

class UCoreMIDIPopupMenu {
public:
    UCoreMIDIPopupMenu() = default;
    virtual ~UCoreMIDIPopupMenu();
    UCoreMIDIPopupMenu(const UCoreMIDIPopupMenu&) = delete;
    UCoreMIDIPopupMenu& operator=(const UCoreMIDIPopupMenu&) = delete;

protected:
    // `choose` shows nothing itself; it answers whether the dialog is to be told.
    void Bind(EDLG dialog, int16_t item, NestedMenu& menu, std::function<bool(platform::Command)> choose);
    void Show(const std::string& caption);

    EDLG dialog_;
    int16_t item_ = 0;
};

class UCoreMIDIDevicePopupMenu : public UCoreMIDIPopupMenu {
public:
    // Again after notices::midi_outputs_changed. Channel -1: nothing is selected.
    void Init(EDLG dialog, int16_t item, int16_t virtual_channel);
    void SetDeviceInfo(int16_t virtual_channel);

    std::optional<DeviceChannel> selected() const { return devices_.selected(); }
    // Nothing for a port that serves no group of channels.
    std::optional<int16_t> GetVirtualChannel() const;
    bool AllowEnablingOfDlgControl() const { return !devices_.IsEmpty(); }

private:
    DeviceMenu devices_;
};

class UCoreMIDIPatchPopupMenu : public UCoreMIDIPopupMenu {
public:
    // With a handler the menu has command items, which go to it. Again after notices::midi_outputs_changed.
    void Init(EDLG dialog, int16_t item, int16_t virtual_channel,
              std::function<void(platform::Command)> do_command = {});
    void SetDeviceInfo(int16_t virtual_channel);
    void SetDeviceInfo(DeviceChannel of);

    void SetByTmxPatch(const TMX_PATCH& patch);
    std::optional<TMX_PATCH> GetTmxPatch() const { return patches_.selected(); }
    // To enable its command items.
    platform::Menu& menu() { return patches_.menu; }

private:
    std::optional<DeviceChannel> shown_;
    bool has_commands_ = false;
    PatchMenu patches_;
};
