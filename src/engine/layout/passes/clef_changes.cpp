#include "engine/layout/passes/clef_changes.h"

#include "engine/engraving/signs/signs.h"
#include "engine/layout/passes/cell_pass.h"
#include "engine/layout/passes/repeat_bars.h"
#include "engine/layout/spacing/spacing.h"
#include "engine/records/clef_chart.h"
#include "engine/records/region.h"
#include "engine/score/frames/cells.h"
#include "engine/score/staves/staff.h"
#include "engine/store/options/option_variables.h"

namespace {

constexpr OVPU kBeforeBarline = 6;

int16_t size_of(CLEFMODE mode, int16_t percent) {
    return mode == kClefAlwaysOwnSize && percent > 0 ? percent : uEMCPERCENT;
}

// What the next measure begins with, when it is another one than here. A long rest shows no clef but that in
// force at its start.
bool find_next_clef(int16_t staff, int16_t measure, const STAFFSPEC& definition, const GFHOLD& here,
                    int16_t rest_start, ShownClef& change) {
    GFHOLD next;
    if (!next.LoadGFHOLD(staff, int16_t(measure + 1))) return false;
    const bool plain = !((next.flags | here.flags) & (kCellHasClefList | kCellClefMode1 | kCellClefMode2));
    if (plain && next.clef == here.clef && GFHOLD::ExistGFHOLD(staff, measure) && !rest_start) return false;
    ClefLook look;
    const int16_t now = rest_start ? GetTransposedClef(staff, rest_start, 0, nullptr, &definition)
                                   : GetTransposedClef(staff, measure, kMeasureEnd, nullptr, &definition);
    change.time = kMeasureEnd;
    change.clef = GetTransposedClef(staff, int16_t(measure + 1), 0, nullptr, &definition, &look, &next);
    change.percent = size_of(look.mode, look.percent);
    return !look.hidden && (change.clef != now || look.mode != kClefWhenChanged);
}

std::vector<ShownClef> clefs_in(const CellPass& cell) {
    const int16_t last = cell.pass.lastMeasure;
    return FindClefChanges(cell.staff, last, cell.definition, GFHOLD(cell.staff, last),
                           cell.pass.is_long_rest() ? cell.pass.measure : int16_t(0));
}

OVPU end_of_next_clef(const CellPass& cell) {
    return cell.right - GetRoomOfBackwardDots(cell.pass.lastMeasure, cell.definition) - kBeforeBarline;
}

}  // namespace

std::vector<ShownClef> FindClefChanges(int16_t staff, int16_t measure, const STAFFSPEC& definition,
                                       const GFHOLD& cell, int16_t rest_start) {
    std::vector<ShownClef> changes;
    if (definition.has(kStaffHidesClefs)) return changes;
    if (cell.flags & kCellHasClefList && !definition.DoTransposedClef() && !rest_start) {
        CLEFENUM before, stored;
        cell.GetMidMeasureClef(0, &before);
        for (int16_t i = 1; cell.GetMidMeasureClef(i, &stored); ++i, before = stored) {
            if (stored.flags & kClefChangeHidden) continue;
            if (stored.clef == before.clef && stored.GetClefMode() == kClefWhenChanged) continue;
            const int16_t clef = GetCurrentClef(staff, measure, 0, &definition, i, nullptr, nullptr, &cell);
            changes.push_back({ODU(stored.position), clef, size_of(stored.GetClefMode(), stored.percent), i,
                               OVPU(stored.horzOffset - CLEFENUM::kPlace),
                               stored.flags & kClefChangeHasHeight ? OVPU(stored.vertOffset) : OVPU()});
        }
    }
    if (ShownClef next; find_next_clef(staff, measure, definition, cell, rest_start, next))
        changes.push_back(next);
    return changes;
}

OVPU GetFreeRightEnd(const CellPass& cell) {
    const std::vector<ShownClef> changes = clefs_in(cell);
    if (changes.empty() || changes.back().time != kMeasureEnd) return cell.right;
    return end_of_next_clef(cell) - GetClefChangeWidth(changes.back().clef, changes.back().percent);
}

void DrawClefChanges(const CellPass& cell, bool of_next_measure) {
    const MEASUREPASS& pass = cell.pass;
    const int16_t measure = pass.lastMeasure;
    for (const ShownClef& change : clefs_in(cell)) {
        const bool of_next = change.time == kMeasureEnd;
        if (of_next ? !of_next_measure || pass.is_cut() : !cell.shows(change.time)) continue;
        if (of_next && pass.atEnd && !(gCautionaryChanges & kCautionaryClef)) continue;
        const OVPU right = of_next ? end_of_next_clef(cell)
                                   : cell.x_of(change.time) + ClefOffset(cell.staff, measure, change.time) +
                                         uEMCPOSADD + change.horzOffset;
        Clef_Object report;
        report.item = change.index;
        report.midMeasure = !of_next;
        if (of_next) report.ownerMeasure = int16_t(measure + 1);
        cell.file(Reported(report, DLOBJ_CLEF, kObjectClef, [&] {
            drawclef(ClefChart[size_t(change.clef)], right - GetClefChangeWidth(change.clef, change.percent),
                     cell.reference + change.vertOffset, change.percent, cell.definition.GetLineSpacing(),
                     kDrawSign);
        }));
    }
}
