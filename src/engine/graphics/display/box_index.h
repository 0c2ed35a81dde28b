#pragma once

#include <span>
#include <vector>

#include "engine/graphics/display/display_records.h"

// Finds boxes by place and names them in their order. What is drawn one after the other lies close together
// on a page, so unions of neighbours, unions of these and so on pass over all that lies elsewhere.
class BoxIndex {
public:
    using Box = display_list::Box;

    // The boxes from this one on are other ones now.
    void changed_from(size_t first) { valid_ = std::min(valid_, first); }

    // Calls visit(i) for each box in [first, last) that meets the area.
    template <class Visit>
    void find(std::span<const Box> boxes, const Box& area, size_t first, size_t last, Visit visit) {
        update(boxes);
        while (first < last) {
            if (const size_t step = outside(area, first)) {
                first += step;
                continue;
            }
            if (boxes[first].meets(area)) visit(first);
            ++first;
        }
    }

private:
    static constexpr size_t kGroup = 16;
    void update(std::span<const Box> boxes);
    // How many boxes from this one on surely lie outside; only groups that begin here are asked.
    size_t outside(const Box& area, size_t first) const;

    std::vector<std::vector<Box>> levels_;  // unions of 16 boxes, of 256, ...
    size_t valid_ = 0;                      // boxes that the levels know
};
