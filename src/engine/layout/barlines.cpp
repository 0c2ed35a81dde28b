#include "engine/layout/barlines.h"

#include <algorithm>

#include "engine/graphics/context.h"
#include "engine/graphics/gstate.h"
#include "engine/graphics/scaling.h"
#include "engine/graphics/shape_records.h"
#include "engine/reports/drawn_system.h"
#include "engine/score/measure.h"
#include "engine/store/option_variables.h"

namespace {

void draw_line(OFIX left, OFIX width, OFIX top, OFIX bottom, bool dashed) {
    const SAVEPEN pen;
    EGraphicsContext& context = GetGraphicsContext();
    context.CreateOrvenaPen(kPenWithDocument, width, dashed ? float(DefBarlineDashOn) : 0,
                            dashed ? float(DefBarlineDashOff) : 0);
    context.EGC_VerticalLine(left + width / 2, top, bottom);
}

}  // namespace

OFIX drawbarline(Barline kind, OVPU x, OFIX top, OFIX bottom, uint16_t shape, SignMode mode) {
    if (kind == kNoBarline) return 0;
    if (top < bottom) std::swap(top, bottom);
    if (kind == kCustomBarline) {
        const ERECT drawn = drawshape(x, to_ovpu(top), int16_t(shape), nullptr, mode == kDrawSign);
        if (drawn.right > drawn.left) return drawn.right - drawn.left;
    }
    const OFIX thin = DefBarlineWidth, thick = DefThickBarlineWidth;
    const auto line = [&](OFIX from, OFIX width) {
        if (mode == kDrawSign) draw_line(OFIX(x) + from, width, top, bottom, kind == kDashedBarline);
        return from + width;
    };
    switch (kind) {
        case kDoubleBarline:
            return line(line(0, thin) + DefDoubleBarlineSpace, thin);
        case kThickBarline:
            return line(0, thick);
        case kFinalBarline:
            return line(line(0, thin) + DefFinalBarlineSpace, thick);
        default:
            return line(0, thin);
    }
}

Barline GetBarlineKind(int16_t measure, bool ends_system, uint16_t* shape) {
    const MSPEC record(measure);
    if (shape) *shape = record.barShape;
    const Barline kind = record.GetBarline(false);
    if (kind != kNormalBarline) return kind;
    const bool ends_piece = measure == CountMeasures();
    if (ends_piece && doFinalOnLastMeas) return kFinalBarline;
    const bool shown = doBARLINES || (ends_system && doCloseSystem) || (ends_piece && doCloseFinal);
    return shown ? kNormalBarline : kNoBarline;
}

Barline GetLeftBarlineKind(const SSYSINFO& system, int16_t measure) {
    const Barline kind = MSPEC(measure).GetBarline(true);
    if (kind != kDocumentBarline) return kind;
    const auto visible = std::ranges::count(system.staves, false, &IMTSTAFFINFO::hidden);
    return (visible > 1 ? doLEFTLINEmult : doLEFTLINEsingle) ? kNormalBarline : kNoBarline;
}

void DrawMeasureBarlines(const SSYSINFO& system, int16_t measure, bool left, OVPU x) {
    uint16_t shape = 0;
    const bool ends_system = measure + 1 == system.tracker.endMeasure;
    const Barline kind =
        left ? GetLeftBarlineKind(system, measure) : GetBarlineKind(measure, ends_system, &shape);
    OFIX top = OFIX::min(), bottom = OFIX::max();
    for (const IMTSTAFFINFO& staff : system.staves) {
        if (staff.hidden || (!left && staff.definition.has(kStaffNoBarlines))) continue;
        const OVPU reference = system.tracker.top + staff.record.separation;
        const OFIX own_top = staff.definition.GetBarlineTopOFIX(reference, 100);
        const OFIX own_bottom = staff.definition.GetBarlineBottomOFIX(reference, 100);
        if (!left) drawbarline(kind, x, own_top, own_bottom, shape, kDrawSign);
        top = std::max(top, own_top), bottom = std::min(bottom, own_bottom);
    }
    if (left && top > bottom) drawbarline(kind, x, top, bottom, shape, kDrawSign);
}
