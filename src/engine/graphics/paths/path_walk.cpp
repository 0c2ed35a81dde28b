#include "engine/graphics/paths/path_walk.h"

#include <algorithm>

#include "engine/graphics/contexts/context.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/paths/arrowheads.h"
#include "engine/graphics/paths/curves.h"
#include "engine/store/options/option_variables.h"

static constexpr float kFirstLineWidth = 4;  // OVPU, of an object that doesn't set one

PathTurn PathTurn::inside(DPOINT centre, const EROTATION& rotation) const {
    if (rotation.IsNullRotation()) return *this;
    double cosine, sine;
    rotation.GetCosThetaAndSinTheta(kRotate, cosine, sine);
    PathTurn all;
    all.angle_ = angle_ + rotation;
    all.cosine_ = cosine_ * cosine - sine_ * sine;
    all.sine_ = sine_ * cosine + cosine_ * sine;
    const DPOINT fixed = (*this)(centre), moved = all(centre);
    all.dx_ = fixed.x - moved.x;
    all.dy_ = fixed.y - moved.y;
    return all;
}

// ---- figures

void PathFigure::go_on_from(int32_t instruction, DPOINT from) {
    if (curve.GetSize() > 0 && curve.operations().back().end() == from) return;
    curve.AddMoveTo(from);
    instructions.push_back(instruction);
}

void PathFigure::line_to(int32_t instruction, DPOINT from, DPOINT to) {
    go_on_from(instruction, from);
    curve.AddLineTo(to);
    instructions.push_back(instruction);
}

void PathFigure::curve_to(int32_t instruction, const DPOINT* p) {
    go_on_from(instruction, p[0]);
    curve.AddCurveTo(p[1], p[2], p[3]);
    instructions.push_back(instruction);
}

void PathReceiver::stroke_arrow(int32_t instruction, const DPOINT* p) {
    PathFigure figure;
    figure.curve_to(instruction, p);
    stroke(figure);
}

namespace {

// From the upper left corner to the right, so that the upper half comes first.
PathFigure box_figure(int32_t instruction, uint16_t code, DPOINT corner, double width, double height,
                      const PathTurn& turn) {
    const double x = corner.x + width / 2, y = corner.y + height / 2;
    const auto at = [&](double right, double up) {
        return turn({x + right * width / 2, y + up * height / 2});
    };
    PathFigure figure;
    if (code == kPathRectangle) {
        figure.line_to(instruction, at(-1, 1), at(1, 1));
        figure.line_to(instruction, at(1, 1), at(1, -1));
        figure.line_to(instruction, at(1, -1), at(-1, -1));
        figure.line_to(instruction, at(-1, -1), at(-1, 1));
        return figure;
    }
    constexpr double k = 0.5522847498;  // the control points of a quarter circle
    const DPOINT quarters[4][4] = {{at(-1, 0), at(-1, k), at(-k, 1), at(0, 1)},
                                   {at(0, 1), at(k, 1), at(1, k), at(1, 0)},
                                   {at(1, 0), at(1, -k), at(k, -1), at(0, -1)},
                                   {at(0, -1), at(-k, -1), at(-1, -k), at(-1, 0)}};
    for (const DPOINT(&quarter)[4] : quarters) figure.curve_to(instruction, quarter);
    return figure;
}

class Walk {
public:
    Walk(const EGraphicsPath& path, PathReceiver& receiver)
        : path_(path), receiver_(receiver), end_(path.CountShapeInstructions()) {}

    void all() {
        PathPlace page;
        page.origin = origin();
        level(0, page, 0);
    }

private:
    // One object while its instructions are followed.
    struct Object {
        int32_t start;
        const PathPlace& place;
        bool is_new = true;        // its points and texts weren't told yet
        DPOINT at = place.origin;  // the current point, before turning
        PathFigure figure = {};
        DPOINT figure_start = {};
        bool has_figure = false;
        DPOINT text_start = {};
        bool has_text = false;

        DPOINT on_page(DPOINT p) const { return place.turn(p); }
        DPOINT on_page() const { return place.turn(at); }
        // The place that a step leads to.
        DPOINT after(const PATHDATA* step) const {
            return {at.x + step[0].value() * place.x_scale, at.y + step[1].value() * place.y_scale};
        }
        void begin_figure() {
            if (!has_figure) figure_start = at;
            has_figure = true;
        }
        void line_to(int32_t instruction, DPOINT to) {
            begin_figure();
            figure.line_to(instruction, on_page(), on_page(to));
            at = to;
        }
        // Goes back to where the first figure of the object began.
        void close_figure(int32_t instruction) {
            if (has_figure && at != figure_start) line_to(instruction, figure_start);
        }
    };

    DPOINT origin() const { return {path_.origin.x, path_.origin.y}; }

    static PathPlace place_inside(const PathPlace& around, const PATHDATA* v) {
        PathPlace place = around;
        place.origin.x += v[kPathStartX].value() * around.x_scale;
        place.origin.y += v[kPathStartY].value() * around.y_scale;
        place.x_scale *= v[kPathStartXScale].value() / kPathFullScale;
        place.y_scale *= v[kPathStartYScale].value() / kPathFullScale;
        place.turn = around.turn.inside(place.origin, EROTATION(v[kPathStartRotation].whole));
        return place;
    }

    // Answers the instruction that ends the level.
    int32_t level(int32_t i, const PathPlace& around, uint16_t flags_around) {
        PathPlace place = around;
        int32_t start = i;
        uint16_t flags = flags_around;
        bool has_line = false;
        for (; i < end_; ++i) {
            const PATHINST& inst = path_.instructions[i];
            switch (inst.code) {
                case kPathGroup:
                    flags = flags_around | inst.flags;
                    receiver_.begin(i, flags);
                    start = i;
                    i = level(i + 1, place_inside(around, path_.GetPathData(i)), flags);
                    receiver_.end(start);
                    start = i + 1;
                    flags = flags_around;
                    place = around;
                    break;
                case kPathObject:
                    flags = flags_around | inst.flags;
                    start = i;
                    place = place_inside(around, path_.GetPathData(i));
                    has_line = false;
                    break;
                case kPathLineWidth:
                    has_line = path_.GetPathData(i)->value() > 0;
                    break;
                case kPathStroke:
                case kPathFill:
                case kPathFillSolid:
                    if (!(flags & kPathIgnored)) {
                        receiver_.begin(start, flags);
                        if (inst.code != kPathStroke) fill(start, i, place);
                        if (inst.code == kPathStroke || has_line)
                            stroke(start, i, place, inst.code == kPathStroke);
                        receiver_.end(start);
                    }
                    start = i + 1;
                    flags = flags_around;
                    place = around;
                    break;
                case kPathGroupEnd:
                    return i;
            }
        }
        return i;
    }

    // ---- what lines and fills have in common

    void tell_point(const Object& object, int32_t i, int point = 0) {
        if (object.is_new) receiver_.point(object.start, i, point, object.on_page(), object.place);
    }

    // The curve of an instruction on the page; the current point moves to its end.
    void take_curve(Object& object, int32_t i, DPOINT* p) {
        object.begin_figure();
        const PATHDATA* steps = path_.GetPathData(i);
        p[0] = object.on_page();
        for (int n = 0; n < 3; ++n) {
            object.at = object.after(steps + 2 * n);
            p[n + 1] = object.on_page();
            tell_point(object, i, n);
        }
    }

    void take_character(Object& object, int32_t i) {
        const auto code = uint8_t(path_.GetPathData(i)->whole);
        const ACTIVEFONT& font = GetGraphicsContext().font;
        const ACTIVEFONT::Metrics line = font.metrics();
        if (!object.has_text) object.text_start = object.at;
        object.has_text = true;
        const bool new_line = code == '\n' || code == '\r';
        const float width = new_line ? 0 : GetGraphicsContext().EGC_CharWidth(code);
        tell_point(object, i);
        if (object.is_new)
            receiver_.character(
                {i, code, object.on_page(), object.place.turn.angle(), width, line.ascent, line.descent});
        object.at = new_line ? DPOINT{object.text_start.x, object.at.y - line.height()}
                             : DPOINT{object.at.x + width, object.at.y};
    }

    void take_font(int32_t i) {
        const PATHDATA* v = path_.GetPathData(i);
        setfont(int16_t(v[0].whole), int16_t(v[1].whole), uint16_t(v[2].whole));
    }

    PathFigure take_box(const Object& object, int32_t i) {
        const PATHDATA* size = path_.GetPathData(i);
        tell_point(object, i);
        return box_figure(i, path_.instructions[i].code, object.at, size[0].value() * object.place.x_scale,
                          size[1].value() * object.place.y_scale, object.place.turn);
    }

    // ---- lines

    void flush(Object& object) {
        if (object.figure.curve.GetSize() > 0) receiver_.stroke(object.figure);
        object.figure.clear();
    }

    // `alone`: not as the outline of a fill, which told of the texts and points already.
    void stroke(int32_t start, int32_t end, const PathPlace& place, bool alone) {
        EGraphicsContext& context = GetGraphicsContext();
        const SAVEFONT font;
        const SAVEPEN pen(context);
        context.CreateOrvenaPen(kPenWithDocument, kFirstLineWidth);
        Object object{.start = start, .place = place};
        object.is_new = alone;

        for (int32_t i = start; i < end; ++i) {
            const PATHDATA* v = path_.GetPathData(i);
            switch (path_.instructions[i].code) {
                case kPathToOrigin:
                    object.at = origin();
                    break;
                case kPathToFigureStart:
                    if (object.has_figure) object.at = object.figure_start;
                    break;
                case kPathMove:
                    object.at = object.after(v);
                    tell_point(object, i);
                    break;
                case kPathLine:
                    if (WillDoArrowHead()) {
                        const DPOINT from = object.on_page(), to = object.on_page(object.after(v));
                        const DPOINT line[] = {from, from, to, to};
                        object.begin_figure();
                        object.at = object.after(v);
                        receiver_.stroke_arrow(i, line);
                    } else {
                        object.line_to(i, object.after(v));
                    }
                    tell_point(object, i);
                    break;
                case kPathCurve:
                case kPathSlur:
                case kPathTie: {
                    DPOINT curve[4];
                    take_curve(object, i, curve);
                    if (WillDoArrowHead()) {
                        receiver_.stroke_arrow(i, curve);
                    } else {
                        object.figure.curve_to(i, curve);
                    }
                    break;
                }
                case kPathCloseFigure:
                    object.close_figure(i);
                    break;
                case kPathEllipse:
                case kPathRectangle:
                    receiver_.stroke(take_box(object, i));
                    break;
                case kPathCharacter:
                    take_character(object, i);
                    break;
                case kPathRepeat: {
                    const DPOINT from = object.on_page();
                    tell_point(object, i);
                    object.at = object.after(v);
                    const float em = float(context.font.requested().size * kOvpuPerPoint.value);
                    receiver_.repeat(i, uint8_t(v[4].whole), from, object.on_page(),
                                     float(v[3].whole) * em / 1000);
                    break;
                }
                case kPathTextBlock:
                    if (alone) receiver_.text_block(v, object.on_page(), place.turn.angle());
                    break;
                case kPathLineWidth:
                    flush(object);
                    context.pen.width = v->value() / 64;
                    break;
                case kPathDash:
                    flush(object);
                    context.pen.dash = v[0].value();
                    context.pen.dash_gap = v[1].value();
                    break;
                case kPathLineCaps:
                    flush(object);
                    context.pen.caps = LineCapsOf(v);
                    break;
                case kPathFont:
                    take_font(i);
                    break;
            }
        }
        flush(object);
    }

    // ---- fills

    // The outline of a slur or tie; without thickness it stays empty.
    MULTIPOLYCURVE thick(int32_t i, const DPOINT* curve) const {
        ETOFFSET start = SlurThicknessCP1, end = SlurThicknessCP2;
        float tip = PathSlurTipWidth;
        if (path_.instructions[i].code == kPathTie) {
            const PATHDATA* v = path_.GetPathData(i);
            start = {0, saturated<int16_t>(v[6].whole)};
            end = {0, saturated<int16_t>(v[7].whole)};
            tip = TieTipWidth;
        }
        MULTIPOLYCURVE outline;
        if (start != ETOFFSET() || end != ETOFFSET())
            FSlur(FBezier(curve), start, end, tip).CreatePointList(outline);
        return outline;
    }

    void fill(int32_t start, int32_t end, const PathPlace& place) {
        const SAVEFONT font;
        const SAVEPEN pen;
        GetGraphicsContext().CreateOrvenaPen(kPenWithDocument, 0);
        Object object{.start = start, .place = place};
        int16_t shade = 0;
        bool thin = false;

        for (int32_t i = start; i < end; ++i) {
            const PATHDATA* v = path_.GetPathData(i);
            const uint16_t code = path_.instructions[i].code;
            switch (code) {
                case kPathBlack:
                    shade = 0;
                    break;
                case kPathWhite:
                    shade = 100;
                    break;
                case kPathShade:
                    shade = int16_t(std::clamp(v->value(), 0.f, 100.f));
                    break;
                case kPathToOrigin:
                    object.at = origin();
                    break;
                case kPathMove:
                    // Within a figure it is one of its sides.
                    if (object.has_figure) {
                        object.line_to(i, object.after(v));
                    } else {
                        object.at = object.after(v);
                    }
                    tell_point(object, i);
                    break;
                case kPathLine:
                    object.line_to(i, object.after(v));
                    tell_point(object, i);
                    break;
                case kPathCloseFigure:
                case kPathToFigureStart:
                    object.close_figure(i);
                    break;
                case kPathCurve:
                case kPathSlur:
                case kPathTie: {
                    DPOINT curve[4];
                    take_curve(object, i, curve);
                    const MULTIPOLYCURVE outline = code == kPathCurve ? MULTIPOLYCURVE() : thick(i, curve);
                    if (outline.GetSize() > 0) {
                        receiver_.fill(start, outline, shade);
                    } else {
                        object.figure.curve_to(i, curve);
                        thin = thin || code != kPathCurve;
                    }
                    break;
                }
                case kPathEllipse:
                case kPathRectangle:
                    receiver_.fill(i, take_box(object, i).curve, shade);
                    break;
                case kPathGraphic: {
                    const DPOINT a = object.on_page(), b = object.on_page(object.after(v));
                    tell_point(object, i);
                    receiver_.graphic(i, v[2].whole, EFRECT(a.x, a.y, b.x, b.y));
                    break;
                }
                case kPathCharacter:
                    take_character(object, i);
                    break;
                case kPathFont:
                    take_font(i);
                    break;
            }
        }
        if (thin) {
            flush(object);
        } else if (object.figure.curve.GetSize() > 0) {
            receiver_.fill(start, object.figure.curve, shade);
        }
    }

    const EGraphicsPath& path_;
    PathReceiver& receiver_;
    int32_t end_;
};

}  // namespace

void WalkPath(const EGraphicsPath& path, PathReceiver& receiver) {
    const SAVEPEN pen;
    GetGraphicsContext().ResetOrvenaPen();
    Walk(path, receiver).all();
}
