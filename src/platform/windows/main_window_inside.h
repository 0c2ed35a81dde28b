#pragma once

// For the platform room alone: the widgets of the main window.

#include <QMainWindow>

#include "platform/windows/main_window.h"
#include "platform/windows/menus.h"

class QMenuBar;

namespace platform {

class DocumentArea;

class MainFrame : public QMainWindow {
public:
    explicit MainFrame(MainWindow& main) : main_(main) {}

protected:
    void closeEvent(QCloseEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void keyReleaseEvent(QKeyEvent* event) override;
    bool focusNextPrevChild(bool) override {
        return false;
    }                                                      // Tab is for the music; a docked form has its own
    QMenu* createPopupMenu() override { return nullptr; }  // the program's own menu shows and hides palettes

private:
    MainWindow& main_;
};

struct MainWindow::Inside {
    explicit Inside(MainWindow& main) : window(main) {}

    MainFrame window;
    DocumentArea* documents = nullptr;
};

// Fills a menu bar of the toolkit from our menus.
void build_menu_bar(QMenuBar& bar, const std::vector<Menu*>& menus, MenuHandlers handlers);

// Option and a letter: opens the menu whose title shows that letter underlined.
bool open_menu_of_letter(const Event& key);

}  // namespace platform
