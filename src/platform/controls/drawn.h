#pragma once

#include "platform/controls/control.h"

namespace platform {

class View;

// An item that the program paints, and where it answers the mouse and the keys.
class DrawnControl : public Control {
public:
    // Empty until it is given one.
    View* view() const { return view_.get(); }
    void set_view(std::unique_ptr<View> view);
    void set_takes_focus(bool takes) override;
    // In place of that in the dialog's file; Form::fit_window then fits the window.
    void set_size(int width, int height);

    explicit DrawnControl(std::unique_ptr<Inside> inside);
    ~DrawnControl() override;

private:
    std::unique_ptr<View> view_;
};

// How long a caret stays lit, and then dark; 0 on a desktop where none blinks.
int caret_blink_milliseconds();
bool program_is_in_front();

}  // namespace platform
