#include <algorithm>

#include "engine/layout/pages/page_layout.h"
#include "engine/layout/passes/measure_pass.h"
#include "engine/layout/spacing/leads.h"
#include "engine/layout/spacing/measure_metrics.h"
#include "engine/reports/cell.h"
#include "engine/reports/drawn_system.h"
#include "engine/reports/page.h"
#include "engine/score/frames/cells.h"
#include "engine/score/measures/measure_rests.h"
#include "engine/score/pages/separations.h"
#include "engine/score/pages/systems.h"
#include "engine/score/pitch/clefs.h"
#include "engine/score/pitch/key.h"
#include "engine/store/options/option_variables.h"

// Where the measures and cells of a system stand.

namespace {

bool is_on_page(const SSYSINFO& system) { return system.page && system.page->number > 0; }

// Only pages show several measures as one rest.
MULTIMEASREST long_rest_at(const SSYSINFO& system, int16_t measure) {
    MULTIMEASREST rest;
    if (!is_on_page(system) || !rest.Load(measure)) rest.endMeasure = 0;
    rest.endMeasure = std::min(rest.endMeasure, system.tracker.endMeasure);
    return rest;
}

// All but its places.
MEASUREPASS pass_of(const SSYSINFO& system, int16_t measure) {
    const SSYSTRACKER& tracker = system.tracker;
    MEASUREPASS pass;
    pass.measure = measure;
    pass.lastMeasure = int16_t(std::max<int>(measure, long_rest_at(system, measure).endMeasure - 1));
    pass.record.LoadMSPEC(measure);
    pass.stretch = std::max(tracker.stretch, 1);
    pass.atStart = measure == tracker.firstMeasure;
    pass.atEnd = pass.lastMeasure + 1 >= tracker.endMeasure;
    if (pass.atStart) pass.splitStart = tracker.firstFrom;
    if (pass.atEnd) pass.splitEnd = tracker.lastUpTo;
    return pass;
}

OVPU unstretched_width(const SSYSINFO& system, const MEASUREPASS& pass) {
    if (const MULTIMEASREST rest = long_rest_at(system, pass.measure); rest.endMeasure) return rest.width();
    const OVPU whole = OVPU(pass.record.width > 0 ? pass.record.width : kWidthOfNewMeasure);
    const OVPU end = pass.is_cut() ? pass.splitEnd : whole;
    if (!pass.is_continued()) return end;
    return std::max(end - pass.splitStart + OVPU(GetFrontMusicSepar(DefMusSepar, pass.record)), OVPU(1));
}

// What rounding left over goes into the last measure, so that a full line ends at the margin.
void meet_margin(const SSYSINFO& system, std::vector<MEASUREPASS>& passes) {
    const SSYSTRACKER& tracker = system.tracker;
    MEASUREPASS& last = passes.back();
    const OVPU margin = tracker.left + GetSystemWidth(SSPEC(tracker.system), system.page->record);
    const OVPU rest =
        margin - last.right() - (last.is_cut() ? OVPU() : GetTailWidth(system, tracker.endMeasure));
    if (std::abs(rest.value) <= int32_t(passes.size())) last.width += rest;
}

void add_signatures(IMTRACKER& cell, const StaffSigns& signs, int16_t percent) {
    const auto placed = [&](ERECT r, OVPU x) {
        const OVPU left = cell.barlineX + x;
        return ERECT{left + scaled(r.left, percent, 100), cell.referenceY + r.top,
                     left + scaled(r.right, percent, 100), cell.referenceY + r.bottom};
    };
    if (signs.keyRect != ERECT()) cell.flags |= kCellHasKey, cell.keyRect = placed(signs.keyRect, signs.keyX);
    if (signs.metreRect != ERECT())
        cell.flags |= kCellHasMetre, cell.metreRect = placed(signs.metreRect, signs.metreX);
}

IMTRACKER cell_of(const SSYSTRACKER& tracker, const IMTSTAFFINFO& staff, const MEASUREPASS& pass,
                  const Lead& lead) {
    STAFFSPEC definition = staff.definition;
    definition.ReloadStaffSpec(pass.measure, 0);
    const GFHOLD record(staff.record.staff, pass.measure);

    IMTRACKER cell;
    cell.system = tracker.system, cell.staffList = tracker.staffList;
    cell.slot = staff.slot, cell.staff = staff.record.staff, cell.measure = pass.measure;
    cell.trackType = staff.record.GetIUTrackType();
    cell.x = pass.left, cell.width = pass.width, cell.barlineX = pass.barlineX;
    cell.systemScale = tracker.systemScale;
    cell.staffScale = scaled(tracker.systemScale, staff.percent, 100);
    cell.stretch = pass.stretch;
    cell.pageOffset = tracker.top;
    cell.referenceY = scaled(tracker.top + staff.record.separation, 100, staff.percent);
    cell.topLine = definition.GetStaffTopOVPU(cell.referenceY);
    cell.bottomLine = definition.GetStaffBottomOVPU(cell.referenceY);
    cell.lineSpacing = definition.GetLineSpacingOFIX();
    cell.splitStart = pass.splitStart, cell.splitEnd = pass.splitEnd;
    cell.tablature = definition.is_tablature();
    cell.clef = GetTransposedClef(cell.staff, cell.measure, 0, nullptr, &definition);
    cell.keyValue = GetKeySig(cell.staff, cell.measure, true, nullptr, &pass.record, &definition);
    if (pass.atStart) cell.flags |= kCellStartsSystem | kCellDrawnAtStart;
    if (pass.is_continued() || pass.is_cut()) cell.flags |= kCellIsSplit;
    if (definition.has(kStaffIsHidden)) cell.flags |= kCellDrawsNothing;
    if (record.flags & kMirrorCell) cell.flags |= kCellShowsMirrors;
    if (const StaffSigns* signs = lead.of_slot(staff.slot)) add_signatures(cell, *signs, staff.percent);
    return cell;
}

void file_cells(SSYSINFO& system, const MEASUREPASS& pass, const Lead& lead) {
    for (IMTSTAFFINFO& staff : system.staves) {
        const IMTREPORT* filed = system.page->AddIMT(cell_of(system.tracker, staff, pass, lead));
        if (filed && pass.atStart)
            staff.top = filed->cell.hard.topLine, staff.bottom = filed->cell.hard.bottom;
    }
}

}  // namespace

std::vector<ShownStaff> ShownStaves(const SSYSINFO& system, int16_t measure) {
    std::vector<ShownStaff> shown;
    shown.reserve(size_t(system.staves.count()));
    for (const IMTSTAFFINFO& staff : system.staves) {
        if (staff.record.GetIUTrackType() != kStaffTrack || !staff.definition.staffNumber) continue;
        shown.push_back({staff.record.staff, staff.slot, staff.percent,
                         system.tracker.top + staff.record.separation, staff.definition});
        shown.back().definition.ReloadStaffSpec(measure, 0);
        if (shown.back().definition.has(kStaffIsHidden)) shown.pop_back();
    }
    for (ShownStaff& staff : shown) staff.markSlot = staff.slot;
    if (const int16_t top = GetTopSlot(system.tracker.staffList); !shown.empty() && shown[0].slot > top) {
        const STAFFSPEC hidden(GetInstFromIUSlot(system.tracker.staffList, top), measure, 0);
        shown[0].markSlot = top;
        shown[0].definition.staffOptions &=
            hidden.staffOptions | ~(kStaffHidesMeasureNumbers | kStaffRepeatsOnlyForced);
    }
    return shown;
}

std::vector<MEASUREPASS> PlaceMeasures(SSYSINFO& system, OVPU limit) {
    SSYSTRACKER& tracker = system.tracker;
    tracker.endMeasure = std::min(tracker.endMeasure, int16_t(CountMeasures() + 1));
    std::vector<MEASUREPASS> passes;
    std::vector<Lead> leads;
    OVPU x = tracker.left;
    for (int16_t m = std::max<int16_t>(tracker.firstMeasure, 1); m < tracker.endMeasure;) {
        MEASUREPASS& pass = passes.emplace_back(pass_of(system, m));
        const Lead& lead = leads.emplace_back(MeasureLead(system, m, lead_place(pass)));
        pass.barlineX = x;
        pass.left = x + lead.width;
        pass.width = scaled(unstretched_width(system, pass), pass.stretch, 10000);
        for (const StaffSigns& signs : lead.staves)
            if (signs.metreRect != ERECT()) pass.metreX = x + signs.metreX + signs.metreRect.left;
        x = pass.right();
        m = int16_t(pass.lastMeasure + 1);
        // A page holds no more cells than their indexes can count.
        const bool full = (passes.size() + 1) * size_t(system.staves.count()) >= INT16_MAX;
        if (x > limit || full) tracker.endMeasure = m, pass.atEnd = true;
    }
    if (passes.empty()) return passes;
    if (is_on_page(system)) meet_margin(system, passes);
    tracker.origin = passes.front().left;
    tracker.width = passes.back().right() - tracker.left;
    for (size_t i = 0; system.page && i < passes.size(); ++i) file_cells(system, passes[i], leads[i]);
    return passes;
}

MEASUREPASS PassOfCell(const SSYSINFO& system, const IMTRACKER& cell) {
    MEASUREPASS pass = pass_of(system, cell.measure);
    pass.staff = cell.staff;
    pass.barlineX = cell.barlineX, pass.left = cell.x, pass.width = cell.width;
    if (cell.flags & kCellHasMetre) pass.metreX = cell.metreRect.left;
    return pass;
}
