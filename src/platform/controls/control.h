#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "platform/geometry.h"

namespace platform {

class Font;
class Form;
class Image;

enum class ItemKind : uint8_t {
    label,
    button,
    check,
    radio,
    group,  // a frame with a title around other items
    edit,
    drawn,  // the program paints it
    line,
    picture,
    popup,
    spinner,  // two little arrows
    scroller,
    slider,
    dial,
    swatch,  // a colour
    progress,
    list,
    table,
    tabs,
};

// What a person did to an item.
enum class Act : uint8_t {
    pressed,  // with the mouse or a key
    typed,    // its text changed
    double_clicked,
    opening,  // a popup is about to show its entries
    // Spinners and scroll bars, which stay as they are until the program moves them.
    step_up,
    step_down,
    page_up,
    page_down,
    dragged,  // to Control::wanted_value()
};

// One item of a form. What a person does to it is told to the form; a check box that is pressed stays as it
// is until the program changes it.
class Control {
public:
    virtual ~Control();
    Control(const Control&) = delete;
    Control& operator=(const Control&) = delete;

    ItemKind kind() const;
    int16_t number() const;
    Form& form() const;

    // What is written on it or in it.
    virtual std::string text() const { return {}; }
    virtual void set_text(const std::string&) {}

    // Buttons and pictures.
    virtual void set_picture(const Image&) {}

    // Check boxes and radio buttons: 0 off, 1 on, 2 neither. Popups and tabs: the chosen one, from 1.
    // Swatches: 0xRRGGBB.
    virtual int value() const { return 0; }
    virtual void set_value(int) {}
    virtual int wanted_value() const { return value(); }
    virtual int least() const { return 0; }
    virtual int most() const { return 0; }
    virtual void set_range(int /*least*/, int /*most*/) {}

    // Of a group also for the items in it that have none of their own.
    void set_font(const Font& font);

    // Shown when the mouse rests on it.
    void set_hint(const std::string& hint);
    // Shows as much of both ends of a long text as there is room for; the whole becomes the hint.
    virtual void set_long_text(const std::string& text) { set_text(text); }

    bool enabled() const;
    void set_enabled(bool enabled);
    // In a group that is hidden, its items are too.
    bool visible() const;
    void set_visible(bool visible);

    // Its place in the form.
    Rect bounds() const;
    void invalidate();
    void paint_now();

    // Whether it can have the keys, and has them when its window is the active one.
    bool takes_focus() const;
    virtual void set_takes_focus(bool takes);
    bool has_focus() const;
    // False when it can't take them now.
    bool take_focus();

    // Where Return doesn't answer the dialog: a field of several lines, a table of single cells.
    virtual bool keeps_return() const { return false; }
    // The button that Return presses unless the program names another one.
    virtual bool is_default() const { return false; }
    virtual void set_default(bool) {}
    // Looks pressed for a moment, where somebody sees it.
    virtual void flash() {}

    // What screen readers call it.
    std::string name() const;

    struct Inside;
    Inside& inside() const { return *inside_; }

protected:
    explicit Control(std::unique_ptr<Inside> inside);

private:
    std::unique_ptr<Inside> inside_;
};

}  // namespace platform
