#include "app/devices/menus/device_menus.h"

#include <algorithm>

#include "app/devices/host/virtual_instruments.h"
#include "app/devices/menus/name_documents.h"
#include "app/devices/ports/port_service.h"
#include "app/devices/sound/soft_synth.h"
#include "engine/utility/files/file_object.h"
#include "platform/texts.h"

namespace {

using platform::command;

std::string menu_text(int index) { return std::string(platform::text(10258, index)); }

// Nothing: the group has no output.
std::optional<std::string> title_of_group(MidiSystemID system, int32_t group) {
    if (system == kSoftSynth) return menu_text(24);
    if (system == kGeneralMidiSounds) return menu_text(25);
    if (system != kHostedInstruments) return {};
    const int16_t channel = int16_t(group * kChannelsOfDevice);
    if (!CanPopEditWindowByVirtualChannel(channel)) return {};
    const std::string name = GetVirtualInstrumentNameForVirtualChannel(channel);
    return name.empty() ? menu_text(26) : name;
}

std::vector<platform::MenuItem> commands_of(MidiSystemID system) {
    const platform::MenuItem instruments{command("ETIn"), menu_text(21)};
    switch (system) {
        case kGeneralMidiSounds:
            return {instruments};
        case kSoftSynth:
            return {{command("ISsS"), menu_text(22)}, instruments};
        case kMidiPorts:
            return {{command("MIDs"), menu_text(23)}, instruments};
        case kHostedInstruments:
            return {{command("AUst"), menu_text(19)}, {command("EVIn"), menu_text(20)}, instruments};
        default:
            return {};
    }
}

// Empty: it has none.
FSSpec name_document_of(DeviceChannel of) {
    switch (of.system) {
        case kSoftSynth: {
            ORVENAFILE file;
            return SOFTSYNTH_DEV().GetMidnamNameDoc(file) ? FSSpec() : file.GetFullPath();
        }
        case kGeneralMidiSounds:
        case kMidiPorts:  // they tell neither maker nor model
            return GeneralMidiNames(true);
        default:  // plug-ins have no such document
            return {};
    }
}

}  // namespace

void NestedMenu::AddSubmenu(std::string text) {
    menu.items.push_back({.text = std::move(text), .submenu = std::make_shared<platform::Menu>()});
}

void NestedMenu::AddItem(std::string text, bool italic) {
    std::vector<platform::MenuItem>& items = menu.items.back().submenu->items;
    places_.push_back({menu.items.size() - 1, items.size()});
    items.push_back({.code = platform::Command(places_.size()), .text = std::move(text), .italic = italic});
}

void NestedMenu::SelectItem(size_t index) {
    const auto check = [this](bool on) {
        if (!selected_) return;
        platform::MenuItem& holder = menu.items[places_[*selected_].submenu];
        holder.checked = holder.submenu->items[places_[*selected_].item].checked = on;
    };
    check(false);
    selected_ = index < places_.size() ? std::optional(index) : std::nullopt;
    check(true);
}

bool NestedMenu::Choose(platform::Command code) {
    if (code < 1 || code > std::ssize(places_)) return false;
    SelectItem(size_t(code - 1));
    return true;
}

// ---- outputs

DeviceMenu::DeviceMenu() {
    const MidiSystemID system = GetCurrentMIDISystemID(true);
    for (int32_t group = 0; group < kVirtualChannels / kChannelsOfDevice; ++group)
        if (const std::optional<std::string> title = title_of_group(system, group))
            AddDevice(*title + ' ' + std::to_string(group + 1), system, group);
    if (system != kMidiPorts || !gCoreMIDIService) return;
    for (const MidiEndpoint& port : gCoreMIDIService->endpoints())
        if (port.direction == kMidiOutput && !port.IsOwn()) AddDevice(port.name, system, port.id);
}

void DeviceMenu::AddDevice(std::string name, MidiSystemID system, int32_t device) {
    AddSubmenu(std::move(name));
    for (int16_t channel = 0; channel < kChannelsOfDevice; ++channel) {
        AddItem(std::to_string(channel + 1));
        channels_.push_back({system, device, channel});
    }
}

void DeviceMenu::Select(DeviceChannel channel) {
    SelectItem(size_t(std::ranges::find(channels_, channel) - channels_.begin()));
}

std::optional<DeviceChannel> DeviceMenu::selected() const {
    return selected_ ? std::optional(channels_[*selected_]) : std::nullopt;
}

std::string DeviceMenu::Caption() const {
    if (!selected_) return IsEmpty() ? menu_text(8) : "?";
    return menu.items[places_[*selected_].submenu].text + '-' + std::to_string(selected()->channel + 1);
}

// ---- sounds

PatchMenu::PatchMenu(DeviceChannel of, bool commands) {
    if (commands) menu.items = commands_of(of.system);
    const std::vector<NamedBank> banks = ReadPatchBanks(name_document_of(of), of.channel);
    if (!IsEmpty() && !banks.empty()) menu.items.push_back({.line = true});
    for (const NamedBank& bank : banks) {
        AddSubmenu(bank.name);
        for (const auto& [name, patch] : bank.patches) {
            AddItem(name, !patch);
            patches_.push_back(patch);
        }
    }
}

void PatchMenu::Select(const TMX_PATCH& patch) {
    if (selected() != patch) SelectItem(size_t(std::ranges::find(patches_, patch) - patches_.begin()));
}

std::optional<TMX_PATCH> PatchMenu::selected() const {
    return selected_ ? patches_[*selected_] : std::nullopt;
}

std::string PatchMenu::Caption() const {
    if (!selected_) return IsEmpty() ? "" : "?";
    const auto [submenu, item] = places_[*selected_];
    return menu.items[submenu].submenu->items[item].text;
}
