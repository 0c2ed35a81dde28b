#include "engine/graphics/contexts/offscreen.h"

#include "engine/graphics/rectangles.h"

EOFFSCREEN::EOFFSCREEN(const EHRECT& bounds)
    : bounds_(bounds), image_((bounds.right - bounds.left).value, (bounds.bottom - bounds.top).value) {}

EOFFSCREEN::Drawing::Moved::Moved(EOFFSCREEN& target) : platform::Canvas(target.image_) {
    translate(-target.bounds_.left.value, -target.bounds_.top.value);
}

EOFFSCREEN::Drawing::Drawing(EOFFSCREEN& target, float percent) : canvas_(target), paint_(canvas_, percent) {}

void EOFFSCREEN::CopyImage(platform::Canvas& to, const EHRECT& part) const {
    CopyImage(to, part, {part.top, part.left});
}

void EOFFSCREEN::CopyImage(platform::Canvas& to, const EHRECT& place, EHPOINT from) const {
    const DUNIT down = place.top - from.v, right = place.left - from.h;
    const EHRECT shown{bounds_.top + down, bounds_.left + right, bounds_.bottom + down,
                       bounds_.right + right};
    EHRECT r;
    if (!IntersectEHRECT(r, place, shown)) return;
    const auto rect = [&r](DUNIT x, DUNIT y) {
        return platform::Rect{double(r.left - x), double(r.top - y), double(r.right - x),
                              double(r.bottom - y)};
    };
    to.image(image_, rect(0, 0), rect(shown.left, shown.top));
}
