#include "app/settings/command_table.h"

#include <algorithm>

#include "platform/event.h"
#include "platform/texts.h"
#include "platform/windows/menus.h"

KCCommandTable gCommandTable;

namespace {

constexpr size_t kLongestName = 45;
constexpr int32_t kFirstPitchCommand = 13001, kLastPitchCommand = 14000;

bool IsMode(KCMD_MODE mode) { return mode >= 0 && mode < kKeyModes; }

}  // namespace

void KCCommandTable::SetName(std::string_view name) { name_ = platform::cut_text(name, kLongestName); }

void KCCommandTable::Clear() {
    shortcuts_ = {};
    loaded_ = false;
}

void KCCommandTable::AddShortcut(const KCCommandShortcut& shortcut, KCMD_MODE mode) {
    if (IsMode(mode)) shortcuts_[mode].push_back(shortcut);
}

void KCCommandTable::LoadDefaults() {
    Clear();
    for (const KCMD_MODE mode : {kSimpleEntryKeys, kTablatureKeys})
        for (const KeyCommand& command : KeyCommandsOf(mode))
            for (const KCCommandShortcut& shortcut : command.keys) AddShortcut(shortcut, mode);
    loaded_ = true;
}

const KCCommandShortcut* KCCommandTable::Find(KCMD_MODE mode, auto fits) const {
    if (!IsMode(mode)) return nullptr;
    for (const KCCommandShortcut& shortcut : shortcuts_[mode])
        if (fits(shortcut)) return &shortcut;
    if (mode != kTablatureKeys) return nullptr;
    for (const KCCommandShortcut& shortcut : shortcuts_[kSimpleEntryKeys]) {
        const bool about_pitch =
            shortcut.command >= kFirstPitchCommand && shortcut.command <= kLastPitchCommand;
        if (!about_pitch && fits(shortcut)) return &shortcut;
    }
    return nullptr;
}

bool KCCommandTable::SearchTableByKey(KCCommandShortcut& shortcut, KCMD_MODE mode) const {
    KCCommandShortcut wanted = shortcut;
    const auto fits = [&wanted](const KCCommandShortcut& known) { return known.HasKeysOf(wanted); };
    const KCCommandShortcut* found = Find(mode, fits);
    if (!found && wanted.key == platform::kDeleteKey) {
        wanted.key = platform::kBackspaceKey;
        found = Find(mode, fits);
    }
    // Where digits need Shift, Alt+6 is typed with it too.
    const bool digit = wanted.key >= '0' && wanted.key <= '9';
    if (!found && digit && wanted.shift && wanted.option && !wanted.command_key) {
        wanted.shift = false;
        found = Find(mode, fits);
    }
    if (found) shortcut.command = found->command;
    return found;
}

bool KCCommandTable::SearchTableByCommand(KCCommandShortcut& shortcut, KCMD_MODE mode) const {
    const KCCommandShortcut* found =
        Find(mode, [&shortcut](const KCCommandShortcut& known) { return known.command == shortcut.command; });
    if (found) shortcut = *found;
    return found;
}

void KCCommandTable::UpdateMenuItemsText(platform::Menu& menu, KCMD_MODE mode, bool context_menu) const {
    const auto show_keys_of = [&](KCMD_MODE shown) {
        for (const KeyCommand& command : KeyCommandsOf(shown)) {
            const int32_t code = context_menu ? command.context_code : command.menu_code;
            platform::MenuItem* item = code != 0 ? menu.find(code) : nullptr;
            if (!item) continue;
            KCCommandShortcut shortcut{.command = command.command};
            item->keys = SearchTableByCommand(shortcut, shown) ? shortcut.KeystrokeString() : "";
        }
    };
    // Items that only the other kind of staff has show their keys too.
    if (!context_menu && mode == kSimpleEntryKeys) show_keys_of(kTablatureKeys);
    if (!context_menu && mode == kTablatureKeys) show_keys_of(kSimpleEntryKeys);
    show_keys_of(mode);
}
