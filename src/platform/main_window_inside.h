#pragma once

// For the platform room alone: the widgets of the main window.

#include <QMainWindow>

#include "platform/main_window.h"

class QMenuBar;

namespace platform {

class DocumentArea;

class MainFrame : public QMainWindow {
public:
    explicit MainFrame(MainWindow& main) : main_(main) {}

protected:
    void closeEvent(QCloseEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    QMenu* createPopupMenu() override { return nullptr; }  // the program's own menu shows and hides palettes

private:
    MainWindow& main_;
};

struct MainWindow::Inside {
    explicit Inside(MainWindow& main) : window(main) {}

    MainFrame window;
    DocumentArea* documents = nullptr;
};

// Fills the toolkit's menu bar from ours.
void build_menu_bar(QMenuBar& bar);

// Option and a letter: opens the menu whose title shows that letter underlined.
bool open_menu_of_letter(const Event& key);

}  // namespace platform
