// The keymaps file: a section with the tables' names, and one for each table whose keys are its shortcuts.

#include <cstdlib>
#include <sstream>

#include "app/settings/command_table.h"
#include "app/shell/life/preferences.h"
#include "app/shell/life/start_up.h"
#include "engine/records/rounding.h"
#include "engine/utility/files/ini_file.h"
#include "engine/utility/texts/texts.h"
#include "texts/10201-program.h"
#include "texts/10251-key-tables.h"

using Brightplay::CharString;
using Brightplay::HFile;
using Brightplay::INIFile;

namespace {

constexpr char kCurrentRelease[] = "12";
constexpr char kNamesSection[] = "ShortcutTableNames";

CharString NameKey(int32_t number) { return CharString("Table Name " + std::to_string(number)); }
CharString SectionOf(const std::string& name) { return CharString("ShortcutTable:" + name); }

CharString LineOf(const KCCommandShortcut& s, int mode) {
    return CharString(platform::fill_text(
        "%d %d %d %d %d %d %d", {mode, s.command, s.key, s.command_key, s.option, s.shift, s.control}));
}

// False when it has too few numbers. What is no number counts as 0.
bool ReadLine(const std::string& line, KCCommandShortcut& shortcut, KCMD_MODE& mode) {
    std::istringstream words(line);
    const auto next = [&words] {
        std::string word;
        words >> word;
        return saturated<int32_t>(int64_t(std::strtoll(word.c_str(), nullptr, 10)));
    };
    mode = KCMD_MODE(next());
    shortcut = {next(),     saturated<int16_t>(int64_t(next())), next() != 0, next() != 0, next() != 0,
                next() != 0};
    return !words.fail();
}

// Only a person who has no file gets the default one.
void LoadActiveTable() {
    gCommandTable = {};
    std::error_code unknown;
    const bool missing =
        symlink_status(GetKeyMapsFile(), unknown).type() == std::filesystem::file_type::not_found;
    if (missing) KCCommandTable::activeTableNumber = 1;
    gCommandTable.Load(KCCommandTable::activeTableNumber, true);
    if (missing) gCommandTable.Save(1);
}

const StartUpStep kKeys(Stage::kTools, LoadActiveTable);
const Preferences kStoredKeymapsFile{Preference(750, KCCommandTable::activeTableNumber).wide()};

}  // namespace

platform::FilePath GetKeyMapsFile() {
    return platform::settings_folder() /
           (HardGetString(kProgramName) + ' ' + kCurrentRelease + " Keymaps.txt");
}

std::string GetKeyMapsTableName(int32_t number) {
    return INIFile(HFile(GetKeyMapsFile())).ReadString(kNamesSection, NameKey(number)).str();
}

bool KCCommandTable::Read(int32_t number) {
    const std::string name = GetKeyMapsTableName(number);
    const std::vector<CharString> lines = INIFile(HFile(GetKeyMapsFile())).ReadSection(SectionOf(name));
    if (name.empty() || lines.empty()) return false;
    for (const CharString& line : lines) {
        KCCommandShortcut shortcut;
        KCMD_MODE mode;
        if (!ReadLine(line.str(), shortcut, mode)) return false;
        AddShortcut(shortcut, mode);
    }
    SetName(name);
    return true;
}

bool KCCommandTable::Load(int32_t number, bool use_defaults, bool* used_defaults) {
    if (loaded_) return true;
    loaded_ = Read(number);
    if (loaded_) return true;
    Clear();
    if (!use_defaults) return false;
    LoadDefaults();
    SetName(HardGetString(kDefaultTableName));
    if (used_defaults) *used_defaults = true;
    return true;
}

bool KCCommandTable::Save(int32_t number) const {
    INIFile file{HFile(GetKeyMapsFile())};
    file.WriteString(kNamesSection, NameKey(number), CharString(name_));
    file.DeleteSection(SectionOf(name_));
    for (int mode = 0; mode < kKeyModes; ++mode)
        for (const KCCommandShortcut& shortcut : shortcuts_[mode])
            file.WriteString(SectionOf(name_), LineOf(shortcut, mode), "DUMMY");
    return file.Flush();
}
