#include "engine/graphics/paths/arrowheads.h"

#include <algorithm>
#include <utility>

#include "engine/graphics/contexts/bounds.h"
#include "engine/graphics/contexts/context.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/contexts/scaling.h"
#include "engine/graphics/paths/curves.h"
#include "engine/graphics/paths/shape_path.h"

namespace {

constexpr double kBackOff = 12;  // OVPU, from the tip to where the line ends

bool drawing = false;

struct DrawingScope {
    DrawingScope() { drawing = true; }
    ~DrawingScope() { drawing = false; }
};

bool is_arrow(LINECAP_TYPE type, int32_t value) {
    return (type == kCapArrow || type == kCapCustomArrow) && value != 0;
}

// Arrowheads keep their form where the page is stretched. Lengths and angles are those of a page with the
// document's scaling in both directions.
class EvenPage {
public:
    DPOINT to(DPOINT p) const { return {p.x * x_, p.y * y_}; }
    DPOINT back(DPOINT p) const { return {p.x / x_, p.y / y_}; }

private:
    static double ratio(float scaling) {
        const float document = GState::CurGState.document_scaling;
        return scaling == 0 || document == 0 ? 1 : double(scaling) / document;
    }
    double x_ = ratio(GState::CurGState.horizontal_scaling);
    double y_ = ratio(GState::CurGState.vertical_scaling);
};

bool build(EGraphicsPath& head, LINECAP_TYPE type, int32_t value, const EROTATION& direction) {
    if (type == kCapArrow) return head.BuildPresetArrowPath(value, 0, 0, direction);
    const EGraphicsPath shape(saturated<int16_t>(value));
    if (shape.CountShapeInstructions() == 0) return false;
    head.SetPathFloat(true);
    head.Append_st_startgroup(0, 0, direction);
    head.AppendPath(shape);
    head.Append_st_endgroup();
    head.Append_End();
    return true;
}

// On the even page.
void draw_head(LINECAP_TYPE type, int32_t value, DPOINT from, DPOINT tip) {
    if (!is_arrow(type, value) || GState::CurGState.bounds_only) return;
    EGraphicsPath head;
    if (!build(head, type, value, EROTATION(tip.y - from.y, tip.x - from.x))) return;
    const ESCALING scaling;
    const float document = GState::CurGState.document_scaling;
    GState::CurGState.SetOrvenaScaling_Float(document, document, false);
    const DrawingScope scope;
    head.ProcessPath(tip.x, tip.y, true);
}

void cut_start(LBezier& line) {
    double length = kBackOff;
    LBezier tip;
    line.TSplit(tip, line.TAtLength(length, 0.05));
}

}  // namespace

bool WillDoArrowHead() {
    const LINECAP& caps = GetGraphicsContext().pen.caps;
    return !drawing && (is_arrow(caps.start, caps.start_value) || is_arrow(caps.end, caps.end_value));
}

void DrawArrowHeads(const DPOINT* p, const std::function<void(const DPOINT*)>& draw_line) {
    const SuspendObjects none;
    const LINECAP caps = GetGraphicsContext().pen.caps;
    const EvenPage page;
    LBezier line;
    std::transform(p, p + 4, line.points, [&](DPOINT q) { return page.to(q); });
    if (is_arrow(caps.start, caps.start_value)) cut_start(line);
    if (is_arrow(caps.end, caps.end_value)) {
        std::ranges::reverse(line.points);
        cut_start(line);
        std::ranges::reverse(line.points);
    }
    DPOINT rest[4];
    std::ranges::transform(line.points, rest, [&](DPOINT q) { return page.back(q); });
    if (rest[0] != rest[3]) draw_line(rest);
    draw_head(caps.start, caps.start_value, line.points[0], page.to(p[0]));
    draw_head(caps.end, caps.end_value, line.points[3], page.to(p[3]));
}
