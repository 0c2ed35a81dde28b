#pragma once

#include <cstdint>
#include <memory>

#include "app/dialogs/handle.h"
#include "app/mixer/instruments/list_cells.h"
#include "platform/controls/form.h"

class LevelView;

// A column of buttons, faders and meters: the items of a dialog, shown within a bigger view. It keeps no
// settings: it shows those of gPlaySpecHandler, which get what a person changes.
class Strip {
public:
    explicit Strip(int16_t dialog);
    virtual ~Strip() = default;
    Strip(const Strip&) = delete;
    Strip& operator=(const Strip&) = delete;

    platform::Form& view() const { return *form_; }
    EDLG dialog() const { return EDLG(*form_); }

    virtual void refresh() = 0;  // all that it shows

protected:
    virtual void press(int16_t item) = 0;  // a button, or a popup in which something was chosen

    void show_button(int16_t item, const ListCell& looks) const;
    // Answers the view, which the item owns.
    template <class View>
    View& put(int16_t item, std::unique_ptr<View> view) const {
        View& answer = *view;
        fill(item, std::move(view));
        return answer;
    }

private:
    void fill(int16_t item, std::unique_ptr<platform::View> view) const;

    const std::unique_ptr<platform::Form> form_;
};
