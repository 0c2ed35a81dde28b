#pragma once

#include <vector>

#include "engine/graphics/paths/polycurves.h"
#include "engine/graphics/paths/shape_path.h"

// How an object lies on the page: turned about its origin, and with it about those of the groups around it.
class PathTurn {
public:
    DPOINT operator()(DPOINT p) const {
        return {cosine_ * p.x - sine_ * p.y + dx_, sine_ * p.x + cosine_ * p.y + dy_};
    }
    const EROTATION& angle() const { return angle_; }
    // For what is turned about this centre first.
    PathTurn inside(DPOINT centre, const EROTATION& rotation) const;

private:
    EROTATION angle_;
    double cosine_ = 1, sine_ = 0, dx_ = 0, dy_ = 0;
};

struct PathPlace {
    DPOINT origin;  // before turning
    double x_scale = 1, y_scale = 1;
    PathTurn turn;
};

// Lines and curves on the page, and which instruction made each of their operations.
struct PathFigure {
    MULTIPOLYCURVE curve;
    std::vector<int32_t> instructions;

    void line_to(int32_t instruction, DPOINT from, DPOINT to);
    void curve_to(int32_t instruction, const DPOINT* four_points);
    void clear() { *this = {}; }

private:
    void go_on_from(int32_t instruction, DPOINT from);
};

// A character, in the font of the context. Lengths are in OVPU, from its place on the baseline.
struct PathCharacter {
    int32_t instruction;
    uint8_t code;
    DPOINT at;
    EROTATION rotation;
    float width, ascent, descent;
};

// Is told what a path consists of, on the page and in the order of drawing. Pen and font are set in the
// context.
class PathReceiver {
public:
    virtual ~PathReceiver() = default;

    // Around all that belongs to an object or group. The flags are those of its groups too.
    virtual void begin(int32_t, uint16_t) {}
    virtual void end(int32_t) {}

    virtual void stroke(const PathFigure& figure) = 0;
    // One line or curve, where the pen has arrowheads.
    virtual void stroke_arrow(int32_t instruction, const DPOINT* four_points);
    // `instruction` is the object's start, or what made the figure alone.
    virtual void fill(int32_t instruction, const MULTIPOLYCURVE& figure, int16_t shade) = 0;
    // The same character as often as it fits between the two places, `shift` OVPU above the line.
    virtual void repeat(int32_t instruction, uint8_t character, DPOINT from, DPOINT to, float shift) = 0;
    virtual void character(const PathCharacter& character) = 0;
    virtual void graphic(int32_t instruction, int32_t number, const EFRECT& rect) = 0;
    virtual void text_block(const PATHDATA*, DPOINT, const EROTATION&) {}
    // Every place that an instruction names; `point` counts those of a curve.
    virtual void point(int32_t, int32_t, int, DPOINT, const PathPlace&) {}
};

// From the origin where it was last drawn. The context's pen and font are put back.
void WalkPath(const EGraphicsPath& path, PathReceiver& receiver);
