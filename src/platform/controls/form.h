#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "platform/controls/control.h"
#include "platform/view.h"

namespace platform {

// The content of a dialog, as a file of resources/dialogs describes it: items in rows, each with the number
// by which the program knows it.
class Form : public View {
public:
    // The dialog of this id; null when there is none.
    static std::unique_ptr<Form> read(int16_t dialog);
    ~Form() override;

    // A number that no other form of this run gets, so it can outlive the form.
    uint32_t ticket() const;
    static Form* find(uint32_t ticket);
    // Not found by its ticket any more, though its window is still to go.
    void retire();

    const std::string& title() const;
    // The menus that serve this dialog alone.
    const std::vector<int16_t>& menus() const;

    // Null for a number that no item has.
    Control* item(int16_t number) const;
    // The highest number.
    int16_t item_count() const;

    // Adds the items of another dialog below the others, their numbers counted on from the highest one; false
    // when there is no such dialog.
    bool append(int16_t dialog);
    // Takes away the items above this number.
    void shorten(int16_t last);

    // The item that has the keys, or gets them with the window.
    Control* focused() const;
    void drop_focus();
    // The next item that can have the keys, in the order of the dialog's file and around its ends. From null:
    // the first or the last. Null when there is no other.
    Control* neighbour(const Control* from, bool backwards) const;
    // Whether the next item may have the keys now; either may be null.
    std::function<bool(Control* from, Control* to)> may_move_focus;
    std::function<void(Control* from, Control* to)> on_focus;

    std::function<void(Control&, Act)> on_act;
    // Every key before the item that has the keys gets it; true keeps it.
    std::function<bool(const Event&)> on_key;
    // A press on a place where no item takes it.
    std::function<void(const Event&)> on_mouse;
    std::function<void(double width, double height)> on_resize;

    struct Parts;
    Parts& parts() const { return *parts_; }

private:
    Form();
    std::unique_ptr<Parts> parts_;
};

}  // namespace platform
