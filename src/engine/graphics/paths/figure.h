#pragma once

#include <span>
#include <vector>

#include "engine/records/points.h"
#include "engine/records/rectangles.h"
#include "platform/drawing/path.h"

// A shape in document units, as it is painted and as a display list keeps it.
struct FigureView {
    std::span<const platform::Path::Verb> verbs;
    std::span<const FPOINT> points;  // as many as the verbs take
};

// What is painted of a shape: its inside, its outline with the pen, or both.
struct FigureStyle {
    bool fill = false, outline = true;
    int16_t shade = 0;  // percent of white in the fill
};

// Builds a shape. Clearing keeps the room, so that one figure serves for everything that is drawn.
class Figure {
public:
    Figure& clear();
    Figure& move_to(DPOINT p) { return add(platform::Path::Verb::move, p); }
    Figure& line_to(DPOINT p) { return add(platform::Path::Verb::line, p); }
    Figure& curve_to(DPOINT control1, DPOINT control2, DPOINT end);
    Figure& close();
    Figure& add_rectangle(const EFRECT& rect);
    Figure& add_ellipse(const EFRECT& box);

    bool empty() const { return verbs_.empty(); }
    operator FigureView() const { return {verbs_, points_}; }

private:
    Figure& add(platform::Path::Verb verb, DPOINT p);
    std::vector<platform::Path::Verb> verbs_;
    std::vector<FPOINT> points_;
};
