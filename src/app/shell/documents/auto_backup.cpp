#include "app/shell/documents/auto_backup.h"

#include <algorithm>
#include <map>
#include <optional>
#include <utility>

#include "app/shell/commands/commands.h"
#include "app/shell/current_tool.h"
#include "app/shell/documents/document.h"
#include "app/shell/documents/document_copies.h"
#include "app/shell/documents/document_window.h"
#include "app/shell/life/preferences.h"
#include "app/shell/life/start_up.h"
#include "engine/utility/asks.h"
#include "engine/utility/error_reports.h"
#include "engine/utility/texts/texts.h"
#include "platform/controls/form.h"
#include "platform/event_loop.h"
#include "platform/windows/notice.h"
#include "texts/10201-program.h"

namespace {

constexpr int32_t kTicksPerSecond = 60, kLongestInterval = 24 * 60 * 60 * kTicksPerSecond;
constexpr int kRetryMilliseconds = 2000;
constexpr int16_t kProgressDialog = 14852, kFileNameItem = 3;

bool DoAutoSave = false;
int32_t AutoSaveInterval = 15 * 60 * kTicksPerSecond;
std::optional<platform::Timer> timer;
int pauses = 0;
bool missed = false;
std::map<std::string, FSSpec> backups_of_untitled;  // by the documents' names

void wait_an_interval() {
    if (timer) timer->once(int(int64_t{AutoSaveInterval} * 1000 / kTicksPerSecond));
}

// Six digits that tell folders apart, the same in every run.
std::string mark_of(const FolderSpec& folder) {
    constexpr uint32_t kFnvBasis = 2166136261, kFnvPrime = 16777619;
    uint32_t hash = kFnvBasis;
    for (const char byte : folder.native()) hash = (hash ^ uint8_t(byte)) * kFnvPrime;
    return platform::fill_text("%06d", {hash % 1'000'000});
}

// Beside the document's file, unless a folder was chosen or `elsewhere` is wanted.
FSSpec backup_of(const Document& document, bool elsewhere) {
    const std::string suffix = HardGetString(kAutoSaveSuffix);
    FolderSpec own, chosen;
    if (!document.file().GetInitialFolder(own)) {
        // An earlier run's backup of this name may be all that is left of its work.
        FSSpec& backup = backups_of_untitled[document.GetDescriptor()];
        if (backup.empty()) backup = FreeNameOfCopy(GetAutoSaveFolder(), document, suffix);
        return backup;
    }
    if (!elsewhere && !GetInitialFolder(chosen, kAutoSaveFolder, true))
        return own / NameOfCopy(document, suffix);
    return GetAutoSaveFolder() / NameOfCopy(document, suffix + ' ' + mark_of(own));
}

bool needs_backup(const Document& document) {
    return !document.front_window().off_screen() &&
           (document.IsModified() || document.file().IsSpecified(true));
}

void back_up_all() {
    const StPauseAutoBackup paused;
    CurrentTool().DoSaveFilePrepare();
    platform::Notice progress(kProgressDialog);
    progress.show();
    Document::AllDocumentsDo([&progress](Document& document) {
        if (!needs_backup(document)) return true;
        ORVENAFILE backup(backup_of(document, false));
        progress.form().item(kFileNameItem)->set_text(backup.CopyFileName());
        progress.show();
        if (SaveCopy(document, backup) == 0) return true;
        backup.SetFSSpec(backup_of(document, true));  // its own folder may be one that can only be read
        if (const ORVENA_ERROR error = SaveCopy(document, backup)) HardError(error, &backup);
        return true;
    });
}

void fall_due() {
    if (pauses > 0) {
        missed = true;
    } else if (platform::in_the_middle_of_something()) {
        timer->once(kRetryMilliseconds);
    } else {
        if (DocumentInFront()) platform::guarded(back_up_all);
        wait_an_interval();
    }
}

void begin_backups() {
    if (DoAutoSave) SetupAutoBackup(AutoSaveInterval, false);
}

void end_backups() {
    ClearAutoBackup(false);
    backups_of_untitled.clear();
}

const Preferences kStored{
    Preference(240, DoAutoSave),
    Preference(242, AutoSaveInterval).wide().within(kTicksPerSecond, kLongestInterval),
};
const StartUpStep kAutoBackup(Stage::kRunning, begin_backups, end_backups);

}  // namespace

void SetupAutoBackup(int32_t interval, bool now) {
    ClearAutoBackup(true);
    if (interval <= 0) return;
    DoAutoSave = true;
    AutoSaveInterval = std::min(interval, kLongestInterval);
    timer.emplace(fall_due);
    now ? timer->once(0) : wait_an_interval();
}

bool ClearAutoBackup(bool disable) {
    timer.reset();
    missed = false;
    if (disable) DoAutoSave = false;
    return DoAutoSave;
}

bool GetDoAutoBackup() { return DoAutoSave; }
int32_t GetAutoSaveInterval() { return AutoSaveInterval; }

void PauseAutoBackup(bool pause) {
    pauses = std::max(pauses + (pause ? 1 : -1), 0);
    if (pauses == 0 && std::exchange(missed, false)) timer->once(0);
}
