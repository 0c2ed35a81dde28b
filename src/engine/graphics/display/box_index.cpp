#include "engine/graphics/display/box_index.h"

void BoxIndex::update(std::span<const Box> boxes) {
    if (valid_ == boxes.size()) return;
    size_t level = 0, first = std::min(valid_, boxes.size());
    for (std::span<const Box> below = boxes; below.size() > kGroup; ++level) {
        if (level == levels_.size()) levels_.emplace_back();
        std::vector<Box>& groups = levels_[level];
        first = std::min(first / kGroup, groups.size());  // a new level has no group yet
        groups.resize((below.size() + kGroup - 1) / kGroup);
        for (size_t group = first; group < groups.size(); ++group) {
            Box all;
            const size_t start = group * kGroup;
            for (const Box& box : below.subspan(start, std::min(kGroup, below.size() - start))) all.add(box);
            groups[group] = all;
        }
        below = groups;
    }
    levels_.resize(level);
    valid_ = boxes.size();
}

size_t BoxIndex::outside(const Box& area, size_t first) const {
    size_t step = 0, width = 1;
    for (const std::vector<Box>& groups : levels_) {
        if (first % kGroup != 0) break;
        first /= kGroup;
        width *= kGroup;
        if (groups[first].meets(area)) break;
        step = width;
    }
    return step;
}
