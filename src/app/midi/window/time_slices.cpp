#include "app/midi/window/time_slices.h"

#include <algorithm>

bool TimeSlices::hold(double x) const {
    return std::ranges::any_of(slices_, [x](const Slice& slice) { return slice.holds(x); });
}

void TimeSlices::Begin(double x, bool beside_others) {
    if (!beside_others) slices_.clear();
    const auto cut = std::ranges::find_if(slices_, [x](const Slice& slice) { return slice.holds(x); });
    anchor_ = cut == slices_.end() ? x : cut->left;
    if (cut != slices_.end()) slices_.erase(cut);
    dragged_ = {anchor_, x};
    slices_.insert(std::ranges::upper_bound(slices_, anchor_, {}, &Slice::left), dragged_);
}

void TimeSlices::DragTo(double x) {
    std::erase_if(slices_, [this](const Slice& slice) {
        return slice.left == dragged_.left && slice.right == dragged_.right;
    });
    dragged_ = {std::min(anchor_, x), std::max(anchor_, x)};
    std::erase_if(slices_, [this](const Slice& other) {
        return other.left <= dragged_.right && dragged_.left <= other.right;
    });
    slices_.insert(std::ranges::upper_bound(slices_, dragged_.left, {}, &Slice::left), dragged_);
}

void TimeSlices::End() {
    std::erase_if(slices_, [](const Slice& slice) { return slice.left == slice.right; });
}
