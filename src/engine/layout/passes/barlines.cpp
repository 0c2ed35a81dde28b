#include "engine/layout/passes/barlines.h"

#include <algorithm>
#include <vector>

#include "engine/graphics/contexts/context.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/contexts/paint.h"
#include "engine/graphics/paths/shape_records.h"
#include "engine/layout/passes/cell_pass.h"
#include "engine/layout/passes/repeat_bars.h"
#include "engine/layout/spacing/leads.h"
#include "engine/records/far_limits.h"
#include "engine/reports/drawn_system.h"
#include "engine/reports/page.h"
#include "engine/store/options/option_variables.h"

namespace {

// How a bar looks on one staff, or in one gap.
struct Look {
    Barline kind = kNoBarline;
    uint16_t shape = 0;
    bool repeat = false;
    bool operator==(const Look&) const = default;
};

// Pieces of a bar that look alike and touch.
struct Run {
    Look look;
    OFIX top, bottom;
    int16_t firstStaff, lastStaff;
};

Look look_of(const Bar& bar, const NEWGROUP* own, bool shows_repeats) {
    if (bar.is_repeat() && shows_repeats) return {.repeat = true};
    if (own && bar.ofGroups) return {own->barline(), own->GetCustomBarShape()};
    return {bar.kind, bar.shape};
}

OFIX top_of(const ShownStaff& staff) {
    return staff.definition.GetBarlineTopOFIX(staff.reference, staff.percent);
}
OFIX bottom_of(const ShownStaff& staff) {
    return staff.definition.GetBarlineBottomOFIX(staff.reference, staff.percent);
}
bool shows_repeats(const ShownStaff& staff) { return !staff.definition.has(kStaffNoRepeatBars); }

std::vector<Run> runs_of(const GroupBarlines& groups, std::span<const ShownStaff> staves, const Bar& bar) {
    std::vector<Run> runs;
    const auto add = [&runs](const Run& piece) {
        if (!runs.empty() && runs.back().look == piece.look && runs.back().bottom == piece.top)
            runs.back().bottom = piece.bottom, runs.back().lastStaff = piece.lastStaff;
        else
            runs.push_back(piece);
    };
    const ShownStaff* above = nullptr;
    for (const ShownStaff& staff : staves) {
        if (above && groups.cross_gap(above->slot, staff.slot))
            add({look_of(bar, groups.own_kind(above->slot, staff.slot),
                         shows_repeats(*above) && shows_repeats(staff)),
                 bottom_of(*above), top_of(staff), above->staff, staff.staff});
        const Look look = look_of(bar, groups.own_kind(staff.slot), shows_repeats(staff));
        if (groups.stand_on_staff(staff.slot) && (look.repeat || !staff.definition.has(kStaffNoBarlines)))
            add({look, top_of(staff), bottom_of(staff), staff.staff, staff.staff});
        above = &staff;
    }
    return runs;
}

// What a drawing covers.
template <class Draw>
EBOUNDRECT bounds_of(Draw draw) {
    EOBJDATA drawn;
    drawn.StartOrvenaObject(kObjectRepeat);
    draw();
    drawn.EndOrvenaObject();
    return drawn.GetBoundRect();
}

void draw_repeat_run(const SSYSINFO& system, const Run& run, const Bar& bar, OVPU x, uint32_t object) {
    Group_Repeat_Object report;
    report.bounds = bounds_of([&] { DrawRepeatBar(bar, x, run.top, run.bottom, kDrawSign); });
    if (!system.page || run.firstStaff == run.lastStaff) return;
    report.objectID = object;
    report.firstStaff = run.firstStaff, report.lastStaff = run.lastStaff;
    for (const Repeat_Object_Type type : {kBackwardRepeatObject, kForwardRepeatObject}) {
        report.type = type;
        report.measure = type == kBackwardRepeatObject ? bar.backward : bar.forward;
        if (report.measure) system.page->spanning.AddItem(report);
    }
}

// The dots on one side of a bar that reaches from `left` to `right`. Their report takes its lines in.
void draw_dots(const SSYSINFO& system, const ShownStaff& staff, Repeat_Object_Type side, int16_t measure,
               OVPU left, OVPU right, uint32_t object) {
    if (!measure) return;
    Repeat_Object report(side, 0, false);
    report.objectID = object;
    report.bounds = bounds_of([&] {
        UpdateOrvenaObject(top_of(staff), left, bottom_of(staff), right);
        const StaffScale scale(system, staff);
        const bool forward = side == kForwardRepeatObject;
        DrawRepeatDots(staff.definition, forward, scale.own(forward ? right : left),
                       scale.own(staff.reference));
    });
    if (IMTREPORT* cell = FindCell(system, staff.staff, measure)) cell->attached.AddItem(report);
}

OVPU rounded_up(OFIX width) { return OVPU((within_limits(width).value + 63) / 64); }

// Inside a system the others have no effect.
bool replaces_barline(Barline left) {
    return left != kNoBarline && left != kNormalBarline && left != kDocumentBarline;
}

}  // namespace

OFIX DrawBarLine(OFIX left, OFIX width, OFIX top, OFIX bottom, SignMode mode, bool dashed) {
    width = std::max(width, OFIX());
    if (mode == kMeasureSign) {
        UpdateOrvenaObject(top, left, bottom, left + width);
    } else if (width > 0) {
        const SAVEPEN pen;
        const AntialiasScope edges(GetAntiAliasBarlines());
        EGraphicsContext& context = GetGraphicsContext();
        context.CreateOrvenaPen(kPenWithDocument, width, dashed ? float(DefBarlineDashOn) : 0,
                                dashed ? float(DefBarlineDashOff) : 0);
        context.EGC_VerticalLine(left + width / 2, top, bottom);
    }
    return left + width;
}

OFIX drawbarline(Barline kind, OVPU x, OFIX top, OFIX bottom, uint16_t shape, SignMode mode, OFIX thin) {
    if (kind == kNoBarline) return 0;
    if (top < bottom) std::swap(top, bottom);
    if (kind == kCustomBarline) {
        const ERECT drawn = drawshape(x, to_ovpu(top), int16_t(shape), nullptr, mode == kDrawSign);
        if (drawn.right > drawn.left) return drawn.right - drawn.left;
    }
    if (thin == 0) thin = DefBarlineWidth;
    const auto line = [&](OFIX left, OFIX width) {
        return DrawBarLine(left, width, top, bottom, mode, kind == kDashedBarline);
    };
    OFIX end = line(x, kind == kThickBarline ? DefThickBarlineWidth : thin);
    if (kind == kDoubleBarline) end = line(end + std::max(DefDoubleBarlineSpace, OFIX()), thin);
    if (kind == kFinalBarline) end = line(end + std::max(DefFinalBarlineSpace, OFIX()), DefThickBarlineWidth);
    return end - OFIX(x);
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

Bar BarBehind(const SSYSINFO& system, int16_t measure, bool ends_system) {
    Bar bar{.ofGroups = true};
    bar.kind = GetBarlineKind(measure, ends_system, &bar.shape);
    if (MSPEC(measure).HasBackwardRepeatBar() && ShowsRepeatBars(system, measure)) bar.backward = measure;
    if (ends_system) return bar;

    const MSPEC next(int16_t(measure + 1));
    if (const Barline left = next.GetBarline(true); replaces_barline(left))
        bar.kind = left, bar.shape = next.leftBarShape;
    if (next.HasForwardRepeatBar() && ShowsRepeatBars(system, next.measure) &&
        !ShowsChanges(system, next.measure))
        bar.forward = next.measure;
    return bar;
}

Bar BarAtStart(const SSYSINFO& system, int16_t measure, bool continued) {
    const MSPEC record(measure);
    const Barline own = continued ? kDocumentBarline : record.GetBarline(true);
    if (own != kDocumentBarline) return {own, record.leftBarShape};
    if (!(ShownStaves(system, measure).size() > 1 ? doLEFTLINEmult : doLEFTLINEsingle)) return {};
    if (doLEFTLINEprevstyle && measure > 1 && !continued) {
        const MSPEC before(int16_t(measure - 1));
        if (before.GetBarline(false) != kFinalBarline) return {before.GetBarline(false), before.barShape};
    }
    return {kNormalBarline};
}

OVPU GetBarWidth(const SSYSINFO& system, const Bar& bar) {
    const SuspendObjects only_measured;
    if (bar.is_repeat()) return rounded_up(DrawRepeatBar(bar, 0, 0, 0, kMeasureSign));
    OFIX width;
    Look measured;
    for (const IMTSTAFFINFO& staff : system.staves) {
        const Look look = look_of(bar, system.groups.own_kind(staff.slot), false);
        if (look != std::exchange(measured, look))
            width = std::max(width, drawbarline(look.kind, 0, 0, 0, look.shape, kMeasureSign));
    }
    return rounded_up(width);
}

void DrawMeasureBarlines(const SSYSINFO& system, std::span<const ShownStaff> staves, const Bar& bar, OVPU x) {
    const std::vector<Run> runs = runs_of(system.groups, staves, bar);
    for (const Run& run : runs) drawbarline(run.look.kind, x, run.top, run.bottom, run.look.shape, kDrawSign);
    if (!bar.is_repeat()) return;

    const OBJECT_MARKER_ADDER mark(DLOBJ_REPEAT_BARLINE);
    for (const Run& run : runs)
        if (run.look.repeat) draw_repeat_run(system, run, bar, x, mark.id());
    const OVPU right = x + GetBarWidth(system, bar);
    for (const ShownStaff& staff : staves) {
        if (!shows_repeats(staff)) continue;
        draw_dots(system, staff, kBackwardRepeatObject, bar.backward, x, right, mark.id());
        draw_dots(system, staff, kForwardRepeatObject, bar.forward, x, right, mark.id());
    }
}

void DrawLeftBarline(const SSYSINFO& system, std::span<const ShownStaff> staves, const MEASUREPASS& pass) {
    if (staves.empty()) return;
    const Bar bar = BarAtStart(system, pass.measure, pass.is_continued());
    drawbarline(bar.kind, pass.barlineX, top_of(staves.front()), bottom_of(staves.back()), bar.shape,
                kDrawSign);
}

void FirstMeasLeftBarline() {
    MSPEC first;
    if (!first.LoadMSPEC(1) || first.GetBarline(true) > kNormalBarline) return;
    first.SetBarline(true, kDocumentBarline);
    first.SaveMSPEC();
}
