#pragma once

#include <memory>
#include <string>

namespace platform {

// The program's one main window: menu bar, area for document windows, dock for palettes.
class MainWindow {
public:
    MainWindow();
    ~MainWindow();
    MainWindow(const MainWindow&) = delete;
    MainWindow& operator=(const MainWindow&) = delete;

    void show();

    // Writes what the window shows as a PNG file; false when it can't be written.
    bool save_picture(const std::string& path);

private:
    struct Inside;
    std::unique_ptr<Inside> inside_;
};

}  // namespace platform
