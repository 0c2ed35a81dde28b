#pragma once

#include <functional>
#include <string>

#include "platform/windows/view.h"
#include "platform/windows/windows.h"

// Views inside of views, and the controls that stand around a document.

namespace platform {

// Shows a view at a place in another one, which must outlive it; an empty place hides it.
void place_in(View& whole, View& part, const Rect& place);
// The keys that the whole would get go to the part.
void pass_focus(View& whole, View& part);
// A click into the view leaves the keys where they are.
void refuse_focus(View& view);
// Promises that paint() covers all that is dirty: nothing is painted behind it.
void set_opaque(View& view);

class ScrollBar : public View {
public:
    explicit ScrollBar(Axis axis);
    static double thickness();

    // Nobody is told.
    void set(const Scroll& scroll);
    int value() const;
    bool dragged() const;

    // A person moved it: by the thumb, or a whole screenful forwards (1) or back (-1).
    std::function<void(int value, int screenfuls)> on_scroll;
    std::function<void()> on_release;
};

// One short line to type in. What was typed counts only with Return, Enter or Tab; any other way out of the
// field takes it back.
class EntryField : public View {
public:
    EntryField();

    // Shows once nobody types in it.
    void set_text(const std::string& text);
    std::string text() const;
    void set_digits_only(bool digits_only);
    void end_typing();

    std::function<void(const std::string& typed)> on_enter;
    std::function<void()> on_leave;  // by a key: somebody else is to have the keys
};

}  // namespace platform
