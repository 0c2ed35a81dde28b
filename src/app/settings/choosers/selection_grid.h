#pragma once

#include <cstdint>
#include <functional>
#include <set>
#include <vector>

#include "app/dialogs/handle.h"
#include "platform/windows/spoken.h"
#include "platform/windows/view.h"

// Cells in rows, counted from 0, beside a scroll bar. One of them is the current one; several can be
// selected. Cells are white paper in every theme, as pages of music are.
class SelectionGrid : public platform::View, public platform::Spoken {
public:
    struct Size {
        int rows = 1, columns = 1;
    };
    enum class Choice { kNone, kOne, kSeveral };

    SelectionGrid(ControlRef scroller, Choice choice) : scroller_(scroller), choice_(choice) {}

    std::function<Size(double width, double height)> size_for;
    std::function<void(platform::Canvas&, int index, const platform::Rect& cell)> paint_cell;
    std::function<void()> on_select, on_double_click;  // what a person does

    int count() const { return count_; }
    int current() const { return current_; }  // -1 without cells
    const std::set<int>& selected() const { return selected_; }
    platform::Rect CellOf(int index) const;

    // With so many cells, of which these are selected; the current one comes into sight.
    void Show(int count, int current, std::set<int> selected = {});
    // That cell alone, if there is such a one.
    void Select(int index);
    // Answers whether it is one of the keys that move the selection.
    bool MoveByKey(uint16_t key);
    void HandleScrollBar(intptr_t code, int thumb);

    // Few definitions have a name, so they go by their place in the list.
    std::vector<platform::SpokenPart> spoken_parts() const override;
    int current_part() const override { return current_; }

    void paint(platform::Canvas& canvas, const platform::Rect& dirty) override;
    void mouse(const platform::Event& event) override;
    bool wheel(const platform::Event& event) override;
    void resized(double width, double height) override;

private:
    bool has(int index) const { return index >= 0 && index < count_; }
    void ScrollTo(int top_row);
    void ScrollToIndex(int index);

    ControlRef scroller_;
    const Choice choice_;
    Size size_;
    int count_ = 0, current_ = -1, top_row_ = 0;
    std::set<int> selected_;
    double wheel_rest_ = 0;  // what a touchpad has turned of the next row
};
