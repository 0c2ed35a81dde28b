#include "engine/layout/clef_changes.h"

#include "engine/engraving/signs.h"
#include "engine/graphics/bounds.h"
#include "engine/graphics/object_marks.h"
#include "engine/layout/drawing.h"
#include "engine/layout/spacing.h"
#include "engine/records/clef_chart.h"
#include "engine/records/region.h"
#include "engine/reports/cell.h"
#include "engine/reports/drawn_system.h"
#include "engine/score/beat_chart.h"
#include "engine/score/cells.h"
#include "engine/score/measure.h"
#include "engine/score/separations.h"
#include "engine/score/staff.h"
#include "engine/store/option_variables.h"

namespace {

constexpr OVPU kBeforeBarline = 6;

int16_t size_of(CLEFMODE mode, int16_t percent) {
    return mode == kClefAlwaysOwnSize && percent > 0 ? percent : uEMCPERCENT;
}

// What the next measure begins with, when it is another one than here.
bool find_next_clef(int16_t staff, int16_t measure, const STAFFSPEC& definition, const GFHOLD& here,
                    ClefChange& change) {
    GFHOLD next;
    if (!next.LoadGFHOLD(staff, int16_t(measure + 1))) return false;
    const bool plain = !((next.flags | here.flags) & (kCellHasClefList | kCellClefMode1 | kCellClefMode2));
    if (plain && next.clef == here.clef) return false;
    ClefLook look;
    const int16_t now = GetTransposedClef(staff, measure, kMeasureEnd, nullptr, &definition, nullptr, &here);
    change.time = kMeasureEnd;
    change.clef = GetTransposedClef(staff, int16_t(measure + 1), 0, nullptr, &definition, &look, &next);
    change.percent = size_of(look.mode, look.percent);
    return !look.hidden && (change.clef != now || look.mode != kClefWhenChanged);
}

}  // namespace

std::vector<ClefChange> FindClefChanges(int16_t staff, int16_t measure, const STAFFSPEC& definition,
                                        const GFHOLD& cell) {
    std::vector<ClefChange> changes;
    if (definition.has(kStaffHidesClefs)) return changes;
    if (cell.flags & kCellHasClefList && !definition.DoTransposedClef()) {
        CLEFENUM before, stored;
        cell.GetMidMeasureClef(0, &before);
        for (int16_t i = 1; cell.GetMidMeasureClef(i, &stored); ++i, before = stored) {
            if (stored.flags & kClefChangeHidden) continue;
            if (stored.clef == before.clef && stored.GetClefMode() == kClefWhenChanged) continue;
            changes.push_back({ODU(stored.position), stored.clef,
                               size_of(stored.GetClefMode(), stored.percent), i,
                               OVPU(stored.horzOffset - CLEFENUM::kPlace),
                               stored.flags & kClefChangeHasHeight ? OVPU(stored.vertOffset) : OVPU()});
        }
    }
    if (ClefChange next; find_next_clef(staff, measure, definition, cell, next)) changes.push_back(next);
    return changes;
}

void DrawClefChanges(const IMTSTAFFINFO& staff, const MEASUREPASS& pass, OVPU y, bool ends_system,
                     IMTREPORT* report) {
    const int16_t number = staff.record.staff;
    const GFHOLD cell(number, pass.measure);
    const MSPEC record(pass.measure);
    const OVPU front(GetFrontMusicSepar(DefMusSepar, record)), back(GetBackMusicSepar(DefMusSepar, record));
    for (const ClefChange& change : FindClefChanges(number, pass.measure, staff.definition, cell)) {
        const bool of_next = change.time == kMeasureEnd;
        if (of_next && ends_system && !(gCautionaryChanges & kCautionaryClef)) continue;
        OVPU right = pass.left + pass.width - kBeforeBarline;
        if (!of_next)
            right = pass.left +
                    OduToOvpuExt(pass.measure, change.time, record.positioning(), pass.width - front - back,
                                 record.GetMeasureDuration(), front, 0) +
                    ClefOffset(number, pass.measure, change.time) + uEMCPOSADD + change.horzOffset;

        const OBJECT_MARKER_ADDER mark(DLOBJ_CLEF);
        EOBJDATA drawn;
        drawn.StartOrvenaObject(kObjectClef);
        drawclef(ClefChart[size_t(change.clef)], right - GetClefChangeWidth(change.clef, change.percent),
                 y + change.vertOffset, change.percent, staff.definition.GetLineSpacing(), kDrawSign);
        drawn.EndOrvenaObject();
        if (!report) continue;
        Clef_Object filed;
        filed.bounds = drawn.GetBoundRect();
        filed.objectID = mark.id();
        filed.item = change.index;
        filed.midMeasure = !of_next;
        if (of_next) filed.ownerMeasure = int16_t(pass.measure + 1);
        report->attached.AddItem(filed);
    }
}
