#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "platform/controls/control.h"
#include "platform/windows/view.h"

namespace platform {

// The content of a dialog, as a file of resources/dialogs describes it: items in rows, each with the number
// by which the program knows it.
class Form : public View {
public:
    // The dialog of this id; null when there is none.
    static std::unique_ptr<Form> read(int16_t dialog);
    // One field, item 1, at a place within a view that the program paints.
    static std::unique_ptr<Form> field_in(View& view, const Rect& place);
    void move_to(const Rect& place);  // for such a one
    ~Form() override;

    // A number that no other form of this run gets, so it can outlive the form.
    uint32_t ticket() const;
    static Form* find(uint32_t ticket);
    // Not found by its ticket any more, though its window is still to go.
    void retire();

    const std::string& title() const;
    // The menus that serve this dialog alone.
    const std::vector<int16_t>& menus() const;

    // Makes the window that it fills just large enough, once, before that is shown. A person can change the
    // size only where a list or another tall item grows with it.
    void fit_window();
    // fit_window leaves it no smaller than this: as a person had made it the last time.
    void set_size_before(Point size);
    // The least that its items need; for a form that is a part of a bigger view.
    Point needed_size() const;
    // For all items, with a number or without.
    void set_font(const Font& font);

    // Null for a number that no item has.
    Control* item(int16_t number) const;
    // The highest number.
    int16_t item_count() const;

    // Adds the items of another dialog below the others, their numbers counted on from the highest one; false
    // when there is no such dialog.
    bool append(int16_t dialog);
    // The same for one item like this one, of any form, with its text, range and value. Null for those that
    // the program fills or paints, and for groups.
    Control* append_copy(const Control& model);
    // Takes away the items above this number.
    void shorten(int16_t last);

    // Pages of a sheet, of which one is shown at a time. A page is known by the number after which those of
    // its items begin. Putting one makes its items anew and answers the highest number that its file gives;
    // nothing when there is no such dialog.
    std::optional<int16_t> put_page(int16_t dialog, int16_t after);
    void show_page(int16_t after);

    // Opens the help page that the file of the page in front names, else the form's; false without one.
    bool show_help() const;

    // The item that has the keys, or gets them with the window.
    Control* focused() const;
    void drop_focus();  // without asking may_move_focus
    // Who gets the keys when nobody says it: no button, if there is anything else, so that Return answers the
    // dialog.
    Control* first() const;
    // The next item that can have the keys, in the order of the dialog's file and around its ends. From null:
    // the first or the last. Null when there is no other.
    Control* neighbour(const Control* from, bool backwards) const;
    // Whether the next item may have the keys now; either may be null.
    std::function<bool(Control* from, Control* to)> may_move_focus;
    std::function<void(Control* from, Control* to)> on_focus;

    std::function<void(Control&, Act)> on_act;
    // Every key before the item that has the keys gets it; true keeps it.
    std::function<bool(const Event&)> on_key;
    // Every press on an item that is enabled, before the item gets it; true keeps it. The point is in the
    // form.
    std::function<bool(Control&, const Event&)> on_press;
    // A press on a place where no item takes it.
    std::function<void(const Event&)> on_mouse;
    // Each notch of the wheel that no item uses. The item below the mouse may be null.
    std::function<void(Control*, bool down)> on_wheel;
    // Before it is shown, and when it is hidden.
    std::function<void(bool shown)> on_show;
    std::function<void(double width, double height)> on_resize;

    struct Parts;
    Parts& parts() const { return *parts_; }

private:
    Form();
    std::unique_ptr<Parts> parts_;
};

// Of a dialog's file; empty when there is none.
std::string title_of_dialog(int16_t dialog);

}  // namespace platform
