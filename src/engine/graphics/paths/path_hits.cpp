#include <algorithm>
#include <cmath>

#include "engine/graphics/contexts/bounds.h"
#include "engine/graphics/contexts/context.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/paths/curves.h"
#include "engine/graphics/paths/path_walk.h"

namespace {

// Gets what a path consists of as straight lines. Filled figures are closed.
class Tester : public PathReceiver {
protected:
    virtual void line(int32_t instruction, DPOINT from, DPOINT to, bool filled) = 0;
    virtual void end_figure(int32_t, bool) {}

    void stroke(const PathFigure& figure) override {
        const auto instruction_of = [&](size_t step) { return figure.instructions[step]; };
        tell(figure.curve, instruction_of, false);
    }
    void fill(int32_t instruction, const MULTIPOLYCURVE& figure, int16_t) override {
        tell(
            figure, [&](size_t) { return instruction; }, true);
    }
    void graphic(int32_t instruction, int32_t, const EFRECT& r) override {
        MULTIPOLYCURVE frame;
        frame.AddMoveTo({r.left, r.top});
        for (const DPOINT corner : {DPOINT{r.right, r.top}, {r.right, r.bottom}, {r.left, r.bottom}})
            frame.AddLineTo(corner);
        fill(instruction, frame, 0);
    }
    void repeat(int32_t, uint8_t, DPOINT, DPOINT, float) override {}
    void character(const PathCharacter&) override {}

private:
    template <class InstructionOf>
    void tell(const MULTIPOLYCURVE& figure, InstructionOf instruction_of, bool filled) {
        DPOINT start, at;
        std::vector<DPOINT> points;
        int32_t instruction = 0;
        const auto go = [&](DPOINT to) {
            if (to != at) line(instruction, at, to, filled);
            at = to;
        };
        for (size_t i = 0; i < figure.operations().size(); ++i) {
            const MULTIPOLYCURVE::DRAW_OP& op = figure.operations()[i];
            instruction = instruction_of(i);
            if (op.kind == MULTIPOLYCURVE::kMove) {
                if (filled) go(start);
                start = at = op.end();
            } else if (op.kind == MULTIPOLYCURVE::kLine) {
                go(op.end());
            } else {
                const DPOINT curve[] = {at, op.points[0], op.points[1], op.points[2]};
                points.clear();
                FlattenCurve(curve, points);
                for (const DPOINT& p : points) go(p);
            }
        }
        if (filled) go(start);
        end_figure(instruction, filled);
    }
};

double distance(DPOINT p, DPOINT a, DPOINT b) {
    const double dx = b.x - a.x, dy = b.y - a.y, length2 = dx * dx + dy * dy;
    const double t = length2 == 0 ? 0 : std::clamp(((p.x - a.x) * dx + (p.y - a.y) * dy) / length2, 0.0, 1.0);
    return std::hypot(p.x - a.x - t * dx, p.y - a.y - t * dy);
}

class PointTester : public Tester {
public:
    PointTester(EPOINT point, OVPU tolerance)
        : point_{double(point.x), double(point.y)}, tolerance_(double(tolerance)) {}

    int32_t hit = -1;

private:
    static constexpr double kLineOfCharacters = 12;  // OVPU, how far above and below they are hit

    void line(int32_t instruction, DPOINT a, DPOINT b, bool filled) override {
        if (!filled) {
            const double pen = GetGraphicsContext().pen.width / 2;
            if (distance(point_, a, b) <= std::max(pen, tolerance_)) hit = instruction;
            return;
        }
        // How often the figure runs around the point, by its sides to the left.
        const bool up = a.y <= point_.y && b.y > point_.y, down = b.y <= point_.y && a.y > point_.y;
        if ((up || down) && a.x + (point_.y - a.y) * (b.x - a.x) / (b.y - a.y) < point_.x)
            turns_ += up ? 1 : -1;
    }

    void end_figure(int32_t instruction, bool) override {
        if (turns_ != 0) hit = instruction;
        turns_ = 0;
    }

    void repeat(int32_t instruction, uint8_t, DPOINT from, DPOINT to, float) override {
        if (distance(point_, from, to) <= std::max(kLineOfCharacters, tolerance_)) hit = instruction;
    }

    void character(const PathCharacter& c) override {
        if (c.width == 0) return;
        DPOINT p = point_;
        c.rotation.RotateShapePoint(p, c.at, kRotateBack);
        if (p.x >= c.at.x && p.x <= c.at.x + c.width && p.y <= c.at.y + c.ascent && p.y >= c.at.y - c.descent)
            hit = c.instruction;
    }

    DPOINT point_;
    double tolerance_;
    int turns_ = 0;
};

class RectTester : public Tester {
public:
    explicit RectTester(const ERECT& r) : rect_(r), inside_({r.left, r.top}, 0) {}

    bool hit() const { return hit_ || inside_.hit >= 0; }

private:
    // Cuts the line at each side of the rectangle; something is left of it when they meet.
    void line(int32_t, DPOINT a, DPOINT b, bool) override {
        double first = 0, last = 1;
        const auto cut = [&](double from, double to, double least, double most) {
            const double step = to - from;
            if (step == 0) {
                if (from < least || from > most) last = -1;
                return;
            }
            const double at_least = (least - from) / step, at_most = (most - from) / step;
            first = std::max(first, std::min(at_least, at_most));
            last = std::min(last, std::max(at_least, at_most));
        };
        cut(a.x, b.x, rect_.left, rect_.right);
        cut(a.y, b.y, rect_.bottom, rect_.top);
        if (first <= last) hit_ = true;
    }
    // The whole rectangle can lie within a figure.
    void fill(int32_t instruction, const MULTIPOLYCURVE& figure, int16_t shade) override {
        Tester::fill(instruction, figure, shade);
        static_cast<PathReceiver&>(inside_).fill(instruction, figure, shade);
    }

    EFRECT rect_;
    PointTester inside_;
    bool hit_ = false;
};

class LevelLineTester : public Tester {
public:
    LevelLineTester(OVPU y, TMXLIST<OVPU>& crossings) : y_(double(y)), crossings_(crossings) {}

private:
    struct Crossing {
        OVPU x;
        bool up;
        bool operator==(const Crossing&) const = default;
    };

    // Lines have their upper end, but not the lower one: so a corner counts once where the figure runs on.
    // Where it turns back, or takes the same way back from a hole, nothing is crossed.
    void line(int32_t, DPOINT a, DPOINT b, bool) override {
        if (std::max(a.y, b.y) < y_ || std::min(a.y, b.y) >= y_) return;
        const Crossing crossing{OVPU(a.x + (y_ - a.y) * (b.x - a.x) / (b.y - a.y)), b.y > a.y};
        const auto back = std::ranges::find(figure_, Crossing{crossing.x, !crossing.up});
        if (back == figure_.end()) {
            figure_.push_back(crossing);
        } else {
            figure_.erase(back);
        }
    }
    void end_figure(int32_t, bool) override {
        for (const Crossing& crossing : figure_) crossings_.AddItem(crossing.x);
        figure_.clear();
    }

    double y_;
    std::vector<Crossing> figure_;
    TMXLIST<OVPU>& crossings_;
};

class HeightTester : public Tester {
public:
    explicit HeightTester(OVPU x) : x_(double(x)) {}

    double height = 0;

private:
    void line(int32_t, DPOINT a, DPOINT b, bool) override {
        if (found_ || std::max(a.x, b.x) < x_ || std::min(a.x, b.x) > x_) return;
        height = a.x == b.x ? a.y : a.y + (x_ - a.x) * (b.y - a.y) / (b.x - a.x);
        found_ = true;
    }

    double x_;
    bool found_ = false;
};

}  // namespace

int32_t EGraphicsPath::HitTestPath(EPOINT point, OVPU tolerance) const {
    PointTester tester(point, tolerance);
    WalkPath(*this, tester);
    return tester.hit;
}

bool EGraphicsPath::HitTestPath(const ERECT& rect) const {
    RectTester tester(rect);
    WalkPath(*this, tester);
    return tester.hit();
}

int32_t EGraphicsPath::CollectPathLineIntersections(TMXLIST<OVPU>& crossings, OVPU y) const {
    LevelLineTester tester(y, crossings);
    WalkPath(*this, tester);
    std::ranges::sort(crossings);
    return crossings.count();
}

bool EGraphicsPath::GetPlayPathIntersection(OVPU x, OVPU& y) const {
    if (x > to_ovpu(bounds.right)) return false;
    HeightTester tester(x);
    if (x >= to_ovpu(bounds.left)) WalkPath(*this, tester);
    y = OVPU(tester.height);
    return true;
}

int32_t EGraphicsPath::PackTextLineIntersections(OVPU y, OFIX margin, TMXLIST<TEXTISECT>& spans) const {
    if (IsEmpty(bounds) || y > to_ovpu(bounds.top) || y <= to_ovpu(bounds.bottom)) return 0;
    TMXLIST<OVPU> crossings;
    CollectPathLineIntersections(crossings, y);
    const OVPU inset = to_ovpu(margin);
    const int32_t before = spans.count();
    // From one place to the next other one: lines can lie upon each other.
    for (const OVPU* left = crossings.begin(); left != crossings.end();) {
        const auto other_than = [](OVPU x) { return [x](OVPU v) { return v != x; }; };
        const OVPU* right = std::find_if(left, std::as_const(crossings).end(), other_than(*left));
        if (right == crossings.end()) break;
        const TEXTISECT span{*left + inset, *right - inset};
        if (span.left < span.right) spans.AddItem(span);
        left = std::find_if(right, std::as_const(crossings).end(), other_than(*right));
    }
    return spans.count() - before;
}
