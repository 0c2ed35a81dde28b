#include "engine/graphics/paths/polycurves.h"

#include <algorithm>

#include "engine/graphics/paths/curves.h"

namespace {

void widen(EDRECT& r, DPOINT p) {
    r = {std::min(r.left, p.x), std::max(r.top, p.y), std::max(r.right, p.x), std::min(r.bottom, p.y)};
}

EDRECT around(DPOINT p) { return {p.x, p.y, p.x, p.y}; }

bool is_straight(DPOINT from, DPOINT c1, DPOINT c2, DPOINT to) {
    return (c1 == from || c1 == to) && (c2 == from || c2 == to);
}

}  // namespace

// ---- POLYCURVE

void POLYCURVE::AddMoveTo(DPOINT to) {
    if (points_.size() <= 1) points_.assign(1, to);
}

void POLYCURVE::AddLineTo(DPOINT from, DPOINT to) {
    if (points_.empty()) points_.push_back(from);
    AddCurveTo(from, to, to);
}

void POLYCURVE::AddLineTo(DPOINT to) { AddLineTo(points_.empty() ? to : points_.back(), to); }

void POLYCURVE::AddCurveTo(DPOINT control1, DPOINT control2, DPOINT end) {
    if (!points_.empty()) points_.insert(points_.end(), {control1, control2, end});
}

void POLYCURVE::AddCurveTo(const FBezier& curve) {
    DPOINT p[4];
    curve.GetControlPoints(p);
    if (points_.empty()) AddMoveTo(p[0]);
    AddCurveTo(p[1], p[2], p[3]);
}

int32_t POLYCURVE::GetBoundingBox(EDRECT& r) const {
    if (points_.empty()) return 0;
    r = around(points_[0]);
    for (DPOINT p : points_) widen(r, p);
    return GetSize();
}

// ---- MULTIPOLYCURVE

MULTIPOLYCURVE::MULTIPOLYCURVE(const POLYCURVE& figure) {
    const std::vector<DPOINT>& p = figure.points();
    if (p.empty()) return;
    AddMoveTo(p[0]);
    for (size_t i = 1; i + 2 < p.size(); i += 3) {
        if (is_straight(p[i - 1], p[i], p[i + 1], p[i + 2])) {
            AddLineTo(p[i + 2]);
        } else {
            AddCurveTo(p[i], p[i + 1], p[i + 2]);
        }
    }
}

void MULTIPOLYCURVE::AddMoveTo(DPOINT to) { operations_.push_back({kMove, {to}}); }
void MULTIPOLYCURVE::AddLineTo(DPOINT to) { operations_.push_back({kLine, {to}}); }

void MULTIPOLYCURVE::AddLineTo(DPOINT from, DPOINT to) {
    if (operations_.empty() || operations_.back().end() != from) AddMoveTo(from);
    AddLineTo(to);
}

void MULTIPOLYCURVE::AddCurveTo(DPOINT control1, DPOINT control2, DPOINT end) {
    if (!operations_.empty()) operations_.push_back({kCurve, {control1, control2, end}});
}

void MULTIPOLYCURVE::AddCurveTo(const FBezier& curve) {
    DPOINT p[4];
    curve.GetControlPoints(p);
    if (operations_.empty()) AddMoveTo(p[0]);
    AddCurveTo(p[1], p[2], p[3]);
}

int32_t MULTIPOLYCURVE::GetBoundingBox(EDRECT& r) const {
    if (operations_.empty()) return 0;
    r = around(operations_[0].end());
    for (const DRAW_OP& op : operations_)
        for (int i = 0; i < (op.kind == kCurve ? 3 : 1); ++i) widen(r, op.points[i]);
    return GetSize();
}

EDRECT MULTIPOLYCURVE::GetCoveredBox() const {
    std::vector<DPOINT> covered;  // a move by itself shows nothing
    DPOINT at;
    for (const DRAW_OP& op : operations_) {
        if (op.kind == kCurve) {
            const DPOINT curve[] = {at, op.points[0], op.points[1], op.points[2]};
            FlattenCurve(curve, covered);
        } else if (op.kind == kLine) {
            covered.push_back(at);
            covered.push_back(op.end());
        }
        at = op.end();
    }
    if (covered.empty()) return around(at);
    EDRECT r = around(covered[0]);
    for (DPOINT p : covered) widen(r, p);
    return r;
}
