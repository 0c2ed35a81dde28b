#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "platform/geometry.h"
#include "platform/windows/menus.h"

namespace platform {

class View;
struct Event;

// The kind says where a window lives: documents inside the main window, palettes docked to its edges or
// floating above it, all others by themselves above the documents. Each palette has a number of its own.
enum WindowKind : int16_t {
    kDialogWindow = 2,
    kDocumentWindow = 9,
    kFirstPalette = 10,
    kLastPalette = 32,
    kFirstModeless = 33,
    kLastModeless = 37,
};

enum class Axis : uint8_t { across, down };

enum class Edge : uint8_t { left, top, right, bottom, none };

// What a scroll bar shows. Hidden when there is nothing to scroll.
struct Scroll {
    int smallest = 0;
    int largest = 0;  // of `value`: the end of the contents less one page
    int page = 0;     // how much is in sight
    int step = 1;     // one click on an arrow
    int value = 0;
    bool operator==(const Scroll&) const = default;
};

// One window of the program, made hidden. Needs the main window to stand. All places are on the screen.
class Window {
public:
    Window(int16_t kind, std::unique_ptr<View> content);
    ~Window();
    Window(const Window&) = delete;
    Window& operator=(const Window&) = delete;

    int16_t kind() const;
    bool is_document() const { return kind() == kDocumentWindow; }
    bool is_palette() const { return kind() >= kFirstPalette && kind() <= kLastPalette; }
    View& content() const;

    // Asked when the close button is pressed. True hides the window, false keeps it. The owner may also
    // destroy it in here; then the answer doesn't matter.
    std::function<bool()> on_close;
    // The window became the active one, or is it no more.
    std::function<void(bool)> on_activate;
    // A key that the content did not take.
    std::function<bool(const Event&)> on_key;
    std::function<void(Axis, int value)> on_scroll;

    void show();  // in front of its like; a document becomes the active one
    void hide();
    bool visible() const;

    void set_title(const std::string& title);
    const std::string& title() const;
    void set_modified(bool modified);  // a mark beside the title
    bool modified() const;

    // The content alone, and the whole with its frame. A palette that is docked keeps its place.
    Rect content_rect() const;
    Rect frame() const;
    void set_frame(const Rect& frame);
    void move_to(Point top_left);
    // A document that fills the document area, and back.
    void set_filling(bool filling);
    bool filling() const;

    void set_scroll(Axis axis, const Scroll& scroll);

    // Where a palette docks until a person moves it; none: it floats. The left edge unless told otherwise.
    void set_home(Edge edge);
    // A palette is just so high, wherever it stands; its width is the person's to choose.
    void set_content_height(double height);
    void set_closable(bool closable);  // whether a palette has a close button
    // A menu bar of its own, for menus that serve this window alone: the main window's bar is out of reach
    // while a modal window is shown. Not for documents and palettes.
    void set_menus(const std::vector<Menu*>& menus, MenuHandlers handlers);
    // While a modal window is shown, the others take neither mouse nor keys. Not for documents and palettes.
    void set_modal(bool modal);

    // The window's one timer: it calls soon and then again and again, until it is stopped or the window goes.
    // False when one runs already, or when none ran.
    bool start_timer(int milliseconds, std::function<void()> call);
    bool stop_timer();

    void bring_to_front();
    // The content gets the keys, also that of a floating palette, or from one.
    void take_keys();
    // Behind the other one, or behind all of its like.
    void send_behind(Window* other = nullptr);

    // What the close button does. True when the window is gone from sight.
    bool close();

    struct Inside;
    Inside& inside() const { return *inside_; }

private:
    std::unique_ptr<Inside> inside_;
};

// All windows from front to back, hidden ones too: first the palettes, then all others by their last use.
// The order is the program's own and the same without a display.
const std::vector<Window*>& windows();

// The visible window in front that is no palette.
Window* active_window();
Window* front_document();
// The window of this kind in front; palettes have one each.
Window* window_of_kind(int16_t kind);

}  // namespace platform
