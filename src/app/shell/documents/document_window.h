#pragma once

#include <cstdint>
#include <memory>
#include <vector>

class Document;
class MusicView;
class MusicWindowContent;

namespace platform {
class Window;
struct Event;
}  // namespace platform

// One window onto a document. Two of all such windows are special, and nearly always the same one:
// - the selected one is where the person works, and the tool with them;
// - the current one has the focus: the engine works with its document, part, layer, page cache and scale.
//   Another window borrows the focus with a StWindowFocus (window_focus.h), to paint for example.
class DocumentWindow {
public:
    ~DocumentWindow();
    DocumentWindow(const DocumentWindow&) = delete;
    DocumentWindow& operator=(const DocumentWindow&) = delete;

    Document& document() const { return document_; }
    int16_t GetDocumentID() const;
    int16_t GetID() const;  // among the windows of its document, from 1
    platform::Window& window() const { return *window_; }
    MusicWindowContent& content() const { return *content_; }
    MusicView& GetMusicView() const;
    // Hidden: it can have the focus, but is neither painted nor listed, and never the top window.
    bool off_screen() const;

    static std::vector<DocumentWindow*> all();  // from front to back, hidden ones too
    static int CountDocumentWindows() { return static_cast<int>(all().size()); }
    // Null for a window of another kind.
    static DocumentWindow* GetDocumentWindow(const platform::Window* window);

    static bool is_open(const DocumentWindow* window);  // for a pointer that was kept

    // Both take null for none, and answer the window before.
    static DocumentWindow* Focus(DocumentWindow* window);
    static DocumentWindow* Select(DocumentWindow* window);
    // Brings it to the front and selects it.
    void Activate();

    // A key that neither the tool's claim nor the menus took.
    bool HandleKeyPress(const platform::Event& key);

    // The last window of a document asks about changes and closes the document. False when it stays.
    bool AttemptClose();

private:
    friend class Document;
    explicit DocumentWindow(Document& document);
    void open();
    void activated(bool active);
    void rename();
    void show_modified();

    Document& document_;
    MusicWindowContent* content_ = nullptr;  // the window owns it
    std::unique_ptr<platform::Window> window_;
};

// While documents and windows come and go no window is selected or current, and no tool is open, whichever
// window comes to the front. At the end of the outermost scope the top window is selected.
class StNoWindowSelected {
public:
    StNoWindowSelected();
    ~StNoWindowSelected();
    StNoWindowSelected(const StNoWindowSelected&) = delete;
    StNoWindowSelected& operator=(const StNoWindowSelected&) = delete;
};

// The tool is closed until the end of the scope: what it still held, a text being typed, is in the document.
class StToolClosed {
public:
    StToolClosed();
    ~StToolClosed();
    StToolClosed(const StToolClosed&) = delete;
    StToolClosed& operator=(const StToolClosed&) = delete;
};

// All answer null, or 0, when there is none.
DocumentWindow* GetCurrentDocumentWindow();
DocumentWindow* GetSelectedDocumentWindow();
DocumentWindow* GetTopDocumentWindow();  // in front of those that can be seen
MusicWindowContent* GetCurrentMusicWindowContent();
MusicWindowContent* GetTopMusicWindowContent();
int16_t GetActiveDocumentID();  // of the current window
