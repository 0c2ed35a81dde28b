#include "app/shell/documents/recovery.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <sstream>
#include <utility>

#include "app/shell/documents/document.h"
#include "app/shell/documents/document_copies.h"
#include "app/shell/documents/document_window.h"
#include "app/shell/life/preferences.h"
#include "engine/utility/asks.h"
#include "engine/utility/error_reports.h"
#include "engine/utility/files/file_types.h"
#include "engine/utility/texts/texts.h"
#include "platform/asks.h"
#include "platform/event_loop.h"
#include "platform/files/files.h"
#include "platform/windows/alerts.h"
#include "texts/10201-program.h"

namespace {

constexpr int32_t kFatalAlert = 999, kRecoveryAlert = 29120;
constexpr int kOpenButton = 1;

// Entries of the settings name the copies that weren't offered yet, and those in the auto-save folder that
// were: their paths, each ended by a NUL.
constexpr uint32_t kRecoveryType = file_type("TRcv");
constexpr int16_t kWaiting = 0, kOffered = 1;

std::string listed(const std::vector<FSSpec>& copies) {
    std::string list;
    for (const FSSpec& copy : copies) list += copy.native() + '\0';
    return list;
}

void note_copy(const FSSpec& copy) {
    SavePreferenceEntries(
        {{kRecoveryType, kWaiting, LoadPreferenceEntry(kRecoveryType, kWaiting) + listed({copy})}});
}

// Some may be gone.
std::vector<FSSpec> noted_copies(int16_t entry) {
    std::vector<FSSpec> copies;
    std::istringstream list(LoadPreferenceEntry(kRecoveryType, entry));
    for (std::string path; std::getline(list, path, '\0');) copies.emplace_back(path);
    return copies;
}

// As this program knows them, for settings that can't be read when it ends.
std::vector<FSSpec> known_as_offered;

bool is_only_a_name(const FSSpec& copy) {
    std::error_code unreadable;
    return std::filesystem::file_size(copy, unreadable) == 0;
}

std::vector<FSSpec> copies_in(const FolderSpec& folder) {
    std::vector<FSSpec> copies;
    std::error_code unreadable;
    for (const auto& file : std::filesystem::directory_iterator(folder, unreadable))
        if (IsNameOfCopy(file.path().filename(), HardGetString(kRecoveredSuffix)) &&
            !is_only_a_name(file.path()))
            copies.push_back(file.path());
    return copies;
}

// Also those that the settings miss: for want of room, or since two programs noted theirs at the same moment.
std::vector<FSSpec> waiting_copies(const std::vector<FSSpec>& in_folder) {
    std::vector<FSSpec> waiting = noted_copies(kWaiting);
    std::erase_if(waiting, [](const FSSpec& copy) { return !ORVENAFILE(copy).OrvenaFileExists(); });
    const std::vector<FSSpec> offered = noted_copies(kOffered);
    std::ranges::copy_if(in_folder, std::back_inserter(waiting), [&offered](const FSSpec& copy) {
        return std::ranges::find(offered, copy) == offered.end();
    });
    std::ranges::sort(waiting);
    waiting.erase(std::ranges::unique(waiting).begin(), waiting.end());
    return waiting;
}

// An empty file holds the name of a copy from the start, since the program on another display may end at the
// same moment. It goes again when nothing was written. The names of offered copies stay taken when those are
// gone, or the new copy would seem to be offered.
class HeldName {
public:
    HeldName(const FolderSpec& folder, const Document& document) {
        constexpr int kMostTries = 100;
        std::vector<FSSpec> offered = noted_copies(kOffered);
        offered.insert(offered.end(), known_as_offered.begin(), known_as_offered.end());
        for (int tries = 0; tries < kMostTries; ++tries) {
            path = FreeNameOfCopy(folder, document, HardGetString(kRecoveredSuffix), offered);
            if (platform::File().open(path, platform::OpenMode::kCreate) != std::errc::file_exists) break;
        }
    }
    ~HeldName() {
        std::error_code ignored;
        if (is_only_a_name(path)) std::filesystem::remove(path, ignored);
    }
    HeldName(const HeldName&) = delete;
    HeldName& operator=(const HeldName&) = delete;

    FSSpec path;
};

// Beside the document's file when the auto-save folder takes none.
bool write_copy(Document& document) {
    if (!document.IsModified() || document.IsGivenUp() || document.front_window().off_screen()) return true;
    FolderSpec own;
    document.file().GetInitialFolder(own);
    std::string refusals;
    for (const FolderSpec& folder : {GetAutoSaveFolder(), own}) {
        if (folder.empty()) continue;
        const HeldName name(folder, document);
        ORVENAFILE copy(name.path);
        const ORVENA_ERROR error = SaveCopy(document, copy);
        if (!error) return note_copy(copy.GetFullPath()), true;
        refusals += copy.GetFullPath().native() + ": " + ReasonOfFileError(error, copy) + '\n';
    }
    std::fputs(refusals.c_str(), stderr);
    return false;
}

}  // namespace

bool WriteRecoveryCopies() {
    const platform::AlertRecorder unseen;
    platform::guarded(RollBackOpenEdits);
    bool all = true;
    for (Document* document : Document::all()) {
        bool written = false;
        platform::guarded([&] { written = write_copy(*document); });
        all = all && written;
    }
    return all;
}

void OfferRecoveryCopies() {
    known_as_offered = noted_copies(kOffered);
    const std::vector<FSSpec> in_folder = copies_in(GetAutoSaveFolder()), copies = waiting_copies(in_folder);
    if (copies.empty()) return;
    const FSSpec folder = copies.back().parent_path();
    std::string names;  // of those that lie elsewhere, with their folders
    for (const FSSpec& copy : copies)
        names += (copy.parent_path() == folder ? copy.filename() : copy).string() + '\n';
    const int answer = platform::show_alert(platform::alert(kRecoveryAlert, {names, folder.string()}));
    if (platform::quitting()) return;  // nobody has answered
    SavePreferenceEntries({{kRecoveryType, kWaiting, {}}, {kRecoveryType, kOffered, listed(in_folder)}});
    known_as_offered = in_folder;
    if (answer != kOpenButton) return;
    for (const FSSpec& copy : copies)
        if (Document* document = Document::OpenDocument(ORVENAFILE(copy), kOpenFile)) document->LeaveFile();
}

// The copies come first: nobody may be there to press the button.
void DeathAlert(int16_t list, int16_t index) {
    static bool dying = false;
    if (!std::exchange(dying, true)) WriteRecoveryCopies();
    platform::replace_alerts({});
    platform::show_alert(platform::alert(kFatalAlert, {platform::text(list, index)}));
    std::_Exit(EXIT_FAILURE);
}
