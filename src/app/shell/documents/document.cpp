// A document's life from opening to closing, and its windows. Saving stands in document_files.cpp.
#include "app/shell/documents/document.h"

#include <algorithm>

#include "app/shell/document_asks.h"
#include "app/shell/documents/document_copies.h"
#include "app/shell/documents/document_window.h"
#include "app/shell/documents/recent_files.h"
#include "app/shell/notices.h"
#include "engine/files/conversion.h"
#include "engine/files/file_kind.h"
#include "engine/graphics/fonts/default_fonts.h"
#include "engine/layout/update.h"
#include "engine/store/notices.h"
#include "engine/store/open_documents.h"
#include "engine/store/undo/edits.h"
#include "engine/utility/files/file_names.h"
#include "engine/utility/files/file_types.h"
#include "engine/utility/texts/texts.h"
#include "platform/event_loop.h"
#include "platform/files/followed_file.h"
#include "texts/366-untitled.h"

namespace {

// Never destroyed: windows can't go after the application has gone.
std::vector<std::unique_ptr<Document>>& documents = *new std::vector<std::unique_ptr<Document>>;
int untitled_count = 0;

// Beside the engine's values: changed, but the person doesn't want it so. The next change makes it
// kDocumentChanged.
constexpr EDIRTYFLAG kGivenUp{1};

// A copy of a template was made today, by this program.
void stamp_as_created() {
    const StUndoOff no_undo;
    OrvenaFileHeader header;
    header.GetOrvenaFileHeader();
    header.UpdateOrvenaFileHeader(true, kDocumentFile);
    header.SaveOrvenaFileHeader();
}

}  // namespace

Document* Document::OpenDocument(const ORVENAFILE& file, fileOpenMode mode, const OpenOptions& options) {
    const bool as_itself = mode == kOpenFile && !options.as_template && !options.off_screen;
    Document* document = as_itself ? FindOpenedDocument(file) : nullptr;
    if (document)
        document->NewWindow();
    else
        document = create(file, mode, options);
    if (document && options.add_to_recent_files) AddRecentFile(file);
    return document;
}

Document* Document::create(const ORVENAFILE& file, fileOpenMode mode, const OpenOptions& options) {
    const StNoWindowSelected reading;
    EFILE_TYPE kind = kDocumentFile;
    const int16_t number = mode == kOpenFile ? OpenTamsorFile(file, options.show_progress, &kind)
                                             : NewTamsorFile(mode == kNewFromDefaultFile);
    if (!number) return nullptr;

    std::unique_ptr<Document> made(new Document(number, options.off_screen));
    if (kind == kMidiFile) Force_UpdateLayout(!RecalcGlobals.autoUpdate);
    SetDefaultOrvenaFonts();
    if (mode == kOpenFile) {
        made->name_after_opening(kind, options);
    } else {
        stamp_as_created();
        made->become_untitled(false);
    }
    notices::document_opened();
    Document& document = *documents.emplace_back(std::move(made));
    try {
        document.NewWindow();
    } catch (...) {
        document.Close();
        throw;
    }
    return &document;
}

Document::Document(int16_t number, bool off_screen) : number_(number), off_screen_(off_screen) {}

Document::~Document() {
    while (!windows_.empty()) take_window(*windows_.back());
    CloseOrvenaDocument(number_);
}

void Document::name_after_opening(EFILE_TYPE kind, const OpenOptions& options) {
    const bool binary = OrvenaFileTypeIsBinary(kind), converted = FileWasConverted(number_);
    if (options.as_template) {
        stamp_as_created();
        become_untitled(!binary || converted);
    } else if (!binary) {
        if (kind == kMidiFile || kind == kOldTransportableFile) original_name_ = file().CopyFileName();
        become_untitled(true);
    } else if (converted && options.converted_becomes_untitled) {
        original_name_ = file().CopyFileName();
        become_untitled(true);
    } else {
        take_name_of_file();
        if (!off_screen_) leave_backup();
    }
}

// Nobody works in a backup: the next one would replace it. It keeps its name and folder, and saving asks.
void Document::leave_backup() {
    original_name_ = NameOfBackedUp(descriptor_);
    if (original_name_.empty()) return;
    ORVENAFILE folder_alone = file();
    folder_alone.ClearOrvenaFileName();
    set_file(folder_alone);
}

void Document::become_untitled(bool modified) {
    set_file({});
    descriptor_ = HardGetString(kUntitledNumber) + std::to_string(++untitled_count);
    SetModified(modified);
}

// ---- all documents

std::vector<Document*> Document::all() {
    std::vector<Document*> found;
    for (const DocumentWindow* window : DocumentWindow::all())
        if (std::ranges::find(found, &window->document()) == found.end())
            found.push_back(&window->document());
    return found;
}

Document* Document::GetDocument(int16_t number) {
    const auto found = std::ranges::find(documents, number, &Document::number);
    return found == documents.end() ? nullptr : found->get();
}

Document* Document::FindOpenedDocument(const ORVENAFILE& file) {
    if (!file.IsSpecified(true)) return nullptr;
    for (Document* document : all())
        if (!document->off_screen_ && ORVENAFILE::CompareOrvenaFile(document->file(), file)) return document;
    return nullptr;
}

bool Document::IsTemplate(const ORVENAFILE& file) {
    return ExtensionsMatch(FindExtensionAsOSType(file.CopyFileName()), file_type("ttm "));
}

bool Document::AllDocumentsDo(const std::function<bool(Document&)>& visit) {
    std::vector<int16_t> numbers;
    for (const Document* document : all()) numbers.push_back(document->number_);
    return std::ranges::all_of(numbers, [&](int16_t number) {
        Document* document = GetDocument(number);
        return !document || visit(*document);
    });
}

void Document::CloseAll() {
    const StNoWindowSelected closing;
    while (!documents.empty()) documents.back()->Close();
}

// ---- name and file

ORVENAFILE Document::file() const { return ORVENA_DOCUMENT(number_).file; }

void Document::set_file(const ORVENAFILE& file) {
    ORVENA_DOCUMENT record(number_);
    record.file = file;
    record.SaveOrvenaDocumentRecord(number_);
}

bool Document::IsModified() const { return GetOrvenaDocumentDirtyFlag(number_) != kDocumentClean; }

bool Document::IsGivenUp() const { return GetOrvenaDocumentDirtyFlag(number_) == kGivenUp; }

void Document::GiveUpChanges() {
    if (IsModified()) SetOrvenaDocumentDirtyFlag(number_, kGivenUp);
}

void Document::SetModified(bool modified) {
    SetOrvenaDocumentDirtyFlag(number_, modified ? kDocumentChanged : kDocumentClean);
}

// ---- windows

DocumentWindow& Document::NewWindow() {
    const StNoWindowSelected making;
    DocumentWindow& window = *windows_.emplace_back(new DocumentWindow(*this));
    try {
        window.open();
    } catch (...) {
        take_window(window);
        throw;
    }
    RenameWindows();
    return window;
}

std::vector<DocumentWindow*> Document::windows() const {
    std::vector<DocumentWindow*> own = DocumentWindow::all();
    std::erase_if(own, [this](const DocumentWindow* window) { return &window->document() != this; });
    return own;
}

DocumentWindow& Document::front_window() const { return *windows().front(); }

void Document::RenameWindows() {
    for (const auto& document : documents)
        for (const auto& window : document->windows_) window->rename();
}

bool Document::shares_its_name() const {
    return !off_screen_ && std::ranges::any_of(documents, [this](const auto& other) {
        return other.get() != this && !other->off_screen_ && other->descriptor_ == descriptor_;
    });
}

// It leaves the list before it is destroyed, so that nobody meets half a window there.
std::unique_ptr<DocumentWindow> Document::take_window(DocumentWindow& window) {
    const auto place = std::ranges::find(windows_, &window, &std::unique_ptr<DocumentWindow>::get);
    std::unique_ptr<DocumentWindow> taken = std::move(*place);
    windows_.erase(place);
    return taken;
}

void Document::close_window(DocumentWindow& window) {
    const StNoWindowSelected closing;
    take_window(window);
    RenameWindows();
}

void Document::Close() {
    const StNoWindowSelected closing;
    const auto place = std::ranges::find(documents, this, &std::unique_ptr<Document>::get);
    std::unique_ptr<Document> self = std::move(*place);
    documents.erase(place);
    self.reset();
    RenameWindows();
}

Document* GetCurrentDocument() {
    const DocumentWindow* window = GetCurrentDocumentWindow();
    return window ? &window->document() : nullptr;
}

void UpdateTitleBar() {
    if (GetCurrentDocument()) Document::RenameWindows();
}

void OrvenaDocumentDirtyFlagChanged(int16_t number) {
    if (Document* document = Document::GetDocument(number)) document->show_modified();
}
const Listener kMarksChanges(notices::dirty_flag_changed, Turn::kViews, OrvenaDocumentDirtyFlagChanged);

void Document::show_modified() {
    for (const auto& window : windows_) window->show_modified();
}
