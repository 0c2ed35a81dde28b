#pragma once

#include <functional>
#include <limits>
#include <vector>

#include "platform/controls/control.h"

namespace platform {

struct Event;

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

    virtual bool one_line() const { return false; }

    enum class Alignment : uint8_t { left, centre, right };
    virtual void set_alignment(Alignment) {}

    // Sees each key before the form does; true keeps it from both. type() lets it act on the text after all.
    std::function<bool(const Event&)> on_key;
    void type(const Event& key);
    // The field has got the keys.
    std::function<void()> on_focus;

    // Texts that the context menu of a one-line field offers for it.
    struct Offer {
        std::string title, text;
    };
    std::function<std::vector<Offer>()> offers;

protected:
    using Control::Control;

private:
    int limit_ = 0;
};

}  // namespace platform
