#pragma once

#include <vector>

#include "engine/graphics/display/overlay.h"

namespace shell {

// The drawn things of a view that tools have marked. The marks go when the page is drawn anew or left.
class Highlights {
public:
    explicit Highlights(Overlay& overlay) : items_(overlay) {}

    // In the place of the mark that these bounds had. Inverting twice leaves none.
    void show(const EBOUNDRECT& bounds, HILITE_TYPE type);
    void clear();

private:
    struct Mark {
        EBOUNDRECT bounds;
        HILITE_TYPE type;
    };
    void add(const Mark& mark);

    std::vector<Mark> marks_;
    OverlayItems items_;
};

}  // namespace shell
