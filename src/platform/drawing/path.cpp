#include "platform/drawing/path.h"

#include <algorithm>
#include <cmath>

namespace platform {

namespace {

// The distance of a quarter circle's control points from its ends, for a radius of 1.
constexpr double kQuarterCircle = 0.5522847498;

struct Span {
    double low, high;
    void add(double value) {
        low = std::min(low, value);
        high = std::max(high, value);
    }
};

// Widens the span by the places where one coordinate of a cubic curve turns.
void add_turns(Span& span, double p0, double p1, double p2, double p3) {
    if (std::min(p1, p2) >= span.low && std::max(p1, p2) <= span.high) return;
    const double a = p3 - 3 * p2 + 3 * p1 - p0;
    const double b = 2 * (p2 - 2 * p1 + p0);
    const double c = p1 - p0;
    const auto add = [&](double t) {
        if (!(t > 0 && t < 1)) return;
        const double u = 1 - t;
        span.add(u * u * u * p0 + 3 * u * u * t * p1 + 3 * u * t * t * p2 + t * t * t * p3);
    };
    if (std::abs(a) < 1e-12) {
        if (b != 0) add(-c / b);
        return;
    }
    const double inside = b * b - 4 * a * c;
    if (inside < 0) return;
    const double root = std::sqrt(inside);
    add((-b + root) / (2 * a));
    add((-b - root) / (2 * a));
}

}  // namespace

Path& Path::move_to(double x, double y) {
    verbs_.push_back(Verb::move);
    points_.push_back({x, y});
    return *this;
}

Path& Path::line_to(double x, double y) {
    if (verbs_.empty()) return move_to(x, y);
    verbs_.push_back(Verb::line);
    points_.push_back({x, y});
    return *this;
}

Path& Path::cubic_to(double x1, double y1, double x2, double y2, double x, double y) {
    if (verbs_.empty()) move_to(x1, y1);
    verbs_.push_back(Verb::cubic);
    points_.insert(points_.end(), {{x1, y1}, {x2, y2}, {x, y}});
    return *this;
}

Path& Path::close() {
    if (!verbs_.empty() && verbs_.back() != Verb::close) verbs_.push_back(Verb::close);
    return *this;
}

Path& Path::add_rectangle(const Rect& r) {
    return move_to(r.left, r.top)
        .line_to(r.right, r.top)
        .line_to(r.right, r.bottom)
        .line_to(r.left, r.bottom)
        .close();
}

Path& Path::add_ellipse(const Rect& box) {
    const double x = (box.left + box.right) / 2, y = (box.top + box.bottom) / 2;
    const double h = box.width() / 2 * kQuarterCircle, v = box.height() / 2 * kQuarterCircle;
    move_to(box.right, y);
    cubic_to(box.right, y + v, x + h, box.bottom, x, box.bottom);
    cubic_to(x - h, box.bottom, box.left, y + v, box.left, y);
    cubic_to(box.left, y - v, x - h, box.top, x, box.top);
    cubic_to(x + h, box.top, box.right, y - v, box.right, y);
    return close();
}

Path& Path::add(const Path& other, const Transform& placed) {
    const std::vector<Point> points = other.points_;
    const std::vector<Verb> verbs = other.verbs_;
    verbs_.insert(verbs_.end(), verbs.begin(), verbs.end());
    points_.reserve(points_.size() + points.size());
    for (const Point& point : points) points_.push_back(placed(point));
    return *this;
}

void Path::clear() {
    verbs_.clear();
    points_.clear();
}

Rect Path::bounds() const {
    if (points_.empty()) return {};
    Span x{points_[0].x, points_[0].x}, y{points_[0].y, points_[0].y};
    size_t next = 0;
    for (Verb verb : verbs_) {
        if (verb == Verb::close) continue;
        const size_t last = next + (verb == Verb::cubic ? 2 : 0);
        x.add(points_[last].x);
        y.add(points_[last].y);
        if (verb == Verb::cubic) {
            const Point* p = &points_[next - 1];
            add_turns(x, p[0].x, p[1].x, p[2].x, p[3].x);
            add_turns(y, p[0].y, p[1].y, p[2].y, p[3].y);
        }
        next = last + 1;
    }
    return {x.low, y.low, x.high, y.high};
}

}  // namespace platform
