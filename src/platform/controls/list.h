#pragma once

#include <functional>
#include <vector>

#include "platform/controls/control.h"

namespace platform {

class Canvas;

// Rows of text, counted from 0, of which a person selects one or several. Rows that it doesn't have are
// ignored. Only what a person selects is told.
class ListControl : public Control {
public:
    enum class Choice : uint8_t { one, run, any };
    virtual void set_choice(Choice choice) = 0;

    virtual int count() const = 0;
    // Before this row; at the end for one that the list doesn't have. Answers where it stands.
    virtual int insert(int row, const std::string& text) = 0;
    virtual void erase(int row, int count) = 0;
    virtual std::string row_text(int row) const = 0;
    virtual void set_row_text(int row, const std::string& text) = 0;
    virtual intptr_t row_data(int row) const = 0;
    virtual void set_row_data(int row, intptr_t data) = 0;
    bool has(int row) const { return row >= 0 && row < count(); }

    virtual std::vector<int> selection() const = 0;  // from the top
    // Where only one row can be selected, that takes the place of the one before.
    virtual void select(int row, bool on) = 0;
    virtual void select_none() = 0;

    // The rows in sight are from the top one to before the end.
    virtual int top_row() const = 0;
    virtual int end_row() const = 0;
    virtual void set_top_row(int row) = 0;
    virtual void reveal(int row) = 0;
    // Within the frame and beside the scroll bar, from (0, 0) on.
    virtual Rect rows_area() const = 0;
    virtual void set_row_height(int dots) = 0;

    // Paints rows in the place of their texts, on the row's background.
    std::function<void(Canvas&, const Rect&, int row, bool selected)> paint_row;

protected:
    using Control::Control;
};

}  // namespace platform
