// Saving the current document: where to, with which backup, and what is told when it fails.
#include <functional>

#include "app/documents/asks.h"
#include "app/documents/file_dialogs.h"
#include "app/shell/current_tool.h"
#include "app/shell/document_asks.h"
#include "app/shell/documents/document_window.h"
#include "app/shell/documents/recent_files.h"
#include "app/shell/life/program_options.h"
#include "app/shell/plugin_asks.h"
#include "engine/files/document_saving.h"
#include "engine/store/open_documents.h"
#include "engine/store/options/option_variables.h"
#include "engine/utility/asks.h"
#include "engine/utility/error_reports.h"
#include "engine/utility/files/file_names.h"
#include "engine/utility/message_box.h"
#include "engine/utility/texts/texts.h"
#include "texts/10201-program.h"
#include "texts/10207-save-dialogs.h"
#include "texts/29200-saving.h"
#include "texts/304-messages.h"

namespace {

// Before the extension.
std::string with_suffix(std::string name, const std::string& suffix) {
    constexpr int32_t kLongestName = 255;
    std::string extension;
    if (CopyExtension(name, extension, true)) DeleteExtension(name);
    AppendToFileName(name, suffix + extension, kLongestName);
    return name;
}

// For the version that a save is about to replace.
ORVENAFILE backup_of(const ORVENAFILE& file) {
    FolderSpec folder = file.GetFullPath().parent_path();
    GetInitialFolder(folder, kBackupFolder, true);
    ORVENAFILE backup;
    backup.SetFSSpec(folder, file.CopyFileName());
    if (ORVENAFILE::CompareOrvenaFile(backup, file))
        backup.SetFileName(with_suffix(file.CopyFileName(), HardGetString(kBackupSuffix)));
    return backup;
}

bool ask_for_name(ORVENAFILE& file) {
    const uint32_t extension = gIsWorksheetsFile ? file_type("twm ") : file_type("tqs ");
    FolderSpec folder;
    if (!file.GetInitialFolder(folder)) GetInitialFolder(folder, kMusicFolder, true);
    std::vector<FileTypeInfo> formats{{1, 1, file_type("TMX3"), kProgramCreator, extension}};
    if (!gIsWorksheetsFile) formats.push_back({3, 3, file_type("Midi"), kProgramCreator, 0});
    if (!AskWhereToSave(file, formats, folder, HardGetString(kSaveAsTitle))) return false;
    // An assessment becomes an ordinary document.
    file.kind = file.type == file_type("Midi") ? kMidiFile : kDocumentFile;
    return true;
}

bool refuse_saving(const ORVENAFILE& file, const std::string& reason) {
    TmxMessageBox(nullptr, kStopSign | kTellBox, kNotSaved, file.CopyFileName(), reason);
    return false;
}

// The user is told what goes wrong. `make_room` is asked once, when the disk is full.
bool write(ORVENAFILE& file, const std::function<bool()>& make_room) {
    ORVENA_ERROR error = kFileNotOpened;
    if (file.OrvenaFileIsLocked()) {
        file.system_error = kFileLocked;
    } else if (file.kind == kMidiFile) {
        const std::optional<std::string> reason = ExportMidiFile(file);
        return !reason || refuse_saving(file, *reason);
    } else {
        error = SaveMusicFile(file);
        if (error && file.system_error == kDiskFull && make_room()) error = SaveMusicFile(file);
    }
    return !error || refuse_saving(file, ReasonOfFileError(error, file));
}

}  // namespace

bool SaveTamsorFile(ORVENAFILE& file, bool save_as) {
    const int16_t document = CurrOrvenaDocClass::CurrentOrvenaDocument;
    const bool asks = save_as || file.GetFullPath().empty() || file.kind == kMidiFile;
    if (asks && !ask_for_name(file)) return false;
    if (FindOrvenaDocument(file, document))
        return refuse_saving(file, HardGetString(kFileOpenInOtherDocument));
    if (file.kind != kAssessmentFile && file.kind != kMidiFile) file.kind = kDocumentFile;

    const DocumentWindow* selected = GetSelectedDocumentWindow();
    if (selected && selected->GetDocumentID() == document) CurrentTool().DoSaveFilePrepare();
    constexpr int16_t kBeforeSaving = 1;
    if (file.kind == kAssessmentFile && !InvokePlugin(kAssessmentPlugIn, kBeforeSaving)) return false;
    const bool replaces = !asks && file.OrvenaFileExists() && !file.OrvenaFileIsLocked();
    ORVENAFILE backup = MakeBackupAtSave && replaces ? backup_of(file) : ORVENAFILE();
    bool lacks_backup = backup.IsSpecified(true) &&
                        ORVENAFILE::CopyOrvenaFile(file, backup, COPY_DATA_FORK, true, false) != 0;
    const auto give_up_backup = [&] {
        if (backup.DeleteOrvenaFile()) return false;
        return lacks_backup = true;
    };
    if (!write(file, give_up_backup)) return false;
    if (file.kind == kMidiFile) return AddRecentFile(file), false;
    if (lacks_backup) TmxMessageBox(nullptr, kCautionSign, kNoBackupMade, file.CopyFileName());

    ORVENA_DOCUMENT record(document);
    record.file = file;
    record.SaveOrvenaDocumentRecord(document);
    return true;
}
