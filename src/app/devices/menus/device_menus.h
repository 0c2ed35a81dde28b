#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/playback/midi/asks.h"
#include "platform/windows/menus.h"

// Menus of outputs and of sounds. A dialog binds them to its popups (popups.h); a window shows them itself:
//
//     PatchMenu sounds(where, false);
//     sounds.Select(patch);
//     if (sounds.Choose(platform::choose_from(sounds.menu, view, place)) && sounds.selected()) ...

// A menu of submenus, in which one item is checked together with its submenu.
class NestedMenu {
public:
    platform::Menu menu;

    bool IsEmpty() const { return menu.items.empty(); }
    // Selects the item of this code. False, and nothing changes, for no code or that of a command.
    bool Choose(platform::Command code);

protected:
    struct Place {
        size_t submenu, item;
    };

    void AddSubmenu(std::string text);
    void AddItem(std::string text, bool italic = false);
    // Items count from 0 through all submenus; one behind the last is none.
    void SelectItem(size_t index);

    std::vector<Place> places_;
    std::optional<size_t> selected_;
};

// The outputs of the MIDI system that is heard now, each with its channels.
class DeviceMenu : public NestedMenu {
public:
    DeviceMenu();

    void Select(DeviceChannel channel);
    std::optional<DeviceChannel> selected() const;
    std::string Caption() const;

private:
    void AddDevice(std::string name, MidiSystemID system, int32_t device);

    std::vector<DeviceChannel> channels_;
};

// The banks that a channel of an output has, each with its sounds; with `commands` those that set the output
// up stand before them.
class PatchMenu : public NestedMenu {
public:
    PatchMenu() = default;
    PatchMenu(DeviceChannel of, bool commands);

    void Select(const TMX_PATCH& patch);
    // Nothing also for a sound that no patch can choose.
    std::optional<TMX_PATCH> selected() const;
    std::string Caption() const;

private:
    std::vector<std::optional<TMX_PATCH>> patches_;
};
