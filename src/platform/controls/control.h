#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "platform/geometry.h"

namespace platform {

class Form;

enum class ItemKind : uint8_t {
    label,
    button,
    check,
    radio,
    group,  // a frame with a title around other items
    edit,
    drawn,  // the program paints it
    line,
};

// What a person did to an item.
enum class Act : uint8_t {
    pressed,  // with the mouse or a key
    typed,    // its text changed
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

    // Check boxes and radio buttons: 0 off, 1 on, 2 neither.
    virtual int value() const { return 0; }
    virtual void set_value(int) {}
    virtual int least() const { return 0; }
    virtual int most() const { return 0; }
    virtual void set_range(int /*least*/, int /*most*/) {}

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

    // A field of several lines, where Return begins a new one.
    virtual bool keeps_return() const { return false; }
    // The button that Return presses unless the program names another one.
    virtual bool is_default() const { return false; }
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
