#pragma once

#include <cstddef>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "platform/geometry.h"

namespace platform {

struct Event;

// The program's one main window: menu bar, area for document windows, edges for palettes, a line of status.
class MainWindow {
public:
    MainWindow();
    ~MainWindow();
    MainWindow(const MainWindow&) = delete;
    MainWindow& operator=(const MainWindow&) = delete;

    // The one that stands; nothing before it is made.
    static MainWindow* the();

    void show();
    // Also from behind other programs, and when it was minimized.
    void bring_to_front();

    // Asked when the person closes the window; does what the quit command does. Without it the program ends.
    std::function<void()> on_close;
    // Asked before the desktop ends the session, while there is still time for questions. False keeps it.
    std::function<bool()> on_end_of_session;
    // A key that no window took.
    std::function<bool(const Event&)> on_key;
    std::function<void(const std::vector<std::string>& paths)> on_drop_files;
    // The person comes to the program from another one, or leaves it.
    std::function<void(bool)> on_program_active;

    // The area of the documents, on the screen.
    Rect document_area() const;
    void tile_documents();
    void stack_documents();

    // The places of the palettes, and of the main window itself, as one block of bytes. A block that isn't
    // one of ours changes nothing and answers false.
    std::vector<std::byte> save_places() const;
    bool restore_places(const std::vector<std::byte>& places);

    // Writes what the window shows as a PNG file; false when it can't be written.
    bool save_picture(const std::string& path);

    struct Inside;
    Inside& inside() const { return *inside_; }

private:
    std::unique_ptr<Inside> inside_;
};

}  // namespace platform
