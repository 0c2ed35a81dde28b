#include <algorithm>
#include <cmath>
#include <deque>
#include <optional>

#include "engine/graphics/asks.h"
#include "engine/graphics/contexts/bounds.h"
#include "engine/graphics/contexts/context.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/contexts/scaling.h"
#include "engine/graphics/display/display_list.h"
#include "engine/graphics/paths/arrowheads.h"
#include "engine/graphics/paths/curves.h"
#include "engine/graphics/paths/path_walk.h"
#include "engine/graphics/paths/shape_records.h"
#include "engine/records/callbacks.h"
#include "engine/records/tags.h"
#include "engine/store/current_document.h"

namespace {

constexpr int32_t kWhole = 10000;  // 100 %, in hundredths of a percent
constexpr int kMostRepeats = 4000;

int32_t hundredths(float percent) { return rounded(percent * 100); }

// Draws the path, and notes in its starts what they cover.
class Painter : public PathReceiver {
public:
    explicit Painter(EGraphicsPath& path) : path_(path) {}

    void begin(int32_t start, uint16_t flags) override { levels_.emplace_back(path_, start, flags); }

    void end(int32_t start) override {
        const EBOUNDRECT bounds = levels_.back().end();
        if (StartsPathLevel(path_.instructions[start].code)) path_.Set_st_startGroupOrObject(start, bounds);
        levels_.pop_back();
    }

    void stroke(const PathFigure& figure) override { context_.EGC_MultiPolyCurve(figure.curve, false); }
    void stroke_arrow(int32_t, const DPOINT* p) override {
        const auto draw = [this](const DPOINT* points) {
            MULTIPOLYCURVE curve;
            curve.AddCurveTo(FBezier(points));
            context_.EGC_MultiPolyCurve(curve, false);
        };
        {
            const MeasureScope whole_line;
            draw(p);
        }
        DrawArrowHeads(p, draw);
    }

    void fill(int32_t, const MULTIPOLYCURVE& figure, int16_t shade) override {
        context_.EGC_MultiPolyCurve(figure, true, shade);
    }

    void repeat(int32_t, uint8_t character, DPOINT from, DPOINT to, float shift) override {
        const auto draw = [=, this](const DPOINT* p) { draw_row(character, p[0], p[3], shift); };
        const DPOINT line[] = {from, from, to, to};
        if (!WillDoArrowHead()) return draw(line);
        {
            const MeasureScope whole_line;
            draw(line);
        }
        DrawArrowHeads(line, draw);
    }

    void character(const PathCharacter& c) override {
        const FPOINT at{float(c.at.x), float(c.at.y)};
        const EFRECT line(at.x, at.y + c.ascent, at.x + c.width, at.y - c.descent);
        if (c.width > 0) {
            context_.EGC_RotatedChar(c.code, at, c.rotation);
            UpdateOrvenaObjectTurned(line, at, c.rotation);
        }
        if (OrvenaCallBacks.pathCharacter)
            OrvenaCallBacks.pathCharacter(c.instruction, OVPU(line.left), OVPU(line.top), OVPU(line.right),
                                          OVPU(line.bottom));
    }

    void graphic(int32_t, int32_t number, const EFRECT& r) override {
        if (r.left == r.right || r.top == r.bottom) return;
        UpdateOrvenaObject(r.top, r.left, r.bottom, r.right);
        if (GState::CurGState.bounds_only) return;
        const GraphicID graphic{.document = CurrOrvenaDocClass::CurrentOrvenaDocument,
                                .kind = kShapeGraphicTag,
                                .cmper = int16_t(number),
                                .index = 0};
        const DLDATA_XGRAPHIC placed{OVPU(r.left), OVPU(r.bottom), OVPU(r.right - r.left),
                                     OVPU(r.top - r.bottom), graphic};
        if (DISPLIST* list = DISPLIST::recording()) list->Add(placed);
        draw_graphic(graphic, placed.x, placed.y, placed.width, placed.height);
    }

    void text_block(const PATHDATA* v, DPOINT place, const EROTATION& rotation) override {
        const FPOINT at{float(place.x), float(place.y)};
        EFRECT covered;
        {
            const SuspendObjects none;
            covered =
                draw_shape_text({v[0].whole, v[1].whole, v[2].whole, v[3].whole, v[4].whole, at, rotation});
        }
        UpdateOrvenaObjectTurned(covered, at, rotation);
    }

    void point(int32_t object, int32_t instruction, int point, DPOINT at, const PathPlace& place) override {
        if (!OrvenaCallBacks.pathPoint) return;
        const auto thousandths = [](double scale) { return saturated<int16_t>(rounded(scale * 1000)); };
        OrvenaCallBacks.pathPoint(path_, object, instruction, int16_t(point), OVPU(at.x), OVPU(at.y),
                                  thousandths(place.x_scale), thousandths(place.y_scale),
                                  place.turn.angle().GetRadians());
    }

private:
    // As many as fit, with equal gaps.
    void draw_row(uint8_t character, DPOINT from, DPOINT to, float shift) {
        const double dx = to.x - from.x, dy = to.y - from.y, length = std::hypot(dx, dy);
        if (length == 0 || (dy == 0 && dx < 0)) return;
        const double width = std::max(context_.EGC_CharWidth(character), 1.f);
        const int n = int(std::min<double>(std::floor(length / width + 0.5), kMostRepeats));
        const double step = n > 1 ? width + (length - n * width) / (n - 1) : 0;
        const double x = dx / length, y = dy / length;
        for (int i = 0; i < n; ++i) {
            const DPOINT at{from.x + x * i * step - y * shift, from.y + y * i * step + x * shift};
            context_.EGC_RotatedChar(character, {float(at.x), float(at.y)}, EROTATION(dy, dx));
        }
    }

    // While it lives, the start has the flags of all groups around it too: who is told of points looks there.
    class Level {
    public:
        Level(EGraphicsPath& path, int32_t start, uint16_t flags)
            : path_(path), start_(start), flags_(path.instructions[start].flags) {
            path.instructions[start].flags = flags;
            covered_.StartOrvenaObject(kObjectShape);
        }
        ~Level() { path_.instructions[start_].flags = flags_; }
        EBOUNDRECT end() {
            covered_.EndOrvenaObject();
            EBOUNDRECT r = covered_.GetBoundRect();
            ScaleRect(r, kWhole, path_.horizontal_scale, kWhole, path_.vertical_scale);
            return r;
        }

    private:
        EGraphicsPath& path_;
        int32_t start_;
        uint16_t flags_;
        EOBJDATA covered_;
    };

    EGraphicsPath& path_;
    EGraphicsContext& context_ = GetGraphicsContext();
    std::deque<Level> levels_;
};

}  // namespace

void EGraphicsPath::ProcessPath(EFLOAT x, EFLOAT y, bool draw) { process(x, y, draw, true); }

void EGraphicsPath::process(float x, float y, bool draw, bool counts) {
    const GState& state = GState::CurGState;
    horizontal_scale = hundredths(state.horizontal_scaling);
    vertical_scale = hundredths(state.vertical_scaling);
    origin = {x, y};

    EOBJDATA all;
    all.StartOrvenaObject(kObjectShape);
    {
        std::optional<MeasureScope> measure;
        if (!draw) measure.emplace();
        Painter painter(*this);
        WalkPath(*this, painter);
    }
    all.EndOrvenaObject(counts);
    bounds = all.GetBoundRect();
    ScaleRect(bounds, kWhole, horizontal_scale, kWhole, vertical_scale);
    if (IsEmpty(bounds)) bounds = {to_ofix(x), to_ofix(y), to_ofix(x), to_ofix(y)};
}

void EGraphicsPath::GroupPath() {
    process(origin.x, origin.y, false, false);
    const int32_t n = CountShapeInstructions();
    if (InsertPathInst(n, {.code = kPathGroupEnd}) < 0) return;
    if (InsertPathInst(0, {.code = kPathGroup, .count = kPathStartValues}) < 0) return DeletePathInst(n);
    std::ranges::copy(start_values(0, 0, {}, kPathFullScale, kPathFullScale), GetPathData(0));
    Set_st_startGroupOrObject(0, bounds);
}

ERECT drawshape(OVPU x, OVPU y, int16_t shape, const SHAPEDEF* definition, bool draw,
                int32_t horizontal_percent, int32_t vertical_percent) {
    EGraphicsPath path;
    if (!(definition ? path.LoadShape(*definition) : path.LoadShape(shape))) return {};
    const ESCALING scaling;
    GState& state = GState::CurGState;
    const auto of = [](float scaling, int32_t percent) { return scaled(hundredths(scaling), percent, 100); };
    const float horizontal = state.horizontal_scaling, vertical = state.vertical_scaling;
    state.SetOrvenaScaling(of(horizontal, horizontal_percent), of(vertical, vertical_percent), false);
    // It stays where it is on the page.
    const auto kept = [](OVPU v, float before, float now) {
        return EFLOAT(now == 0 ? float(v) : v.value * before / now);
    };
    path.ProcessPath(kept(x, horizontal, state.horizontal_scaling), kept(y, vertical, state.vertical_scaling),
                     draw);
    return GetRectOVPU(path.bounds);
}
