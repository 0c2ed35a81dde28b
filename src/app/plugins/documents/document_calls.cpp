// Plug-ins open, save and close documents, and say which one they work on.
#include "app/documents/asks.h"
#include "app/plugins/call_context.h"
#include "app/plugins/documents/paths.h"
#include "app/plugins/host_table.h"
#include "app/shell/document_asks.h"
#include "app/shell/documents/document.h"
#include "app/shell/documents/document_window.h"
#include "app/shell/notices.h"
#include "app/shell/playback_asks.h"
#include "engine/files/conversion.h"
#include "engine/files/file_header.h"
#include "engine/files/file_kind.h"
#include "engine/graphics/fonts/default_fonts.h"
#include "engine/layout/update.h"
#include "engine/store/open_documents.h"
#include "engine/store/undo/edits.h"
#include "engine/utility/texts/texts.h"
#include "texts/4600-edits.h"

namespace {

int16_t current_document() { return CurrOrvenaDocClass::CurrentOrvenaDocument; }

class StWorkOnDocument {
public:
    explicit StWorkOnDocument(int16_t document) { WorkOnDocument(document); }
    ~StWorkOnDocument() { WorkOnDocument(before_); }
    StWorkOnDocument(const StWorkOnDocument&) = delete;
    StWorkOnDocument& operator=(const StWorkOnDocument&) = delete;

private:
    const int16_t before_ = current_document();
};

// Documents neither come nor go while music plays.
template <class Work>
int32_t ServeWithWholeDocuments(Work work) {
    return ServePlugIn(PlugInNeeds::kNothing, [&] {
        if (GetPlaybackIsActive()) return 0;
        ReopenToolForPlugIn();
        return int32_t(work());
    });
}

// Without a window. When there is none afterwards, the window before has the focus again.
template <class Make>
int16_t make_unseen_document(Make make) {
    DocumentWindow* before = DocumentWindow::Focus(nullptr);
    const int16_t document = make();
    if (!document && before) DocumentWindow::Focus(before);
    return document;
}

int16_t open_without_window(const ORVENAFILE& file, bool as_template, bool show_progress) {
    EFILE_TYPE kind = kDocumentFile;
    const int16_t document = OpenTamsorFile(file, show_progress, &kind);
    if (!document) return 0;
    if (kind == kMidiFile) Force_UpdateLayout(!RecalcGlobals.autoUpdate);
    SetDefaultOrvenaFonts();
    // What would replace a template, or a file of another form, asks for a name.
    if (as_template || !OrvenaFileTypeIsBinary(kind) || FileWasConverted(document)) {
        ORVENA_DOCUMENT record(document);
        record.file = {};
        record.SaveOrvenaDocumentRecord(document);
    }
    Edit edit(kUndoChange, kNoTool, true);
    OrvenaFileHeader header;
    header.GetOrvenaFileHeader();
    header.ConvertFileInfoText();
    header.SaveOrvenaFileHeader();
    edit.end();
    return document;
}

bool export_midi(int16_t document, const platform::FilePath& path) {
    if (path.empty()) return false;
    const StWorkOnDocument at_work(document);
    ORVENAFILE file(path);
    file.kind = kMidiFile;
    return !ExportMidiFile(file);
}

bool save_document(int16_t number, const platform::FilePath& path) {
    Document* document = Document::GetDocument(number);
    if (document) return path.empty() ? document->DoSave() : document->SaveAsFile(ORVENAFILE(path));
    const StWorkOnDocument at_work(number);
    ORVENAFILE file = path.empty() ? ORVENA_DOCUMENT(number).file : ORVENAFILE(path);
    return SaveTamsorFile(file, false);
}

}  // namespace

platform::FilePath NameForPlugIn(int16_t document) {
    const platform::FilePath path = ORVENA_DOCUMENT(document).file.GetFullPath();
    const Document* shown = Document::GetDocument(document);
    return path.empty() && shown ? platform::FilePath(shown->GetDescriptor()) : path;
}

int32_t PX_GetCurrentOrvenaDocument() {
    return ServePlugIn(PlugInNeeds::kNothing, [] { return int32_t(current_document()); });
}
int32_t PX_SetCurrentOrvenaDocument(int16_t document) {
    return ServePlugIn(PlugInNeeds::kNothing, [&] {
        const int16_t before = current_document();
        if (document && !IsDocumentOpen(document)) return -1;
        WorkOnDocument(document);
        return int32_t(before);
    });
}
int32_t PX_GetNextOrvenaDocument(int16_t document) {
    return ServePlugIn(PlugInNeeds::kNothing, [&] { return int32_t(GetNextOrvenaDocument(document)); });
}

int32_t PX_NewOrvenaDocument() {
    return ServeWithWholeDocuments([] { return make_unseen_document(NewOrvenaDocument); });
}

int32_t PX_OpenDocument(const char* given, int16_t renames_converted, int16_t template_mode,
                        int16_t show_progress, int16_t, int16_t with_window) {
    return ServeWithWholeDocuments([&]() -> int16_t {
        const platform::FilePath path = path_of_plug_in(given);
        if (path.empty()) return 0;
        const bool as_template =
            template_mode == 2 ? Document::IsTemplate(ORVENAFILE(path)) : template_mode != 0;
        if (!with_window)
            return make_unseen_document(
                [&] { return open_without_window(ORVENAFILE(path), as_template, show_progress != 0); });
        const Document* document =
            Document::OpenDocument(ORVENAFILE(path), kOpenFile,
                                   {.as_template = as_template,
                                    .show_progress = show_progress != 0,
                                    .converted_becomes_untitled = renames_converted != 0});
        return document ? document->number() : int16_t(0);
    });
}

int32_t PX_SaveDocument(const char* given, int16_t document, int16_t as_midi) {
    return ServeWithWholeDocuments([&] {
        const platform::FilePath path = path_of_plug_in(given);
        if (!IsDocumentOpen(document) || (given && path.empty())) return false;
        EndAllPlugInSteps();
        return as_midi ? export_midi(document, path) : save_document(document, path);
    });
}

int32_t PX_CloseOrvenaDocument(int16_t number) {
    return ServeWithWholeDocuments([&] {
        if (!IsDocumentOpen(number)) return false;
        EndAllPlugInSteps();
        if (Document* document = Document::GetDocument(number)) {
            notices::document_closes(number);
            document->Close();
        } else {
            CloseOrvenaDocument(number);
        }
        return true;
    });
}

int32_t PX_IsOrvenaDocumentDirty(int16_t document) {
    return ServePlugIn(PlugInNeeds::kNothing,
                       [&] { return int32_t(GetOrvenaDocumentDirtyFlag(document) != kDocumentClean); });
}
int32_t PX_SetOrvenaDocumentDirty(int16_t document, int16_t dirty) {
    return ServePlugIn(PlugInNeeds::kNothing, [&] {
        SetOrvenaDocumentDirtyFlag(document, dirty ? kDocumentChanged : kDocumentClean);
        return int32_t(IsDocumentOpen(document));
    });
}

int32_t PX_GetDocumentPathMac(int16_t document, char* path) {
    return ServePlugIn(PlugInNeeds::kNothing, [&] {
        return int32_t(path && IsDocumentOpen(document) && put_path(path, NameForPlugIn(document)));
    });
}
int32_t PX_GetDocumentPath(int16_t document, char* path) { return PX_GetDocumentPathMac(document, path); }

const HostCalls kDocumentCalls([](TamsorFuncs& table) {
    table.PX_GetCurrentOrvenaDocument = PX_GetCurrentOrvenaDocument;
    table.PX_SetCurrentOrvenaDocument = PX_SetCurrentOrvenaDocument;
    table.PX_GetNextOrvenaDocument = PX_GetNextOrvenaDocument;
    table.PX_NewOrvenaDocument = PX_NewOrvenaDocument;
    table.PX_OpenDocument = PX_OpenDocument;
    table.PX_SaveDocument = PX_SaveDocument;
    table.PX_CloseOrvenaDocument = PX_CloseOrvenaDocument;
    table.PX_IsOrvenaDocumentDirty = PX_IsOrvenaDocumentDirty;
    table.PX_SetOrvenaDocumentDirty = PX_SetOrvenaDocumentDirty;
    table.PX_GetDocumentPathMac = PX_GetDocumentPathMac;
});
