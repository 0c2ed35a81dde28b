#include "engine/engraving/signs/brackets.h"

#include <algorithm>
#include <cmath>

#include "engine/graphics/contexts/context.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/paths/polycurves.h"
#include "engine/graphics/paths/shape_path.h"
#include "engine/store/options/option_variables.h"

namespace {

// In OVPU.
constexpr double kThick = 12, kThin = 3.5;
constexpr double kThinBracketWidth = 8, kHookLength = 9;
constexpr double kOvershoot = 6, kWingLength = 18, kWingRise = 10;

// Older documents have more numbers for the same shapes.
BracketType shape_of(BracketType kind) {
    switch (kind) {
        case kBracket4:
        case kBracket5:
            return kPianoBrace;
        case kBracket7:
            return kGroupBracket;
        case kBracket9:
            return kThinBracket;
        default:
            return kind;
    }
}

double width_of(BracketType shape) {
    switch (shape) {
        case kThickLine:
        case kStraightBracket:
        case kGroupBracket:
            return kThick;
        case kThinBracket:
            return kThinBracketWidth;
        case kPianoBrace:
            return std::isfinite(DefaultPianoBrace.width)
                       ? std::clamp<double>(DefaultPianoBrace.width, 0, INT16_MAX)
                       : 0;
        default:
            return 0;
    }
}

void add_polygon(MULTIPOLYCURVE& outline, std::initializer_list<DPOINT> corners) {
    outline.AddMoveTo(*std::prev(corners.end()));
    for (const DPOINT& corner : corners) outline.AddLineTo(corner);
}

// A line from `left` to `right`, with hooks as far as `end`.
void add_square(MULTIPOLYCURVE& outline, double left, double right, double end, double top, double bottom) {
    top += kThin / 2, bottom -= kThin / 2;
    const double hook = std::max((right - left) / 2, kThin);
    add_polygon(outline, {{left, top},
                          {end, top},
                          {end, top - hook},
                          {right, top - hook},
                          {right, bottom + hook},
                          {end, bottom + hook},
                          {end, bottom},
                          {left, bottom}});
}

// A line between two edges, whose ends bend over the inner one.
void add_winged_line(MULTIPOLYCURVE& outline, double outer, double inner, double top, double bottom,
                     double length) {
    // The edges of a wing: from the line to the tip, and back. Along the wing, and beyond the end of the
    // line.
    constexpr DPOINT kOut[] = {{0, kOvershoot}, {0.55, kOvershoot + 2}, {1, kOvershoot + kWingRise}};
    constexpr DPOINT kBack[] = {{0.8, kOvershoot}, {0.45, -1}, {0, -2}};
    const double reach = inner > outer ? length : -length;
    const auto upper = [&](DPOINT p) { return DPOINT{inner + p.x * reach, top + p.y}; };
    const auto lower = [&](DPOINT p) { return DPOINT{inner + p.x * reach, bottom - p.y}; };
    outline.AddMoveTo({outer, top + kOvershoot});
    outline.AddCurveTo(upper(kOut[0]), upper(kOut[1]), upper(kOut[2]));
    outline.AddCurveTo(upper(kBack[0]), upper(kBack[1]), upper(kBack[2]));
    outline.AddLineTo(lower(kBack[2]));
    outline.AddCurveTo(lower(kBack[1]), lower(kBack[0]), lower(kOut[2]));
    outline.AddCurveTo(lower(kOut[1]), lower(kOut[0]), {outer, bottom - kOvershoot});
}

// Each arm is an S between its end and the tip, and swells in its middle.
void add_brace(MULTIPOLYCURVE& outline, double x, double top, double bottom) {
    const PianoBrace& brace = DefaultPianoBrace;
    const double arm = (top - bottom) / 2, full = width_of(kPianoBrace);
    if (full <= 0) return;
    const double width = std::min(full, arm / 2), size = width / full;
    constexpr double kReach = 1.45, kAlong = 0.3;  // of the control points
    constexpr double kSwell = 4.0 / 3;             // a curve follows its control points by three quarters
    const double edge = brace.thickness * size / 2;
    const double body =
        edge + kSwell * (brace.middleThickness > 0 ? brace.middleThickness * size / 2 : width / 4);
    const DPOINT tip{x - width + brace.tipHorz + edge, top - arm + brace.tipVert};
    struct ARM {
        DPOINT end, outer, inner;
    };
    const auto arm_towards = [&](double up) {
        const DPOINT end{x + brace.endHorz - edge, top - arm + up * (arm + brace.endVert)};
        return ARM{end,
                   {end.x - kReach * brace.outerReach * size, end.y - up * (kAlong * arm - brace.outerVert)},
                   {tip.x + kReach * brace.innerReach * size, tip.y + up * (kAlong * arm + brace.innerVert)}};
    };
    const ARM upper = arm_towards(1), lower = arm_towards(-1);
    const auto moved = [](DPOINT p, double dx) { return DPOINT{p.x + dx, p.y}; };
    // Down the left side, and up the right one.
    outline.AddMoveTo(moved(upper.end, -edge));
    outline.AddCurveTo(moved(upper.outer, -body), moved(upper.inner, -body), moved(tip, -edge));
    outline.AddCurveTo(moved(lower.inner, -body), moved(lower.outer, -body), moved(lower.end, -edge));
    outline.AddLineTo(moved(lower.end, edge));
    outline.AddCurveTo(moved(lower.outer, body), moved(lower.inner, body), moved(tip, edge));
    outline.AddCurveTo(moved(upper.inner, body), moved(upper.outer, body), moved(upper.end, edge));
}

MULTIPOLYCURVE outline_of(BracketType shape, OVPU one_end, OVPU other_end, OVPU place) {
    MULTIPOLYCURVE outline;
    const double top = std::max(one_end, other_end).value, bottom = std::min(one_end, other_end).value;
    const double x = place.value, left = x - width_of(shape);
    if (top == bottom) return outline;
    if (shape == kThickLine) add_square(outline, left, x, x, top, bottom);
    if (shape == kStraightBracket) add_square(outline, left, x, x + kHookLength, top, bottom);
    if (shape == kThinBracket) add_square(outline, left, left + kThin, x, top, bottom);
    if (shape == kGroupBracket) add_winged_line(outline, left, x, top, bottom, kWingLength);
    if (shape == kPianoBrace) add_brace(outline, x, top, bottom);
    return outline;
}

void fill(const MULTIPOLYCURVE& outline) {
    const SAVEPEN pen;
    GetGraphicsContext().CreateOrvenaPen(kPenWithDocument, 0);
    GetGraphicsContext().EGC_MultiPolyCurve(outline, true);
}

EGraphicsPath path_of(BracketType kind, const MULTIPOLYCURVE& outline, bool with_fractions) {
    EGraphicsPath path;
    path.SetPathFloat(with_fractions);
    const auto mark = [&path](PathCode code, int32_t value) {
        *path.GetPathData(path.AppendPathInst({.code = code, .count = 1})) = PATHDATA(value);
    };
    path.Append_st_startobject(0, 0);
    mark(kPathBracket, kind);
    mark(kPathBracketMark, 1);
    path.Append_st_linewidth(0);
    FPOINT at;
    const auto step_to = [&](DPOINT p) {
        const FPOINT to = with_fractions ? FPOINT{float(p.x), float(p.y)}
                                         : FPOINT{float(std::round(p.x)), float(std::round(p.y))};
        const FPOINT from = std::exchange(at, to);
        return FPOINT{to.x - from.x, to.y - from.y};
    };
    for (const MULTIPOLYCURVE::DRAW_OP& op : outline.operations()) {
        const FPOINT a = step_to(op.points[0]);
        if (op.kind == MULTIPOLYCURVE::kMove) path.Append_st_rmoveto(a.x, a.y);
        if (op.kind == MULTIPOLYCURVE::kLine) path.Append_st_rlineto(a.x, a.y);
        if (op.kind != MULTIPOLYCURVE::kCurve) continue;
        const FPOINT b = step_to(op.points[1]), c = step_to(op.points[2]);
        path.Append_st_curve(a.x, a.y, b.x, b.y, c.x, c.y);
    }
    path.Append_st_fillsolid();
    return path;
}

}  // namespace

OVPU DoDrawBracket(BracketType kind, OVPU top, OVPU bottom, OVPU x, SignMode mode) {
    if (mode == kDrawSign) fill(outline_of(shape_of(kind), top, bottom, x));
    return OVPU(width_of(shape_of(kind)));
}

OVPU DrawBracketGroup(uint16_t list, OVPU top, OVPU bottom, OVPU x, SignMode mode) {
    BRACKSPEC brackets[kMostBrackets];
    OVPU width;
    for (const BRACKSPEC& bracket :
         std::span(brackets, size_t(LoadBracketList(list, brackets, kMostBrackets))))
        width = std::max(width, DoDrawBracket(BracketType(bracket.kind), top + OVPU(bracket.top),
                                              bottom + OVPU(bracket.bottom), x + OVPU(bracket.horz), mode));
    return width;
}

void AddBracketToPath(EGraphicsPath& path, int32_t index, BracketType kind, OVPU top, OVPU bottom, OVPU x) {
    const EGraphicsPath bracket = path_of(kind, outline_of(shape_of(kind), top, bottom, x), path.IsFloat());
    for (int32_t i = 0; i < bracket.CountShapeInstructions(); ++i) {
        const PATHINST& instruction = *bracket.GetPathInst(i);
        if (path.InsertPathInst(index + i, instruction) < 0) return;
        std::copy_n(bracket.GetPathData(i), instruction.count, path.GetPathData(index + i));
    }
}

void DrawWings(OFIX outer, OFIX inner, OFIX top, OFIX bottom) {
    MULTIPOLYCURVE outline;
    add_winged_line(outline, EFLOAT(outer), EFLOAT(inner), EFLOAT(top), EFLOAT(bottom), kStaffSpace.value);
    fill(outline);
}
