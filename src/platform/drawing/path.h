#pragma once

#include <vector>

#include "platform/geometry.h"

namespace platform {

// Lines and cubic curves, open or closed, to be filled or stroked on a canvas.
class Path {
public:
    enum class Verb : uint8_t { move, line, cubic, close };  // they take 1, 1, 3 and 0 points

    Path& move_to(double x, double y);
    Path& line_to(double x, double y);
    Path& cubic_to(double x1, double y1, double x2, double y2, double x, double y);
    Path& close();

    Path& add_rectangle(const Rect& rect);
    Path& add_ellipse(const Rect& box);
    Path& add(const Path& other, const Transform& placed = {});

    bool empty() const { return verbs_.empty(); }
    void clear();

    const std::vector<Verb>& verbs() const { return verbs_; }
    const std::vector<Point>& points() const { return points_; }

    // The smallest box around what is drawn; control points that the curves don't reach don't count.
    Rect bounds() const;

private:
    std::vector<Verb> verbs_;
    std::vector<Point> points_;
};

}  // namespace platform
