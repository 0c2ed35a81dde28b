#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/utility/files/file_object.h"

class DocumentWindow;

namespace platform {
class FollowedFile;
class Timer;
}  // namespace platform

enum fileOpenMode { kOpenFile = 0, kNewFromDefaults = 1, kNewFromDefaultFile = 2 };
enum fileSaveMode { kSaveIfModified = 0, kSave = 2, kSaveAs = 3 };
enum CLOSE_MODE { kClosing = 0, kQuitting = 1 };
enum class SaveAnswer { kSave = 1, kCancel = 2, kDontSave = 3 };

struct OpenOptions {
    bool off_screen = false;   // its window stays hidden
    bool as_template = false;  // an untitled copy
    bool show_progress = true;
    bool converted_becomes_untitled = true;  // saving it doesn't replace the file of an older version
    bool add_to_recent_files = false;
};

// One open score as a person sees it: a document of the engine, its name, and the windows that show it. It
// lives from OpenDocument until its last window is closed.
class Document {
public:
    // Opens a file, or makes a new score, and selects its window. A file that is open already gets one more.
    // Null when that fails: the person was told why, and all is as before.
    static Document* OpenDocument(const ORVENAFILE& file, fileOpenMode mode, const OpenOptions& options = {});
    ~Document();

    // ---- all documents

    static std::vector<Document*> all();  // as their windows lie, from front to back
    static Document* GetDocument(int16_t number);
    static Document* FindOpenedDocument(const ORVENAFILE& file);
    // Whether a file has the name of a template, of which a person wants copies.
    static bool IsTemplate(const ORVENAFILE& file);
    // Until the function answers false, which is then the answer. It may close the document that it gets.
    static bool AllDocumentsDo(const std::function<bool(Document&)>& visit);
    // Asks nothing and saves nothing.
    static void CloseAll();

    // ---- name and file

    int16_t number() const { return number_; }                        // in the engine
    const std::string& GetDescriptor() const { return descriptor_; }  // its file's name, or an untitled one
    ORVENAFILE file() const;                                          // without a name while it is untitled

    bool IsModified() const;
    // Whether a person doesn't want the changes, as they are now.
    bool IsGivenUp() const;
    void SetModified(bool modified);
    // Follows a file that was renamed or moved. Happens by itself every second. False when the file's folder
    // doesn't answer.
    bool SynchronizeFile();
    // Keeps its name, but has no file any more and counts as changed: saving asks where.
    void LeaveFile();

    // ---- windows

    DocumentWindow& NewWindow();
    int GetNumWindows() const { return static_cast<int>(windows_.size()); }
    std::vector<DocumentWindow*> windows() const;  // from front to back
    DocumentWindow& front_window() const;
    // Brings titles and modified marks of all documents up to date: those of one name tell their folders.
    static void RenameWindows();
    bool shares_its_name() const;
    // Its marks alone.
    void show_modified();

    // ---- saving and closing

    // Asks for a name when there is no file. False when nothing was written; of a failure the person was
    // told.
    bool SaveToFile(fileSaveMode mode);
    bool DoSave() { return SaveToFile(kSave); }
    // The same into a file that nobody is asked about, and that the document has from then on.
    bool SaveAsFile(ORVENAFILE target) { return write_to(std::move(target), false); }

    bool AskConfirmRevert();
    // Reads the file again, for the same windows. When that fails, the document stays as it is.
    void DoRevert();

    SaveAnswer AskSaveChanges(CLOSE_MODE mode);
    // Asks about changes. False when they are neither saved nor given up.
    bool SettleChanges(CLOSE_MODE mode);
    void GiveUpChanges();
    // Asks about changes, saves them if wanted, and closes. False when the document stays open.
    bool AttemptClose(CLOSE_MODE mode = kClosing);
    // Closes all its windows. The document is gone then.
    void Close();

private:
    friend class DocumentWindow;
    Document(int16_t number, bool off_screen);
    static Document* create(const ORVENAFILE& file, fileOpenMode mode, const OpenOptions& options);

    void name_after_opening(EFILE_TYPE kind, const OpenOptions& options);
    void become_untitled(bool modified);
    void leave_backup();
    void set_file(const ORVENAFILE& file);
    void take_name_of_file();
    bool follow_file(int milliseconds);
    bool may_replace_file() const;
    bool write_to(ORVENAFILE target, bool asks);
    std::unique_ptr<DocumentWindow> take_window(DocumentWindow& window);
    void close_window(DocumentWindow& window);

    int16_t number_;
    bool off_screen_;
    std::string descriptor_;
    std::string original_name_;  // of the file that it was made of; Save As proposes it
    std::vector<std::unique_ptr<DocumentWindow>> windows_;  // by their numbers
    std::unique_ptr<platform::FollowedFile> followed_;      // since it was last read or written
    std::unique_ptr<platform::Timer> file_check_;
};

// That of the window which has the focus; null without one.
Document* GetCurrentDocument();
// After the current window's part, or its name, changed.
void UpdateTitleBar();
