#include "engine/engraving/shapes/slur_shaping.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/engraving/shapes/anchors.h"
#include "engine/graphics/contexts/bounds.h"
#include "engine/records/entry_flags.h"
#include "engine/score/marks/articulations.h"
#include "engine/store/options/option_variables.h"

// All below takes a slur for one above the notes: those below are mirrored for the time.

namespace {

constexpr int kSteps = 16;                             // of the flattened curve
constexpr int kRounds = 10;                            // of stretching
constexpr double kSteepestTip = std::numbers::pi / 3;  // over the chord
constexpr double kShortSlur = 4 * kStaffSpace.value;
constexpr double kSteepestInShort = std::numbers::pi * 5 / 12;  // over the level; others may rise upright
constexpr double kMostStretch = 0.15;  // of its length; a short slur lifts its ends before it becomes a hook
constexpr double kNearEnough = 0.5;
constexpr double kRiseOfControls = 4.0 / 3;          // that raises the middle of the curve by 1
constexpr double kMostLift = 2 * kStaffSpace.value;  // of a slur that was stretched before
constexpr double kLeastLift = 3;
constexpr double kHundredths = 10000;  // of a percent, in the whole

double distance(DPOINT a, DPOINT b) { return std::hypot(a.x - b.x, a.y - b.y); }
double height_on_line(DPOINT a, DPOINT b, double x) { return a.y + (b.y - a.y) * (x - a.x) / (b.x - a.x); }

// The obstacles above the chord. With a symmetry each has a twin towards the other end, at that share of its
// height, so that the slur stays even.
std::vector<DPOINT> above_chord(const std::vector<DPOINT>& obstacles, DPOINT start, DPOINT end,
                                double symmetry) {
    std::vector<DPOINT> points;
    for (const DPOINT& p : obstacles) {
        // The stem that an end stands on isn't one, though turning the curve has moved that end by a hair.
        if (p.x < start.x + kNearEnough || p.x > end.x - kNearEnough) continue;
        const double height = p.y - height_on_line(start, end, p.x);
        if (height <= 0) continue;
        points.push_back(p);
        const double x = start.x + end.x - p.x;
        if (symmetry > 0) points.push_back({x, height_on_line(start, end, x) + height * symmetry});
    }
    return points;
}

// Those that a string from end to end, drawn tight over all, touches; from left to right.
std::vector<DPOINT> hull_of(std::vector<DPOINT> points, DPOINT start, DPOINT end) {
    std::ranges::sort(points, {}, [](DPOINT p) { return std::pair(p.x, p.y); });
    points.push_back(end);
    std::vector<DPOINT> hull{start};
    for (const DPOINT& p : points) {
        while (hull.size() > 1 && hull.back().y <= height_on_line(hull[hull.size() - 2], p, hull.back().x))
            hull.pop_back();
        hull.push_back(p);
    }
    return {hull.begin() + 1, hull.end() - 1};
}

class Shaper {
public:
    Shaper(const FBezier& curve, std::vector<DPOINT> obstacles, SlurEndSnapper snap)
        : obstacles_(std::move(obstacles)), snap_(std::move(snap)) {
        curve.GetControlPoints(p_);
    }

    // The ends rise until the curve can bend over all that lies between them. Where they
    // can't rise any more, it bends further than it should.
    FBezier shaped() && {
        AdjustSlurAngle();
        if (clears_evenly()) return FBezier(p_);
        const double most = SlurDoStretchFirst ? kMostLift : double(EFLOAT(MaxSlurLift));
        highest_ = {p_[0].y + most, p_[3].y + most};
        for (Excess left = bend(); left.height >= kNearEnough && rise(left); left = bend())
            find_hull(0);  // the twins of obstacles would push the other end away
        leave_staff_lines();
        for (int again = 0; again < 2 && !is_clear(); ++again) ApplyStretch();
        if (const double left = worst().height; left >= kNearEnough && width() < kShortSlur) lift(left, left);
        return FBezier(p_);
    }

private:
    // An end, and its control point.
    DPOINT& tip(ShapeSide side) { return p_[side == kShapeStart ? 0 : 3]; }
    DPOINT& control(ShapeSide side) { return p_[side == kShapeStart ? 1 : 2]; }
    static ShapeSide other(ShapeSide side) { return side == kShapeStart ? kShapeEnd : kShapeStart; }
    static int inwards(ShapeSide side) { return side == kShapeStart ? 1 : -1; }
    double width() const { return p_[3].x - p_[0].x; }
    ShapeSide lower_side() const { return p_[0].y < p_[3].y ? kShapeStart : kShapeEnd; }

    // Seen from an end: 0 is level and towards the other one.
    double angle_to(ShapeSide side, DPOINT p) {
        return std::atan2(p.y - tip(side).y, (p.x - tip(side).x) * inwards(side));
    }
    void set_tangent(ShapeSide side, double angle, double length) {
        control(side) = {tip(side).x + std::cos(angle) * length * inwards(side),
                         tip(side).y + std::sin(angle) * length};
    }
    double tangent_length(ShapeSide side) { return distance(tip(side), control(side)); }

    // The obstacle that stands out furthest: its x, and by how much.
    struct Excess {
        double x = 0, height = 0;
    };
    Excess worst() const {
        std::vector<DPOINT> line;
        FlattenCurve(p_, line, kSteps);
        Excess worst;
        size_t next = 0;
        for (const DPOINT& p : hull_) {
            while (next < line.size() && line[next].x <= p.x) ++next;
            if (next == 0 || next == line.size()) continue;
            const double height = p.y - height_on_line(line[next - 1], line[next], p.x);
            if (height > worst.height) worst = {p.x, height};
        }
        return worst;
    }
    bool is_clear() const { return worst().height < kNearEnough; }
    void find_hull(double symmetry) {
        hull_ = hull_of(above_chord(obstacles_, p_[0], p_[3], symmetry), p_[0], p_[3]);
    }
    // From now on the twins count, as they lie over the chord of this moment.
    bool clears_evenly() {
        find_hull(SlurSymmetry / kHundredths);
        return is_clear();
    }

    // The curve keeps its form.
    void lift(double start, double end) {
        FBezier curve(p_);
        const double both = std::min(start, end);
        curve.Offset(0, both);
        if (start > both) curve.ScaleLiftStart(start - both);
        if (end > both) curve.ScaleLiftEnd(end - both);
        curve.GetControlPoints(p_);
    }
    void lift(ShapeSide side, double by) { side == kShapeStart ? lift(by, 0) : lift(0, by); }
    double way_off_lines(ShapeSide side) { return snap_(side, tip(side).y) - tip(side).y; }
    void leave_staff_lines() { lift(way_off_lines(kShapeStart), way_off_lines(kShapeEnd)); }

    void AdjustSlurAngle() {
        const double steepest = MaxSlurAngle / 100.0 * std::numbers::pi / 180;
        if (steepest < 0 || steepest >= std::numbers::pi / 2) return;
        const double too_much = std::abs(p_[3].y - p_[0].y) - width() * std::tan(steepest);
        if (too_much <= 0) return;
        lift(lower_side(), too_much);
        leave_staff_lines();
    }

    // ---- stretching: the ends stay

    // Until it passes all obstacles, or is as steep as still looks like a slur. The tangent gets shorter
    // where its control point would rise beyond the limit.
    void steepen(ShapeSide side, double limit) {
        double angle = angle_to(side, control(side));
        for (const DPOINT& p : hull_) angle = std::max(angle, angle_to(side, p));
        const double steepest = std::min(angle_to(side, tip(other(side))) + kSteepestTip,
                                         width() < kShortSlur ? kSteepestInShort : std::numbers::pi / 2);
        angle = std::min(angle, steepest);
        double length = tangent_length(side);
        if (SlurDoStretchFirst && angle > 0 && limit > tip(side).y)
            length = std::min(length, (limit - tip(side).y) / std::sin(angle));
        set_tangent(side, angle, length);
    }

    // Where the two tangents meet, if they do.
    std::optional<DPOINT> apex() {
        const auto over_chord = [&](ShapeSide side) {
            return angle_to(side, control(side)) - angle_to(side, tip(other(side)));
        };
        const double at_apex = std::numbers::pi - over_chord(kShapeStart) - over_chord(kShapeEnd);
        if (at_apex <= 0 || std::abs(std::sin(at_apex)) < 1e-6) return {};
        const double length = distance(p_[0], p_[3]) * std::sin(over_chord(kShapeStart)) / std::sin(at_apex);
        const double angle = angle_to(kShapeEnd, p_[2]);
        return DPOINT{p_[3].x - std::cos(angle) * length, p_[3].y + std::sin(angle) * length};
    }

    // Each control point rises by its share of the way to the apex, and the apex with them.
    std::array<double, 2> rises_towards(DPOINT& apex, double most) {
        std::array<double, 2> shares{};
        for (const ShapeSide side : kShapeSides) {
            const double way = distance(tip(side), apex);
            if (tangent_length(side) > way) control(side) = apex;
            shares[side] = way > 0 ? tangent_length(side) / way : 1;
        }
        const double largest = std::max(shares[0], shares[1]);
        if (largest == 0) return {most, most};
        apex.y += most / largest;
        return {most * shares[0] / largest, most * shares[1] / largest};
    }

    bool ApplyStretch() {
        const double length = distance(p_[0], p_[3]);
        const double allowed = SlurStretchByPercent
                                   ? length * MaxSlurStretchPercent / kHundredths
                                   : std::min(double(EFLOAT(MaxSlurStretch)), length * kMostStretch);
        const double limits[] = {p_[1].y + allowed, p_[2].y + allowed};
        for (const ShapeSide side : kShapeSides) steepen(side, limits[side]);
        std::optional<DPOINT> top = apex();
        for (int round = 0; round < kRounds; ++round) {
            const double excess = worst().height;
            if (excess < kNearEnough) return true;
            const double most = excess * kRiseOfControls;
            const std::array<double, 2> rises = top ? rises_towards(*top, most) : std::array{most, most};
            bool moved = false;
            for (const ShapeSide side : kShapeSides) {
                double& y = control(side).y;
                const double rise =
                    SlurDoStretchFirst ? std::min(rises[side], limits[side] - y) : rises[side];
                if (rise > 0) y += rise, moved = true;
            }
            if (!moved) break;
        }
        return is_clear();
    }

    // ---- lifting

    // Answers what stands out nevertheless; the curve is then as it was.
    Excess bend() {
        if (!SlurDoStretchFirst) return worst();
        const FBezier before(p_);
        if (ApplyStretch()) return {};
        const Excess left = worst();
        before.GetControlPoints(p_);
        return left;
    }

    // By what is left, most at the end next to it. False when the ends are as high as they may be.
    bool rise(Excess left) {
        const double at = (left.x - p_[0].x) / width();
        const double rise = std::max(left.height, kLeastLift) / ((1 - at) * (1 - at) + at * at);
        const double start = std::min(rise * (1 - at), highest_[0] - p_[0].y);
        const double end = std::min(rise * at, highest_[1] - p_[3].y);
        if (std::max(start, end) < kNearEnough) return false;
        lift(std::max(start, 0.0), std::max(end, 0.0));
        return true;
    }

    DPOINT p_[4];
    std::array<double, 2> highest_;  // that the ends may lie
    const std::vector<DPOINT> obstacles_;
    std::vector<DPOINT> hull_;
    const SlurEndSnapper snap_;
};

FBezier mirrored(FBezier curve, int up) {
    curve.Scale(1000, 1000 * up);
    return curve;
}

}  // namespace

bool LeavesRoomForSlur(const Articulation_Object& mark) {
    return ARTICULATION(mark.articulation).place() == kArticulationBelow;
}

void SlurObstacles::add(const ERECT& r, OVPU padding) {
    for (const auto& [x, beside] : {std::pair(r.left, -padding), std::pair(r.right, padding)})
        points.insert(
            points.end(),
            {{x + beside, r.top}, {x, r.top + padding}, {x + beside, r.bottom}, {x, r.bottom - padding}});
}

void SlurObstacles::add(const ENTREPORT& entry, STAFF_ASPECT aspect, bool own) {
    // An end lies nearer to its head than the padding reaches; going around that would bend it into a hook.
    const bool grace = entry.entryFlags & kGraceNote;
    const OVPU near = own || grace ? SlurAcciPadding : SlurPadding;
    const auto add_box = [&](const EBOUNDRECT& drawn, OVPU padding) {
        if (!IsEmpty(drawn)) add(UnscaledRect(drawn, aspect), padding);
    };
    add_box(entry.bounds, near);
    for (const Articulation_Object& mark : entry.attached.list<Articulation_Object>())
        if (!own || !LeavesRoomForSlur(mark)) add_box(mark.bounds, near);
    // The slur's body hangs down from the line that is shaped.
    const OVPU off_signs = SlurAcciPadding + OVPU(std::max(SlurThicknessCP1.y, SlurThicknessCP2.y));
    for (const NOTEREPORT& note : entry.notes) {
        if (withAccidentals && !IsEmpty(note.accidental)) {
            const ERECT sign = UnscaledRect(note.accidental, aspect);
            add(sign, off_signs);
            accidentals.push_back({sign.left, sign.top + off_signs, sign.right, sign.bottom - off_signs});
        }
        add_box(note.dots, SlurPadding);
    }
    if (IsEmpty(entry.stem)) return;
    const ERECT stem = UnscaledRect(entry.stem, aspect);
    points.insert(points.end(),
                  {{stem.left, stem.top + SlurPadding}, {stem.left, stem.bottom - SlurPadding}});
}

bool GenerateCtrlPoints(FBezier& slur, SMARTDIR direction, const SlurObstacles& obstacles,
                        const SlurEndSnapper& snap) {
    const int up = direction == kShapeBelow ? -1 : 1;
    const FBezier curve = mirrored(slur, up);
    std::vector<DPOINT> points;
    for (const EPOINT& p : obstacles.points) points.push_back({double(p.x), double(p.y * up)});
    points = above_chord(points, curve.start(), curve.end(), 0);
    if (points.empty()) return false;
    Shaper shaper(curve, std::move(points),
                  [&](ShapeSide side, double y) { return snap(side, y * up) * up; });
    slur = mirrored(std::move(shaper).shaped(), up);
    return true;
}
