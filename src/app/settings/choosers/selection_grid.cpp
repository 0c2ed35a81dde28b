#include "app/settings/choosers/selection_grid.h"

#include <algorithm>
#include <cmath>

#include "app/dialogs/messages.h"
#include "platform/controls/control.h"
#include "platform/drawing/canvas.h"
#include "platform/event.h"
#include "platform/windows/look.h"

platform::Rect SelectionGrid::CellOf(int index) const {
    const int row = index / size_.columns - top_row_, column = index % size_.columns;
    const auto x = [&](int n) { return std::round(width() * n / size_.columns); };
    const auto y = [&](int n) { return std::round(height() * n / size_.rows); };
    return {x(column), y(row), x(column + 1), y(row + 1)};
}

void SelectionGrid::Show(int count, int current, std::set<int> selected) {
    count_ = count;
    current_ = std::min(std::max(current, 0), count - 1);
    selected_ = std::move(selected);
    if (selected_.empty() && count > 0) selected_ = {current_};
    ScrollToIndex(current_);
}

void SelectionGrid::Select(int index) {
    if (!has(index)) return;
    Show(count_, index);
    tell_part(*this);
    on_select();
}

std::vector<platform::SpokenPart> SelectionGrid::spoken_parts() const {
    std::vector<platform::SpokenPart> parts;
    for (int index = 0; index < count_; ++index)
        parts.push_back({std::to_string(index + 1), CellOf(index), true, selected_.contains(index)});
    return parts;
}

bool SelectionGrid::MoveByKey(uint16_t key) {
    const int column = current_ % size_.columns, page = std::max(size_.rows - 1, 1) * size_.columns;
    const std::pair<uint16_t, int> moves[] = {
        {platform::kHomeKey, 0},
        {platform::kEndKey, count_ - 1},
        {platform::kPageUpKey, std::max(current_ - page, 0)},
        {platform::kPageDownKey, std::min(current_ + page, count_ - 1)},
        {platform::kLeftKey, column > 0 ? current_ - 1 : -1},
        {platform::kRightKey, column < size_.columns - 1 ? current_ + 1 : -1},
        {platform::kUpKey, current_ - size_.columns},
        {platform::kDownKey, current_ + size_.columns},
    };
    for (const auto& [pressed, index] : moves)
        if (pressed == key) return Select(index), true;
    return false;
}

void SelectionGrid::HandleScrollBar(intptr_t code, int thumb) {
    const int step = code == kLineUp || code == kLineDown ? 1 : size_.rows;
    ScrollTo(code == kThumbPosition ? thumb : top_row_ + (code == kLineUp || code == kPageUp ? -step : step));
}

bool SelectionGrid::wheel(const platform::Event& event) {
    const int rows = int(wheel_rest_ += event.wheel_down);
    wheel_rest_ -= rows;
    ScrollTo(top_row_ + rows);
    return true;
}

void SelectionGrid::ScrollTo(int top_row) {
    const int most = std::max((count_ + size_.columns - 1) / size_.columns - size_.rows, 0);
    top_row_ = std::clamp(top_row, 0, most);
    scroller_->set_range(0, most);
    scroller_->set_value(top_row_);
    scroller_->set_enabled(most > 0);
    invalidate();
}

void SelectionGrid::ScrollToIndex(int index) {
    const int row = index / size_.columns;
    ScrollTo(std::clamp(top_row_, row - size_.rows + 1, row));
}

void SelectionGrid::resized(double width, double height) {
    size_ = size_for(width, height);
    top_row_ = 0;
    ScrollToIndex(current_);
}

void SelectionGrid::paint(platform::Canvas& canvas, const platform::Rect&) {
    constexpr platform::Color kLines{210, 210, 210};
    constexpr uint8_t kTint = 60;
    const platform::Color accent = platform::look().accent;
    canvas.fill_rectangle(bounds(), platform::kWhite);
    const int end = std::min(count_, (top_row_ + size_.rows) * size_.columns);
    for (int index = top_row_ * size_.columns; index < end; ++index) {
        const platform::Rect cell = CellOf(index);
        const platform::Canvas::Scope scope(canvas);
        canvas.clip(cell);
        canvas.fill_rectangle({cell.right - 1, cell.top, cell.right, cell.bottom}, kLines);
        canvas.fill_rectangle({cell.left, cell.bottom - 1, cell.right, cell.bottom}, kLines);
        if (choice_ != Choice::kNone && selected_.contains(index)) {
            canvas.fill_rectangle(cell, {accent.red, accent.green, accent.blue, kTint});
            canvas.stroke_rectangle(cell, {.color = accent, .width = 4});  // half of it is clipped
        }
        paint_cell(canvas, index, cell);
    }
}

void SelectionGrid::mouse(const platform::Event& event) {
    if (event.kind != platform::EventKind::mouse_down || !bounds().contains(event.point)) return;
    const int hit = (top_row_ + int(event.point.y * size_.rows / height())) * size_.columns +
                    int(event.point.x * size_.columns / width());
    if (choice_ == Choice::kNone || !has(hit)) return;

    if (choice_ == Choice::kOne || !(event.shift() || event.command())) {
        const bool again = event.clicks > 1 && hit == current_;
        Select(hit);
        if (again) on_double_click();
        return;
    }
    if (event.shift()) {
        for (int index = std::min(hit, current_); index <= std::max(hit, current_); ++index)
            selected_.insert(index);
    } else if (!selected_.erase(hit)) {
        selected_.insert(current_ = hit);
    } else if (hit == current_ && !selected_.empty()) {
        current_ = *selected_.begin();
    }
    invalidate();
    on_select();
}
