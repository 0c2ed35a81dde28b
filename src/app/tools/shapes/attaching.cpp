// What the ends of a logged shape hang on.

#include <algorithm>

#include "app/tools/shapes/log_shape.h"
#include "engine/records/entry_flags.h"
#include "engine/records/region.h"
#include "engine/reports/find_cells.h"
#include "engine/reports/find_entries.h"
#include "engine/reports/hit_tests.h"
#include "engine/score/measures/beat_chart.h"
#include "engine/score/measures/measure.h"
#include "engine/score/pages/separations.h"
#include "engine/store/options/option_variables.h"

namespace {

// `x` counts from the start of the cell's music.
ODU time_within_cell(const IMTRACKER& cell, OVPU x, OVPU front) {
    if (cell.splitStart == 0 && cell.splitEnd == 0)
        return OvpuToOdu(cell.GetMusicWidth(), x, cell.staff, cell.measure, kFromMusicStart);
    if (cell.stretch) x = scaled(x, 10000, cell.stretch);
    if (cell.splitStart != 0) x += cell.splitStart - front;
    const OVPU music =
        OVPU(MSPEC(cell.measure).width) - front - OVPU(GetBackMusicSepar(DefMusSepar, cell.measure));
    return OvpuToOdu(music, x, cell.staff, cell.measure, kFromMusicStart);
}

}  // namespace

ODU IMTOvpuToODU(const IMTRACKER& cell, OVPU x, OVPU& overflow) {
    const OVPU front(GetFrontMusicSepar(DefMusSepar, cell.measure));
    const ODU first = cell.IMTStartODU(), last = std::max(first, cell.IMTEndODU());
    x -= cell.x;
    const ODU time = x <= cell.IMTOduToOvpu(first, false) ? first
                     : x >= cell.IMTOduToOvpu(last, false)
                         ? last
                         : std::clamp(time_within_cell(cell, x - front, front), first, last);
    overflow = x - cell.IMTOduToOvpu(time, false);
    return time;
}

std::optional<SS_ENTRY_ENDPT> FindEntryForShape(EHPOINT place, bool nearest, const SMARTSHAPE_TYPE& type) {
    const EHRECT spot{place.v, place.h, place.v, place.h};
    HitList entries, notes;
    if (!HitTestIMTReports(spot, kReportEntry, {}, kHitNotesOnly | (nearest ? kHitNearest : 0), entries))
        return {};
    const auto* entry = dynamic_cast<const ENTREPORT*>(entries[0].report());
    const IMTRACKER* cell = entries[0].cell();
    if (!entry || !entry->entnum || !cell) return {};
    SS_ENTRY_ENDPT found{cell->staff, cell->measure, entry->entnum};
    if (GetSmartShapeAttachability(type).notes &&
        HitTestNotes(spot, kHitNotesOnly | kHitNearest, *cell, *entry, notes))
        found.note = notes[0].report()->item;
    return found;
}

void LOGSHAPE::SetEntryEnd(ShapeSide side, const SS_ENTRY_ENDPT& entry) {
    side == kShapeStart ? shape().SetEntryStartPt(entry) : shape().SetEntryEndPt(entry);
}

bool LOGSHAPE::AutoEntryAttach() {
    const SS_ENTRY_ENDPT start = shape().GetEntryStartPt();
    const ENTREPORT* first =
        shape().is_on_entries() ? FindEntryReport(start.staff, start.measure, start.entry) : nullptr;
    if (!first) return false;
    const int note = std::max<int>(first->GetNoteOffset(start.note), 0);
    const EntryWalkFilter voice{start.staff, start.measure, int16_t(start.measure + 1), first->layer,
                                (first->entryFlags & kVoice2) != 0};
    bool begun = false;
    std::optional<SS_ENTRY_ENDPT> next;
    IterateEntryReports(voice, [&](const WalkedEntry& walked) {
        const ENTREPORT& entry = walked.report;
        if (!begun) return begun = entry.entnum == start.entry, true;
        if (entry.is_rest() || !entry.notes.count()) return !shape().has(kKindBendsNote);
        next = {start.staff, walked.cell.measure, entry.entnum};
        if (start.note) next->note = entry.notes[std::min(note, entry.notes.count() - 1)].item;
        return false;
    });
    if (!next) return false;
    SetEntryEnd(kShapeEnd, *next);
    return UpdateLogPartCode();
}

bool LOGSHAPE::CheckNewEntryAttach(const LOGSHAPE& before) {
    const auto stays = [&](ShapeSide side) {
        const SS_ENTRY_ENDPT now = segment.entry(side), was = before.segment.entry(side);
        return now.entry == was.entry && now.note == was.note;
    };
    if (!shape().is_on_entries() || std::ranges::all_of(kShapeSides, stays)) return false;
    for (const ShapeSide side : kShapeSides) term(side).adjustment = {}, term(side).controls = {};
    shape().controls = {};
    return true;
}

void LOGSHAPE::AdjustTermEntryOffset(ShapeSide side, EPOINT place) {
    const EPOINT anchor = points.ends[side].anchor.at;
    const bool on_syllable = shape().IsLyricBasedSmartShape() && !shape().IsLyricAndEntryBased();
    SSENDPTADJ& offset = term(side).adjustment;
    // Beside an entry it shrinks with the staff in both directions.
    offset.x = ShiftedOffset(
        0, on_syllable ? place.x - anchor.x : scaled(place.x - anchor.x, aspect.horizontal, aspect.vertical));
    offset.y = on_syllable ? int16_t(0) : ShiftedOffset(0, place.y - anchor.y);
    offset.flags.set_on(true);
    offset.flags.SetContext(endContexts[side]);
}

void LOGSHAPE::AdjustMeasAttachedTermPt(ShapeSide side, const StaffPoint& place, int16_t system) {
    SSTERMSEG& end = term(side);
    IMTRACKER cell;
    // What only rises or sinks keeps its time to the last unit: that is the same in all parts.
    const bool keeps_time = system == segment.system.system && place.at.x == points.ends[side].point.x &&
                            FindSysIMT(system, end.point.staff, end.point.measure, &cell) >= 0;
    if (!keeps_time && GetClosestIMT(place.device(), &cell, {end.point.staff, system, true}) < 0) return;
    const EPOINT in_cell = place.in(cell.GetStaffAspect());
    if (!keeps_time) {
        OVPU overflow;
        end.point = {cell.staff, cell.measure, IMTOvpuToODU(cell, in_cell.x, overflow).value};
        end.adjustment.x = ShiftedOffset(0, overflow);
    } else if (!end.adjustment.flags.is_on()) {
        end.adjustment.x = 0;
    }
    end.adjustment.y = ShiftedOffset(0, in_cell.y - cell.topLine);
    end.adjustment.flags = {};
    end.adjustment.flags.set_on(end.adjustment.x || end.adjustment.y);
}

bool LOGSHAPE::GetAttachmentRegion(TMXREGION& region) const {
    const SS_MEAS_ENDPT start = shape().GetMeasStartPt(), end = shape().GetMeasEndPt();
    IMTRACKER cell;
    if (!shape().is_on_measures() || FindInstIMT(start.staff, &cell) < 0) return false;
    region = {{cell.staffList, cell.slot, start.measure, start.position},
              {cell.staffList, cell.slot, end.measure, end.position}};
    return true;
}
