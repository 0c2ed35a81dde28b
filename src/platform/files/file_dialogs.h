#pragma once

#include <functional>
#include <string>
#include <vector>

#include "platform/files/files.h"

namespace platform {

class Window;

// One kind of file that a dialog offers.
struct FileChoice {
    std::string name;
    std::vector<std::string> extensions;  // without the point, in lower case; none: all files
};

struct FileQuestion {
    enum class Asks { kFile, kFiles, kNewFile, kFolder };

    Asks asks = Asks::kFile;
    std::string title;
    // Where the dialog begins; empty: where the last one ended. Templates and the like are opened from a
    // folder of their own, which doesn't count as the last one.
    FilePath folder;
    std::string name;  // proposed for a new file
    std::vector<FileChoice> choices;
    size_t choice = 0;     // chosen when the dialog opens
    std::string checkbox;  // text of a box below the files; empty: none
    bool checked = false;
    const Window* over = nullptr;  // where it stands; null: over the active window
};

struct FileAnswer {
    std::vector<FilePath> files;  // none: cancelled
    size_t choice = 0;
    bool checked = false;

    explicit operator bool() const { return !files.empty(); }
};

// Asks for files or a folder. A new file gets the first extension of its choice unless its name ends in one
// of them, and nobody loses a file without having been asked. Where nobody can answer, it is cancelled.
FileAnswer ask_for_files(const FileQuestion& question);

// Answers in the place of a person, as replace_alerts does; an empty one brings the person back.
using FileAnswerer = std::function<FileAnswer(const FileQuestion&)>;
FileAnswerer replace_file_dialogs(FileAnswerer answerer);

// Writes what the dialog looks like as a PNG file; false when it can't be written.
bool save_file_dialog_picture(const FileQuestion& question, const std::string& path);

}  // namespace platform
