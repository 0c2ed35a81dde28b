#include "engine/graphics/rectangles.h"

#include <algorithm>
#include <cmath>

#include "engine/graphics/display/overlay.h"
#include "engine/graphics/display/rect_list.h"

void OffsetEHRECT(EHRECT& r, EHPOINT by) {
    r = {r.top + by.v, r.left + by.h, r.bottom + by.v, r.right + by.h};
}

bool PtInEHRECT(const EHRECT& r, EHPOINT p) {
    return r.top <= p.v && p.v < r.bottom && r.left <= p.h && p.h < r.right;
}

void InsetEHRECT(EHRECT& r, DUNIT dx, DUNIT dy) {
    r = {r.top + dy, r.left + dx, r.bottom - dy, r.right - dx};
}

void InflateEHRECT(EHRECT& r, DUNIT dx, DUNIT dy) { InsetEHRECT(r, -dx, -dy); }

bool IntersectEHRECT(EHRECT& r, const EHRECT& a, const EHRECT& b) {
    r = {std::max(a.top, b.top), std::max(a.left, b.left), std::min(a.bottom, b.bottom),
         std::min(a.right, b.right)};
    if (r.top < r.bottom && r.left < r.right) return true;
    r = {};
    return false;
}

void UnionEHRECT(EHRECT& r, const EHRECT& a, const EHRECT& b) {
    r = {std::min(a.top, b.top), std::min(a.left, b.left), std::max(a.bottom, b.bottom),
         std::max(a.right, b.right)};
}

bool IntersectOrvenaRect(ERECT& r, const ERECT& a, const ERECT& b) {
    const ERECT common{std::max(a.left, b.left), std::min(a.top, b.top), std::min(a.right, b.right),
                       std::max(a.bottom, b.bottom)};
    if (common.left >= common.right || common.bottom >= common.top) return false;
    r = common;
    return true;
}

bool IntersectOrvenaRect(const ERECT& a, const ERECT& b) {
    ERECT common;
    return IntersectOrvenaRect(common, a, b);
}

OVPU PtToRectDist(const ERECT& r, EPOINT p) {
    const auto beyond = [](OVPU v, OVPU a, OVPU b) {
        return double(std::max({std::min(a, b) - v, v - std::max(a, b), OVPU(0)}));
    };
    return OVPU(std::hypot(beyond(p.x, r.left, r.right), beyond(p.y, r.top, r.bottom)));
}

bool RECTLIST::SectRect(const ERECT& area, ERECT* intersection, int32_t* index) const {
    ERECT common;
    const ERECT* found =
        std::ranges::find_if(*this, [&](const ERECT& r) { return IntersectOrvenaRect(common, r, area); });
    if (intersection) *intersection = common;
    if (index) *index = found == end() ? -1 : int32_t(found - begin());
    return found != end();
}

void RECTLIST::Draw(OverlayItems& selection) const {
    std::vector<OverlayItem> items;
    for (const ERECT& r : *this) items.push_back(OverlayItem::fill(r, HighlightColor(), true));
    selection.set(std::move(items));
}
