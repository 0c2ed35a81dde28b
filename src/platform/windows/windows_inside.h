#pragma once

// For the platform room alone: the widgets behind a window.

#include <QPointer>
#include <QWidget>

#include "platform/windows/windows.h"

class QDialog;
class QScrollBar;
class QTimer;

namespace platform {

// The content of a window with its scroll bars.
class Pane : public QWidget {
public:
    explicit Pane(Window& window);
    void set_scroll(Axis axis, const Scroll& scroll);

protected:
    void wheelEvent(QWheelEvent* event) override;

private:
    QScrollBar* bars_[2];
};

struct Window::Inside {
    int16_t kind;
    std::unique_ptr<View> content;
    std::string title;
    bool modified = false;
    bool visible = false;
    bool placed = false;  // a palette that stands where it was in an earlier run
    QPointer<Pane> pane;
    // A DocumentFrame, a PaletteFrame or a plain window. Goes before us when the main window does.
    QPointer<QWidget> frame;
    QTimer* timer = nullptr;
};

inline QWidget* frame_of(const Window& window) { return window.inside().frame; }

// Keeps a dialog above the window wished, else above where the person is. It belongs to neither: it would end
// with that one, in the middle of its own event loop.
void stand_above(QWidget& dialog, const Window* wished = nullptr);
// Shows a dialog of the toolkit's own there until a person has answered it.
int run_above(QDialog& dialog, const Window* wished = nullptr);

// Does what the close button asks for from the event loop: the frame that sent its event may go by it.
void close_soon(QWidget& frame, Window& window);

// For F6, the desktop's key for it: to each palette in sight, then back to the document. False for other
// events.
bool focus_next_pane(const Event& key);
// A click anywhere in a window brings it to the front before the click is handled. True when that is all the
// click is for: it fell into a document that lay behind another.
bool bring_clicked_to_front(const QWidget& clicked);

// Takes all palettes away, or shows them again as their own state says.
void set_palettes_in_sight(bool in_sight);

// A key that the content left: offers it to the window, then to the program, then to the menu bar.
bool pass_on_key(Window* window);

}  // namespace platform
