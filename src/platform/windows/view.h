#pragma once

#include <memory>
#include <string>
#include <vector>

#include "platform/geometry.h"

namespace platform {

class Canvas;
class Image;
struct Event;

// What a window or a palette shows, and who answers the mouse and the keys there. Derive from it.
// Places are in the view, from its top left corner, in the screen's points.
class View {
public:
    View();
    virtual ~View();
    View(const View&) = delete;
    View& operator=(const View&) = delete;

    // The part `dirty` is to be painted anew; it holds the window's background colour already.
    virtual void paint(Canvas&, const Rect& /*dirty*/) {}
    // Down, up, move and leave. Moves come without a button held, too.
    virtual void mouse(const Event&) {}
    // False passes the key on: to the window's on_key, then to the program's key handler.
    virtual bool key(const Event&) { return false; }
    // Wheel and pinch. False passes the turn on to the window's scroll bars.
    virtual bool wheel(const Event&) { return false; }
    virtual void resized(double /*width*/, double /*height*/) {}
    virtual void focus_changed(bool /*has_it*/) {}
    // Files dropped here; false refuses them.
    virtual bool drop_files(const std::vector<std::string>& /*paths*/, Point) { return false; }
    // One line about what lies at this place, shown when the mouse rests there; empty: none.
    virtual std::string hint(Point) { return {}; }

    double width() const;
    double height() const;
    Rect bounds() const { return {0, 0, width(), height()}; }

    // Shows a line below the view at once: what is being changed by a drag or a key.
    void show_hint(const std::string& line);

    // Asks for a paint, soon.
    void invalidate();
    void invalidate(const Rect& part);
    // Paints at once what waits to be painted.
    void paint_now();

    void take_focus();
    bool has_focus() const;

    // The size that the view would like to have; a palette grows to it.
    void set_wished_size(double width, double height);
    void set_smallest_size(double width, double height);
    // The shape of the mouse above this view, by its number in cursors.h.
    void set_cursor(int cursor);

    Point to_screen(Point place) const;
    Point from_screen(Point place) const;

    // What the view shows now, also without a display.
    Image picture();

    struct Inside;
    Inside& inside() const { return *inside_; }

protected:
    // For views of the platform room that bring their own widget.
    explicit View(std::unique_ptr<Inside> inside);

private:
    std::unique_ptr<Inside> inside_;
};

}  // namespace platform
