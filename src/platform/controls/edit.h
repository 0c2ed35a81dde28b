#pragma once

#include <limits>

#include "platform/controls/control.h"

namespace platform {

// A field where one types. Places in the text are counted in UTF-16 units.
class EditControl : public Control {
public:
    struct Selection {
        int start = 0, end = 0;
        bool empty() const { return start >= end; }
        bool operator==(const Selection&) const = default;
    };
    virtual Selection selection() const = 0;
    // From the start on; an end beyond the text is its end.
    virtual void select(Selection selection) = 0;
    void select_all() { select({0, std::numeric_limits<int>::max()}); }

    // With the clipboard. Nothing happens without a selection, or where the text would grow too long.
    virtual void cut() = 0;
    virtual void copy() = 0;
    virtual void paste() = 0;

    // What a person types or pastes beyond so many characters is refused; 0: no limit.
    void set_limit(int characters) { limit_ = characters; }
    int limit() const { return limit_; }

protected:
    using Control::Control;

private:
    int limit_ = 0;
};

}  // namespace platform
