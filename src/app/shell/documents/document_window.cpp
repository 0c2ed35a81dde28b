#include "app/shell/documents/document_window.h"

#include <algorithm>
#include <utility>

#include "app/dialogs/targets.h"
#include "app/shell/commands/commands.h"
#include "app/shell/current_tool.h"
#include "app/shell/documents/document.h"
#include "app/shell/documents/music_window_content.h"
#include "app/shell/documents/window_focus.h"
#include "app/shell/life/start_up.h"
#include "app/shell/life/stored_places.h"
#include "app/shell/music_view.h"
#include "app/shell/notices.h"
#include "app/shell/palettes/palette_windows.h"
#include "app/shell/playback_asks.h"
#include "engine/score/frames/layers.h"
#include "engine/store/current_document.h"
#include "engine/store/open_documents.h"
#include "engine/store/parts/part_definition.h"
#include "engine/text/inserts.h"
#include "platform/event_loop.h"
#include "platform/windows/window_places.h"
#include "platform/windows/windows.h"

namespace {

std::vector<DocumentWindow*> living;
DocumentWindow* current = nullptr;
DocumentWindow* selected = nullptr;
int selection_held_back = 0;

// The first window stands where the settings say or fills the area of the documents, as do those that would
// lie on a filling one.
void place(platform::Window& window, const DocumentWindow* in_front) {
    if (const platform::Rect stored = GetDefaultDocWindowPosition(); !in_front && !stored.empty())
        window.set_frame(stored);
    else if (!in_front || in_front->window().filling())
        window.set_filling(true);
    else
        StaggerWindow(window);
}

// One that is left alone takes the room of those that went.
void fill_with_last_window() {
    if (living.size() == 1 && !living[0]->off_screen()) living[0]->window().set_filling(true);
}

// Whatever the person is in the middle of, in the score or in a palette, counts for the selected window.
void finish_work() {
    TargetHandler::EndTyping();
    CloseCurrentTool();
}

// Palettes are there for documents.
void select_top_window() {
    if (DocumentWindow* top = GetTopDocumentWindow()) {
        TSLM_ShowFloatingWindows();
        DocumentWindow::Select(top);
    } else {
        TSLM_HideFloatingWindows();
        ActivateOrvenaDocument(0);
    }
}

const StartUpStep kDocuments(Stage::kDocuments, {}, [] {
    Document::CloseAll();
    TSLM_ShowFloatingWindows();  // as the next start expects them
});

// Answers false: each window that is to go has gone by itself.
bool close_all_documents() {
    Document::AllDocumentsDo([](Document& document) { return document.AttemptClose(); });
    return false;
}

}  // namespace

// ---- making and destroying

DocumentWindow::DocumentWindow(Document& document) : document_(document) {}

void DocumentWindow::open() {
    const DocumentWindow* in_front = GetTopDocumentWindow();
    ActivateOrvenaDocument(GetDocumentID());
    if (GetID() == 1) SetCurrentLayer(0);
    auto content = std::make_unique<MusicWindowContent>(*this);
    content_ = content.get();
    window_ = std::make_unique<platform::Window>(platform::kDocumentWindow, std::move(content));
    living.push_back(this);
    window_->on_activate = [this](bool active) { activated(active); };
    window_->on_close = [this] {
        if (PutOffUntilPlaybackEnds([this] { is_open(this) && window_->close(); })) return false;
        return OptionHeld() ? close_all_documents() : AttemptClose();
    };

    const StWindowFocus focus(*this);
    place(*window_, in_front);
    GetMusicView().ScaleScrollers();
    if (!off_screen()) window_->show();
}

DocumentWindow::~DocumentWindow() {
    std::erase(living, this);
    if (selected == this) selected = nullptr;
    if (current == this) current = nullptr;
}

// ---- what it is

int16_t DocumentWindow::GetDocumentID() const { return document_.number(); }

int16_t DocumentWindow::GetID() const {
    const auto& windows = document_.windows_;
    return int16_t(std::ranges::find(windows, this, &std::unique_ptr<DocumentWindow>::get) - windows.begin() +
                   1);
}

MusicView& DocumentWindow::GetMusicView() const { return content_->GetMusicView(); }

bool DocumentWindow::off_screen() const { return document_.off_screen_; }

void DocumentWindow::rename() {
    if (!window_) return;
    std::string title = document_.GetDescriptor();
    if (document_.GetNumWindows() > 1) title += ':' + std::to_string(GetID());
    const StCurrentDocument shown(GetDocumentID());
    if (const int16_t part = GetMusicView().part(); part && KCPartDefinition::Exist(uint16_t(part)))
        title += " - " + GetPartName(part, true);
    if (document_.shares_its_name())
        if (const auto folder = document_.file().GetFullPath().parent_path(); !folder.empty())
            title += " (" + folder.string() + ")";
    window_->set_title(title);
    show_modified();
}

void DocumentWindow::show_modified() {
    if (window_) window_->set_modified(document_.IsModified());
}

// ---- all windows

std::vector<DocumentWindow*> DocumentWindow::all() {
    std::vector<DocumentWindow*> found;
    for (const platform::Window* window : platform::windows())
        if (DocumentWindow* ours = GetDocumentWindow(window)) found.push_back(ours);
    return found;
}

DocumentWindow* DocumentWindow::GetDocumentWindow(const platform::Window* window) {
    const auto found =
        std::ranges::find_if(living, [=](auto* ours) { return ours->window_.get() == window; });
    return found == living.end() ? nullptr : *found;
}

bool DocumentWindow::is_open(const DocumentWindow* window) {
    return std::ranges::find(living, window) != living.end();
}

// ---- focus and selection

DocumentWindow* DocumentWindow::Focus(DocumentWindow* window) {
    if (window == current &&
        (!window || window->GetDocumentID() == CurrOrvenaDocClass::CurrentOrvenaDocument))
        return current;
    if (current) current->GetMusicView().AboutToLoseFocus();
    DocumentWindow* before = std::exchange(current, window);
    if (window) {
        ActivateOrvenaDocument(window->GetDocumentID());
        window->GetMusicView().Focus();
    }
    return before;
}

DocumentWindow* DocumentWindow::Select(DocumentWindow* window) {
    DocumentWindow* before = selected;
    if (window == before) return before;
    if (before) {
        Focus(before);
        finish_work();
        before->content_->Deactivate();
    }
    selected = window;
    Focus(window);
    if (window) {
        OpenCurrentTool();
        window->content_->Activate();
        if (window->window_.get() == platform::active_window()) window->window_->take_keys();
        RefreshPalettes();
    }
    notices::window_selected();
    return before;
}

void DocumentWindow::Activate() {
    if (off_screen()) return;
    window_->bring_to_front();
    activated(true);
}

// A dialog that comes to the front leaves the window selected: it works on that window's music.
void DocumentWindow::activated(bool active) {
    if (active && !selection_held_back) Select(this);
}

bool DocumentWindow::HandleKeyPress(const platform::Event& key) {
    const StWindowFocus focus(*this);
    return GetMusicView().DoKey(key);
}

bool DocumentWindow::AttemptClose() {
    if (document_.GetNumWindows() > 1)
        document_.close_window(*this);
    else if (!document_.AttemptClose())
        return false;
    fill_with_last_window();
    return true;
}

StNoWindowSelected::StNoWindowSelected() {
    DocumentWindow::Select(nullptr);
    DocumentWindow::Focus(nullptr);
    ++selection_held_back;
}

StNoWindowSelected::~StNoWindowSelected() {
    if (--selection_held_back == 0) platform::guarded(select_top_window);
}

StToolClosed::StToolClosed() { finish_work(); }

StToolClosed::~StToolClosed() {
    if (selected) platform::guarded([] { OpenCurrentTool(); });
}

DocumentWindow* GetCurrentDocumentWindow() { return current; }
DocumentWindow* GetSelectedDocumentWindow() { return selected; }

DocumentWindow* GetTopDocumentWindow() {
    const platform::Window* front = platform::front_document();
    return front ? DocumentWindow::GetDocumentWindow(front) : nullptr;
}

MusicWindowContent* GetCurrentMusicWindowContent() { return current ? &current->content() : nullptr; }

MusicWindowContent* GetTopMusicWindowContent() {
    const DocumentWindow* top = GetTopDocumentWindow();
    return top ? &top->content() : nullptr;
}

int16_t GetActiveDocumentID() { return current ? current->GetDocumentID() : int16_t(0); }
