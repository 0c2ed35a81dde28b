#include "app/shell/documents/recent_files.h"

#include <algorithm>

#include "app/shell/commands/commands.h"
#include "app/shell/commands/menu_bar.h"
#include "app/shell/documents/document.h"
#include "app/shell/life/preferences.h"
#include "app/shell/life/start_up.h"
#include "engine/utility/files/file_types.h"
#include "platform/texts.h"
#include "platform/windows/alerts.h"

namespace {

constexpr int16_t kMostRecentFiles = 10, kFirstEntry = 5000;
constexpr uint32_t kEntryType = file_type("alis");
constexpr int32_t kGoneAlert = 29121;

std::vector<FSSpec> recent;  // the latest first

void LoadRecentFiles() {
    recent.clear();
    for (int16_t slot = 0; slot < kMostRecentFiles; ++slot)
        if (const FSSpec file = LoadPreferenceEntry(kEntryType, kFirstEntry + slot); file.is_absolute())
            recent.push_back(file);
}

void SaveRecentFiles() {
    std::vector<PreferenceEntry> entries;
    for (size_t slot = 0; slot < kMostRecentFiles; ++slot)
        entries.push_back(
            {kEntryType, int16_t(kFirstEntry + slot), slot < recent.size() ? recent[slot] : ""});
    SavePreferenceEntries(entries);
}

// With its folder where the name alone doesn't tell which one it is.
std::string label_of(const FSSpec& file) {
    const FSSpec name = file.filename();
    const bool ambiguous = std::ranges::count(recent, name, &FSSpec::filename) > 1;
    return ambiguous ? name.string() + " — " + file.parent_path().string() : name.string();
}

void BuildRecentFilesMenu(platform::Menu& menu) {
    menu.items.clear();
    for (const FSSpec& file : recent) menu.items.push_back({.text = label_of(file)});
}

bool DoOpenRecentFile(int16_t item) {
    if (item < 1 || size_t(item) > recent.size()) return false;
    const FSSpec path = recent[item - 1];
    if (const ORVENAFILE file(path); file.OrvenaFileExists()) {
        Document::OpenDocument(file, kOpenFile, {.add_to_recent_files = true});
    } else {
        std::erase(recent, path);
        SaveRecentFiles();
        platform::show_alert(platform::alert(kGoneAlert, {file.CopyFileName(), path.parent_path().string()}));
    }
    return true;
}

const ListedMenu kMenu({kRecentFilesMenu, BuildRecentFilesMenu, DoOpenRecentFile});
const StartUpStep kLoading(Stage::kSettings, LoadRecentFiles);

}  // namespace

void AddRecentFile(const ORVENAFILE& file) {
    const FSSpec path = file.GetFullPath().lexically_normal();
    if (path.empty()) return;
    std::erase(recent, path);
    recent.insert(recent.begin(), path);
    if (recent.size() > kMostRecentFiles) recent.pop_back();
    SaveRecentFiles();
}
