#pragma once

// For the platform room alone: the frame of a palette, docked or floating.

#include <QDockWidget>

class QMainWindow;

namespace platform {

class Window;

class PaletteFrame : public QDockWidget {
public:
    PaletteFrame(Window& window, QMainWindow& main);

    void set_closable(bool closable);
    void make_bar();

protected:
    void paintEvent(QPaintEvent* event) override;
    void closeEvent(QCloseEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;

private:
    Window& window_;
};

}  // namespace platform
