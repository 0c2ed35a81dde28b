#include "engine/graphics/paths/curves.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "engine/graphics/contexts/bounds.h"
#include "engine/graphics/contexts/context.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/paths/polycurves.h"
#include "engine/store/options/option_variables.h"

namespace {

constexpr int kRows = 128;  // parameters whose weights are kept

double length(DPOINT v) { return std::hypot(v.x, v.y); }
DPOINT operator+(DPOINT a, DPOINT b) { return {a.x + b.x, a.y + b.y}; }
DPOINT operator-(DPOINT a, DPOINT b) { return {a.x - b.x, a.y - b.y}; }
DPOINT between(DPOINT a, DPOINT b, double t) { return {a.x + (b.x - a.x) * t, a.y + (b.y - a.y) * t}; }
EROTATION direction_of(DPOINT v) { return EROTATION(v.y, v.x); }

using Weights = std::array<std::array<double, 4>, kRows + 1>;

const Weights& weights() {
    static const Weights table = [] {
        Weights w;
        for (int i = 0; i <= kRows; ++i) {
            const double t = double(i) / kRows, u = 1 - t;
            w[i] = {u * u * u, 3 * u * u * t, 3 * u * t * t, t * t * t};
        }
        return w;
    }();
    return table;
}

}  // namespace

int32_t FlattenCurve(const DPOINT* p, std::vector<DPOINT>& points, int steps) {
    const size_t before = points.size();
    points.push_back(p[0]);
    const auto add = [&points](DPOINT next) {
        if (next != points.back()) points.push_back(next);
    };
    const int row_step = std::max(kRows / (steps > 0 ? steps : BEZIERSTEP > 0 ? BEZIERSTEP : 16), 1);
    for (int row = row_step; row < kRows; row += row_step) {
        const auto& w = weights()[row];
        add({w[0] * p[0].x + w[1] * p[1].x + w[2] * p[2].x + w[3] * p[3].x,
             w[0] * p[0].y + w[1] * p[1].y + w[2] * p[2].y + w[3] * p[3].y});
    }
    add(p[3]);
    return int32_t(points.size() - before);
}

// ---- FBezier

FBezier::FBezier(const EPOINT* p, CP_TYPE type) : type_(type) {
    for (int i = 0; i < 4; ++i) points_[i] = {double(p[i].x), double(p[i].y)};
}

FBezier::FBezier(const LBezier& curve) : FBezier(curve.points) {}

void FBezier::SetControlPointsAndCPType(const DPOINT* p, CP_TYPE type) {
    std::copy(p, p + 4, points_);
    type_ = type;
    Recalc();
}

void FBezier::GetControlPoints(DPOINT* p) const { std::copy(points_, points_ + 4, p); }

void FBezier::ChangeCPType(CP_TYPE type) {
    if (type_ == kRelative && type == kAbsolute) {
        for (int i = 1; i < 4; ++i) points_[i] = points_[i] + points_[i - 1];
        type_ = kAbsolute;
    }
    Recalc();
}

void FBezier::Offset(double dx, double dy) {
    for (DPOINT& p : points_) p = p + DPOINT{dx, dy};
    Recalc();
}

void FBezier::Scale(double x, double y) {
    for (DPOINT& p : points_) p = {p.x * x / 1000, p.y * y / 1000};
    Recalc();
}

void FBezier::Reverse() { std::reverse(points_, points_ + 4); }

bool FBezier::Rotate(const DPOINT& centre, const EROTATION& rotation, EROT_DIRECTION direction) {
    if (rotation.IsNullRotation()) return false;
    const DPOINT fixed = centre;  // may be one of the points
    for (DPOINT& p : points_) rotation.RotateShapePoint(p, fixed, direction);
    Recalc();
    return true;
}

bool FBezier::RotateAroundStart(const EROTATION& rotation, EROT_DIRECTION direction) {
    return Rotate(points_[0], rotation, direction);
}

bool FBezier::RotateAroundEnd(const EROTATION& rotation, EROT_DIRECTION direction) {
    return Rotate(points_[3], rotation, direction);
}

bool FBezier::scale_rotate(int about, const EROTATION& rotation, EROT_DIRECTION direction) {
    if (rotation.IsNullRotation()) return false;
    const DPOINT fixed = points_[about];
    const EROTATION before = direction_of(points_[3] - points_[0]);
    const EROTATION after = direction == kRotateBack ? before - rotation : before + rotation;
    const double cosine = after.GetCosTheta(kRotate);
    if (cosine != 0) {
        const double factor = before.GetCosTheta(kRotate) / cosine;
        for (DPOINT& p : points_) {
            before.RotateShapePoint(p, fixed, kRotateBack);
            p = fixed + DPOINT{(p.x - fixed.x) * factor, (p.y - fixed.y) * factor};
            after.RotateShapePoint(p, fixed, kRotate);
        }
    }
    Recalc();
    return true;
}

bool FBezier::ScaleRotateAroundStart(const EROTATION& rotation, EROT_DIRECTION direction) {
    return scale_rotate(0, rotation, direction);
}

bool FBezier::ScaleRotateAroundEnd(const EROTATION& rotation, EROT_DIRECTION direction) {
    return scale_rotate(3, rotation, direction);
}

// The angle between the chord as it is and as it becomes, by its three sides.
void FBezier::lift(int about, double dy, EROT_DIRECTION upwards) {
    const DPOINT chord = points_[3] - points_[0];
    const double before = length(chord);
    const double after = length({chord.x, chord.y + (about == 0 ? dy : -dy)});
    if (before == 0 || after == 0) return;
    const double cosine = (before * before + after * after - dy * dy) / (2 * before * after);
    const EROT_DIRECTION downwards = upwards == kRotate ? kRotateBack : kRotate;
    scale_rotate(about, EROTATION(std::acos(std::clamp(cosine, -1.0, 1.0))), dy > 0 ? upwards : downwards);
}

void FBezier::ScaleLiftEnd(double dy) { lift(0, dy, kRotate); }
void FBezier::ScaleLiftStart(double dy) { lift(3, dy, kRotateBack); }

void FBezier::DrawBezier() const { GetGraphicsContext().EGC_Curve(points_); }

// ---- FSlur

FSlur::FSlur(const FBezier& outer, ETOFFSET start_thickness, ETOFFSET end_thickness, double tip_width)
    : FBezier(outer),
      start_thickness_(start_thickness),
      end_thickness_(end_thickness),
      tip_width_(tip_width) {
    Recalc();
}

void FSlur::Recalc() {
    std::reverse_copy(points_, points_ + 4, inner_);
    const EROTATION chord = direction_of(points_[3] - points_[0]);
    const EROTATION at_start = direction_of(points_[1] - points_[0]);
    const EROTATION at_end = direction_of(points_[2] - points_[3]);
    const bool bows_up = (at_start - chord).GetRadians() < 3.14159265358979;

    const auto thicken = [&](DPOINT& p, ETOFFSET by) {
        DPOINT offset{double(by.x), double(bows_up ? -by.y : by.y)};
        chord.RotateShapePoint(offset, kRotate);
        p = p + offset;
    };
    thicken(inner_[2], start_thickness_);
    thicken(inner_[1], end_thickness_);

    // The tips stand square on the ends, towards the inner curve.
    double quarter = 3.14159265358979 / 2;
    if (bows_up != (start_thickness_.y >= 0)) quarter = -quarter;
    const auto widen_tip = [&](DPOINT& p, const EROTATION& direction) {
        DPOINT offset{tip_width_, 0};
        direction.RotateShapePoint(offset, kRotate);
        p = p + offset;
    };
    widen_tip(inner_[3], at_start - quarter);
    widen_tip(inner_[0], at_end + quarter);
}

void FSlur::GetInnerPoints(DPOINT* p) const { std::copy(inner_, inner_ + 4, p); }

void FSlur::CreatePointList(std::vector<DPOINT>& points) const {
    FlattenCurve(points_, points);
    FlattenCurve(inner_, points);
}

void FSlur::CreatePointList(POLYCURVEBASE& outline) const {
    if (outline.GetSize() == 0) outline.AddMoveTo(points_[0]);
    outline.AddCurveTo(points_[1], points_[2], points_[3]);
    outline.AddLineTo(inner_[0]);
    outline.AddCurveTo(inner_[1], inner_[2], inner_[3]);
    outline.AddLineTo(points_[0]);
}

void FSlur::DrawSlur() const {
    GetGraphicsContext().EGC_Slur(*this);
    UpdateOrvenaObjectBezier(points_);
}

// ---- LBezier

void LBezier::Split(LBezier& left, LBezier& right) const {
    right = *this;
    right.TSplit(left, 0.5);
}

void LBezier::TSplit(LBezier& first, double t) {
    const DPOINT* p = points;
    const DPOINT a = between(p[0], p[1], t), b = between(p[1], p[2], t), c = between(p[2], p[3], t);
    const DPOINT ab = between(a, b, t), bc = between(b, c, t), at = between(ab, bc, t);
    first.points[0] = p[0], first.points[1] = a, first.points[2] = ab, first.points[3] = at;
    points[0] = at, points[1] = bc, points[2] = c;
}

namespace {

// Walks along the curve in pieces that are flat enough, until `target` is reached.
struct LengthSearch {
    double target, tolerance;
    double t = 0, walked = 0;
    bool found = false;

    void walk(const LBezier& piece, double share) {
        if (found) return;
        const DPOINT* p = piece.points;
        const double around = length(p[1] - p[0]) + length(p[2] - p[1]) + length(p[3] - p[2]);
        const bool flat = around - length(p[3] - p[0]) <= tolerance;
        constexpr double kSmallest = 1.0 / (1 << 24);  // a bound for tolerances that can't be met
        if ((flat && walked + around <= target + tolerance) || share < kSmallest) {
            walked += around;
            t += share;
            found = walked >= target - tolerance;
            return;
        }
        LBezier left, right;
        piece.Split(left, right);
        walk(left, share / 2);
        walk(right, share / 2);
    }
};

}  // namespace

double LBezier::TAtLength(double& wanted, double tolerance) const {
    LengthSearch search{wanted, tolerance};
    search.found = wanted <= 0;
    search.walk(*this, 1);
    wanted -= std::min(search.walked, wanted);
    return search.t;
}
