#include "app/documents/opening.h"

#include "app/documents/new_document.h"
#include "app/shell/document_asks.h"
#include "app/shell/life/preferences.h"
#include "engine/files/document_reader.h"
#include "engine/store/document_store.h"
#include "engine/store/passing_document.h"
#include "engine/store/undo/edits.h"
#include "engine/text/asks.h"
#include "engine/utility/asks.h"
#include "engine/utility/error_reports.h"
#include "engine/utility/files/file_types.h"
#include "engine/utility/texts/local_forms.h"
#include "engine/utility/texts/texts.h"
#include "texts/10201-program.h"

namespace {

// An empty document that is current. Unless it is kept it goes again.
class FreshDocument {
public:
    FreshDocument() {
        if (!document_) HardError(kNotEnoughMemory);
    }
    explicit operator bool() const { return bool(document_); }

    int16_t keep(const ORVENAFILE& file, EDIRTYFLAG changed) {
        const int16_t number = document_.keep();
        ORVENA_DOCUMENT record(number);
        record.file = file;
        record.SaveOrvenaDocumentRecord(number);
        SetOrvenaDocumentDirtyFlag(number, changed);
        return number;
    }

private:
    const StUndoOff no_undo_{UndoSettings::kSuspended};
    StPassingDocument document_{NewOrvenaDocument};
};

bool LoadDefaultTemplate() {
    ORVENAFILE file;
    EFILE_TYPE kind = kUnknownFile;
    // As a MIDI file it would ask for itself again and again.
    return GetDefaultFile(file) && FSGetFileFDType(file.GetFullPath()) != file_type("Midi") &&
           ReadMusicFile(file, kind, false) == 0;
}

void fill_with_defaults() {
    DeleteAllDocumentRecords();
    InitNewTamsorDocument();
}

// The name is stored behind its length.
constexpr size_t kLongestStoredName = 255;
const PreferenceBlocks kStoredOpening{{
    .number = 277,
    .get = []() -> std::optional<std::string> {
        if (DefaultFileName.empty()) return {};
        const std::string name(platform::cut_text(DefaultFileName, kLongestStoredName));
        return char(name.size()) + name;
    },
    .set =
        [](std::string_view block) {
            DefaultFileName = block.empty() ? "" : block.substr(1, uint8_t(block[0]));
        },
}};

}  // namespace

std::string GetDefaultFileName() {
    return DefaultFileName.empty() ? HardGetString(kDefaultFileName) : DefaultFileName;
}

bool GetDefaultFile(ORVENAFILE& file) {
    FolderSpec folder;
    if (!GetInitialFolder(folder, DefaultFileFolder, true)) return false;
    // A folder of the person's own may hold one alone, whatever its paper.
    if (PaperIsA4 && DefaultFileName.empty()) {
        file.SetFSSpec(folder, HardGetString(kDefaultFileOnA4));
        if (file.OrvenaFileExists()) return true;
    }
    file.SetFSSpec(folder, GetDefaultFileName());
    return file.OrvenaFileExists();
}

void FillWithDefaultFile() {
    if (!LoadDefaultTemplate()) fill_with_defaults();
}

int16_t OpenTamsorFile(ORVENAFILE file, bool show_progress, EFILE_TYPE* found_kind) {
    FreshDocument document;
    EFILE_TYPE kind = kUnknownFile;
    if (!document || ReadMusicFile(file, kind, show_progress)) return 0;
    if (found_kind) *found_kind = kind;
    const bool imported = kind == kMidiFile || kind == kOldestDocumentFile || kind == kOldTransportableFile;
    return document.keep(file, imported ? kDocumentChanged : kDocumentClean);
}

int16_t NewTamsorFile(bool from_default_file) {
    FreshDocument document;
    if (!document) return 0;
    from_default_file ? FillWithDefaultFile() : fill_with_defaults();
    return document.keep({}, kDocumentClean);
}

std::string GetDocumentFileName() { return GetCurrentOrvenaDocumentName(); }
