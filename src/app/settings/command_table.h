#pragma once

#include <array>
#include <string>
#include <string_view>
#include <vector>

#include "app/settings/key_commands.h"
#include "platform/files/files.h"

namespace platform {
struct Menu;
}

// Which keys stand for which numbered commands. A person may keep several such tables, by name, in the
// keymaps file; they count from 1.
class KCCommandTable {
public:
    static inline int32_t activeTableNumber = 1;  // a stored setting

    const std::string& GetName() const { return name_; }
    void SetName(std::string_view name);  // at most 45 bytes of it
    void Clear();                         // all but the name
    void AddShortcut(const KCCommandShortcut& shortcut, KCMD_MODE mode);

    // Both complete the shortcut from the first one that fits. A tablature staff also has the keys of simple
    // entry, but for those about pitches; Del does what Backspace does unless it has a command of its own.
    bool SearchTableByKey(KCCommandShortcut& shortcut, KCMD_MODE mode) const;
    bool SearchTableByCommand(KCCommandShortcut& shortcut, KCMD_MODE mode) const;

    // Shows the keys beside the items of one of the tool's menus, submenus too.
    void UpdateMenuItemsText(platform::Menu& menu, KCMD_MODE mode, bool context_menu) const;

    void LoadDefaults();
    // Does nothing for a table that is loaded; Clear it first. One that can't be read leaves this one empty
    // and answers false, or with `use_defaults` gives it the default keys. The file is never touched.
    bool Load(int32_t number, bool use_defaults, bool* used_defaults = nullptr);
    bool Save(int32_t number) const;

private:
    const KCCommandShortcut* Find(KCMD_MODE mode, auto fits) const;
    bool Read(int32_t number);

    std::string name_;
    bool loaded_ = false;
    std::array<std::vector<KCCommandShortcut>, kKeyModes> shortcuts_;
};

// The active table, loaded when the program starts.
extern KCCommandTable gCommandTable;

platform::FilePath GetKeyMapsFile();
// The name of a table in the file; empty when there is none.
std::string GetKeyMapsTableName(int32_t number);
