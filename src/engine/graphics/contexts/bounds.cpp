#include "engine/graphics/contexts/bounds.h"

#include <algorithm>
#include <limits>
#include <vector>

#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/rectangles.h"
#include "engine/utility/rotation.h"

namespace {

constexpr int32_t kWhole = 10000;  // 100 %, in hundredths of a percent

EOBJDATA* innermost = nullptr;
std::vector<const EOBJDATA*> suspended;  // for each SuspendObjects, what was innermost when it began

// A shape that begins meanwhile has no other way to learn its size.
bool grows(const EOBJDATA* object) {
    return object && (suspended.empty() || (object->type() == kObjectShape && object != suspended.back()));
}

template <class Rect>
void unite(Rect& r, const Rect& other) {
    r.left = std::min(r.left, other.left);
    r.top = std::max(r.top, other.top);
    r.right = std::max(r.right, other.right);
    r.bottom = std::min(r.bottom, other.bottom);
}

// Empty edges stay empty.
template <class Rect, class Edge>
Rect map_edges(const Rect& r, Edge x, Edge y) {
    const Rect none;
    return {r.left == none.left ? r.left : x(r.left), r.top == none.top ? r.top : y(r.top),
            r.right == none.right ? r.right : x(r.right), r.bottom == none.bottom ? r.bottom : y(r.bottom)};
}

eFloatBoundRect scaled(const eFloatBoundRect& r, double x, double y) {
    const auto by = [](double factor) { return [factor](float v) { return float(v * factor); }; };
    return map_edges(r, by(x), by(y));
}

int32_t hundredths(float percent) { return rounded(percent * 100); }

}  // namespace

bool IsEmpty(const EBOUNDRECT& r) { return r == EBOUNDRECT(); }
bool IsEmpty(const eFloatBoundRect& r) { return r == eFloatBoundRect(); }

void Union(EBOUNDRECT& r, const EBOUNDRECT& other) { unite(r, other); }

bool NormalizeBoundRect(EBOUNDRECT& r) {
    if (IsEmpty(r)) return false;
    if (r.top < r.bottom) std::swap(r.top, r.bottom);
    if (r.right < r.left) std::swap(r.left, r.right);
    return true;
}

void ScaleRect(EBOUNDRECT& r, int32_t numerator, int32_t denominator) {
    ScaleRect(r, numerator, denominator, numerator, denominator);
}

void ScaleRect(EBOUNDRECT& r, int32_t x_num, int32_t x_den, int32_t y_num, int32_t y_den) {
    if (IsEmpty(r)) return;
    const auto by = [](int32_t num, int32_t den) {
        return [num, den](OFIX v) { return den == 0 ? v : OFIX(double(v) * num / den); };
    };
    r = map_edges(r, by(x_num, x_den), by(y_num, y_den));
}

void ScaleRect(eFloatBoundRect& r, int32_t numerator, int32_t denominator) {
    if (denominator == 0) return;
    const double factor = double(numerator) / denominator;
    r = scaled(r, factor, factor);
}

ERECT GetRectOVPU(const EBOUNDRECT& r) {
    const EBOUNDRECT none;
    const auto edge = [](OFIX v, OFIX empty) { return v == empty ? OVPU(v.value) : to_ovpu(v); };
    return {edge(r.left, none.left), edge(r.top, none.top), edge(r.right, none.right),
            edge(r.bottom, none.bottom)};
}

ERECT GetRectOVPU(const eFloatBoundRect& r) { return GetRectOVPU(GetRectOFIX(r)); }

EBOUNDRECT GetRectOFIX(const eFloatBoundRect& r) {
    const eFloatBoundRect none;
    const EBOUNDRECT empty;
    const auto edge = [](float v, float most, OFIX kept) { return v == most ? kept : to_ofix(v); };
    return {edge(r.left, none.left, empty.left), edge(r.top, none.top, empty.top),
            edge(r.right, none.right, empty.right), edge(r.bottom, none.bottom, empty.bottom)};
}

EBOUNDRECT HardToOFIXRect(const EHRECT& r) {
    const GState& s = GState::CurGState;
    return {s.HUNITtoOFIX_X(r.left), s.HUNITtoOFIX_Y(r.top), s.HUNITtoOFIX_X(r.right),
            s.HUNITtoOFIX_Y(r.bottom)};
}

EHRECT OFIXToHardRect(const EBOUNDRECT& r) {
    const GState& s = GState::CurGState;
    return {s.OFIXtoHUNIT_Y(r.top), s.OFIXtoHUNIT_X(r.left), s.OFIXtoHUNIT_Y(r.bottom),
            s.OFIXtoHUNIT_X(r.right)};
}

EBOUNDRECT DeviceToOFIXRect(const EHRECT& r) {
    const GState& s = GState::CurGState;
    return {s.DUNITtoOFIX_X(r.left), s.DUNITtoOFIX_Y(r.top), s.DUNITtoOFIX_X(r.right),
            s.DUNITtoOFIX_Y(r.bottom)};
}

EHRECT OFIXToDeviceRect(const EBOUNDRECT& r) {
    const GState& s = GState::CurGState;
    return {s.OFIXtoDUNIT_Y(r.top), s.OFIXtoDUNIT_X(r.left), s.OFIXtoDUNIT_Y(r.bottom),
            s.OFIXtoDUNIT_X(r.right)};
}

// ---- drawn objects

EOBJDATA::EOBJDATA(const EOBJDATA& other) noexcept
    : type_(other.type_),
      bounds_(other.bounds_),
      horizontal_(other.horizontal_),
      vertical_(other.vertical_) {}

EOBJDATA& EOBJDATA::operator=(const EOBJDATA& other) noexcept {
    if (this == &other) return *this;
    unhook();
    type_ = other.type_;
    bounds_ = other.bounds_;
    horizontal_ = other.horizontal_;
    vertical_ = other.vertical_;
    return *this;
}

EOBJDATA::~EOBJDATA() { unhook(); }

// Drawing that was left early must not go on into an object that is gone.
void EOBJDATA::unhook() {
    if (!open_) return;
    for (EOBJDATA** link = &innermost; *link; link = &(*link)->parent_) {
        if (*link != this) continue;
        *link = parent_;
        break;
    }
    open_ = false;
    parent_ = nullptr;
}

void EOBJDATA::StartOrvenaObject(EOBJTYPE type) {
    unhook();
    type_ = type;
    bounds_ = {};
    horizontal_ = vertical_ = 0;
    parent_ = innermost;
    open_ = true;
    innermost = this;
}

void EOBJDATA::EndOrvenaObject(bool merge_into_parent) {
    if (!open_) return;
    EOBJDATA* const parent = parent_;
    unhook();
    bounds_ = scaled(bounds_, double(horizontal_) / kWhole, double(vertical_) / kWhole);
    horizontal_ = vertical_ = kWhole;
    if (merge_into_parent && grows(parent)) parent->merge(bounds_, kWhole, kWhole);
}

eFloatBoundRect EOBJDATA::GetFloatBoundRect() const {
    return open_ && innermost && !IsEmpty(innermost->bounds_) ? innermost->bounds_ : bounds_;
}

// The bounds are kept in the scaling of the latest drawing, so that each primitive costs four comparisons.
void EOBJDATA::merge(const eFloatBoundRect& r, int32_t horizontal, int32_t vertical) {
    if (IsEmpty(r)) return;
    if (horizontal != horizontal_ || vertical != vertical_) {
        const auto ratio = [](int32_t from, int32_t to) {
            return from == 0 || to == 0 ? 1 : double(from) / to;
        };
        bounds_ = scaled(bounds_, ratio(horizontal_, horizontal), ratio(vertical_, vertical));
        horizontal_ = horizontal;
        vertical_ = vertical;
    }
    unite(bounds_, r);
}

bool IsOrvenaObjectUpdateable() { return grows(innermost); }

void UpdateOrvenaObject(EFLOAT top, EFLOAT left, EFLOAT bottom, EFLOAT right) {
    if (!IsOrvenaObjectUpdateable()) return;
    eFloatBoundRect r{left, top, right, bottom};
    if (r.top < r.bottom) std::swap(r.top, r.bottom);
    if (r.right < r.left) std::swap(r.left, r.right);
    const GState& s = GState::CurGState;
    innermost->merge(r, hundredths(s.horizontal_scaling), hundredths(s.vertical_scaling));
}

void UpdateOrvenaObjectBoundRect(const EBOUNDRECT& r) {
    if (!IsEmpty(r)) UpdateOrvenaObject(r.top, r.left, r.bottom, r.right);
}

void UpdateOrvenaObjectBezier(const DPOINT* p) {
    const auto [left, right] = std::minmax({p[0].x, p[1].x, p[2].x, p[3].x});
    const auto [bottom, top] = std::minmax({p[0].y, p[1].y, p[2].y, p[3].y});
    UpdateOrvenaObject(top, left, bottom, right);
}

void UpdateOrvenaObjectTurned(const EFRECT& r, FPOINT about, const EROTATION& rotation) {
    std::array<DPOINT, 4> corners;
    if (!rotation.RotateShapeRect({r.left, r.top, r.right, r.bottom}, corners, {about.x, about.y}, kRotate))
        return UpdateOrvenaObject(r.top, r.left, r.bottom, r.right);
    const auto [left, right] = std::ranges::minmax(corners, {}, &DPOINT::x);
    const auto [bottom, top] = std::ranges::minmax(corners, {}, &DPOINT::y);
    UpdateOrvenaObject(top.y, left.x, bottom.y, right.x);
}

SuspendObjects::SuspendObjects() { suspended.push_back(innermost); }
SuspendObjects::~SuspendObjects() { suspended.pop_back(); }

void ENTRYBOUNDRECTS::ScaleRects(int32_t numerator, int32_t denominator) {
    for (EBOUNDRECT(*notes_of)[kNotes] : {&noteheads, &accidental, &dot})
        for (EBOUNDRECT& r : *notes_of) ::ScaleRect(r, numerator, denominator);
    for (EBOUNDRECT* r : {&notes, &entry, &accidentals, &dots, &notes_and_all, &whole})
        ::ScaleRect(*r, numerator, denominator);
    for (EOBJDATA& object : attached) object.ScaleRect(numerator, denominator);
}

// ---- update rectangles

// The document's scaling is in the bounds, and the way to the device applies it again.
static bool on_device(EBOUNDRECT bounds, EHRECT& r) {
    if (IsEmpty(bounds)) return false;
    const GState& s = GState::CurGState;
    ScaleRect(bounds, kWhole, hundredths(s.document_scaling));
    r = s.ERECTtoEHRECT(GetRectOVPU(bounds));
    InflateEHRECT(r, 2, 2);
    return true;
}

void UpdateRectList::AddRect(const EBOUNDRECT& bounds) {
    EHRECT r;
    if (on_device(bounds, r)) AddRect(r);
}

void UpdateRectList::MergeRect(const EBOUNDRECT& bounds) {
    EHRECT r;
    if (on_device(bounds, r)) MergeRect(r);
}

static int64_t area(const EHRECT& r) {
    return (int64_t(r.right) - int64_t(r.left)) * (int64_t(r.bottom) - int64_t(r.top));
}

void UpdateRectList::MergeRect(const EHRECT& r) {
    for (EHRECT& e : *this) {
        EHRECT both;
        if (!IntersectEHRECT(both, e, r)) continue;
        UnionEHRECT(both, e, r);
        if (area(both) > area(e) + area(r)) continue;
        e = both;
        return;
    }
    AddItem(r);
}
