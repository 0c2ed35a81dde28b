// What the ends of a logged shape hang on.

#include <algorithm>

#include "app/tools/shapes/log_shape.h"
#include "engine/graphics/contexts/bounds.h"
#include "engine/records/entry_flags.h"
#include "engine/records/region.h"
#include "engine/reports/find_cells.h"
#include "engine/reports/find_entries.h"
#include "engine/reports/hit_tests.h"
#include "engine/reports/page_space.h"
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

// How far a place lies beside the heads' middle, and how far above or below them. Compared in this order.
std::pair<OVPU, OVPU> gap(const ENTREPORT& entry, EPOINT on_page) {
    const ERECT heads = GetRectOVPU(entry.bounds);
    const OVPU x = (heads.left + heads.right) / 2 - on_page.x;
    return {x < 0 ? -x : x, std::max({heads.bottom - on_page.y, on_page.y - heads.top, OVPU(0)})};
}

struct FoundNotes {
    IMTRACKER cell;
    const ENTREPORT* entry = nullptr;
};

// The one whose middle is nearest, of all that are hit.
FoundNotes notes_at(EHPOINT place, uint16_t options) {
    const EPOINT on_page = device_to_page(place);
    HitList hits;
    HitTestIMTReports({place.v, place.h, place.v, place.h}, kReportEntry, {}, kHitNotesOnly | options, hits);
    FoundNotes found;
    for (const HitList_Item& hit : hits) {
        const int32_t number = dynamic_cast<const ENTREPORT&>(*hit.report()).entnum;
        const ENTREPORT* entry = FindEntryReport(hit.cell()->staff, hit.cell()->measure, number);
        if (entry && (!found.entry || gap(*entry, on_page) < gap(*found.entry, on_page)))
            found = {*hit.cell(), entry};
    }
    return found;
}

// The one over or under which the place lies, in the layer of `before` if that is drawn. System 0: any.
FoundNotes notes_in_column(EHPOINT place, const SS_ENTRY_ENDPT& before, int16_t system = 0) {
    FoundNotes found;
    const IMTREPORT* drawn =
        GetIMTReport(GetClosestIMT(place, &found.cell, {before.staff, system, system != 0}));
    if (!drawn) return found;
    const ENTREPORT* old = FindEntryReport(before.staff, before.measure, before.entry);
    const EPOINT on_page = device_to_page(place);
    std::pair<OVPU, OVPU> nearest;
    for (const ENTREPORT& entry : drawn->entries) {
        if (!entry.entnum || entry.is_rest() || !entry.notes.count()) continue;
        if (old && entry.layer != old->layer) continue;
        const auto away = gap(entry, on_page);
        if (away.first > to_ovpu(entry.bounds.right - entry.bounds.left)) continue;
        if (!found.entry || away < nearest) found.entry = &entry, nearest = away;
    }
    return found;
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

ODU TimeForShape(const IMTRACKER& cell, OVPU x, OVPU& overflow) {
    constexpr OVPU kBesideHead = kStaffSpace / 4;
    ODU time = IMTOvpuToODU(cell, x, overflow);
    const IMTREPORT* drawn = GetIMTReport(FindSysIMT(cell.system, cell.staff, cell.measure, nullptr));
    if (!drawn) return time;
    OVPU least = kBesideHead;
    for (const ENTREPORT& entry : drawn->entries) {
        if (entry.is_rest() || !entry.notes.count()) continue;
        const OVPU left = cell.PageToCell({to_ovpu(entry.bounds.left), 0}).x;
        const OVPU right = cell.PageToCell({to_ovpu(entry.bounds.right), 0}).x;
        const OVPU beside = std::max(left - x, x - right);
        if (beside >= least) continue;
        least = beside, time = entry.elapsed;
        overflow = x - cell.x - cell.IMTOduToOvpu(time, false);
    }
    return time;
}

OVPU DistanceToMusic(const IMTREPORT& drawn, EHPOINT place, bool needs_notes) {
    std::pair nearest(OVPU::max(), OVPU::max());
    for (const ENTREPORT& entry : drawn.entries)
        if (entry.entnum && !entry.is_rest() && entry.notes.count())
            nearest = std::min(nearest, gap(entry, device_to_page(place)));
    if (needs_notes && nearest.second == OVPU::max()) return nearest.second;
    const IMTRACKER& cell = drawn.cell;
    const OVPU y = device_to_page(place).y, top = cell.CellToPage({cell.x, cell.topLine}).y,
               bottom = cell.CellToPage({cell.x, cell.bottomLine}).y;
    return std::min(nearest.second, std::max(y - top, bottom - y));
}

IMTRACKER CellOfNearerMusic(EHPOINT place, const IMTRACKER& nearest, bool needs_notes) {
    const bool shows = !(nearest.flags & kCellDrawsNothing);
    if (shows && HardPointToIMT(place, nullptr) >= 0) return nearest;
    const IMTREPORT *above = nullptr, *below = nullptr;
    for (const IMTREPORT& drawn : DrawnCells()) {
        const IMTRACKER& cell = drawn.cell;
        if (cell.system != nearest.system || cell.measure != nearest.measure) continue;
        if (cell.flags & kCellDrawsNothing) continue;
        if (cell.DeviceToCell(place).y < cell.topLine) {
            if (!above || cell.slot > above->cell.slot) above = &drawn;
        } else if (!below || cell.slot < below->cell.slot) {
            below = &drawn;
        }
    }
    if (!above || !below) return above ? above->cell : below ? below->cell : nearest;
    const OVPU to_upper = DistanceToMusic(*above, place, needs_notes),
               to_lower = DistanceToMusic(*below, place, needs_notes);
    return shows && to_upper == to_lower ? nearest : (to_upper <= to_lower ? above : below)->cell;
}

std::optional<SS_ENTRY_ENDPT> FindEntryForShape(EHPOINT place, bool nearest, const SMARTSHAPE_TYPE& type,
                                                const SS_ENTRY_ENDPT& before) {
    FoundNotes found = notes_at(place, 0);
    if (!found.entry) found = notes_in_column(place, before);
    if (!found.entry && nearest) found = notes_at(place, kHitNearest);
    if (!found.entry) return {};
    SS_ENTRY_ENDPT end{found.cell.staff, found.cell.measure, found.entry->entnum};
    HitList notes;
    if (GetSmartShapeAttachability(type).notes &&
        HitTestNotes({place.v, place.h, place.v, place.h}, kHitNotesOnly | kHitNearest, found.cell,
                     *found.entry, notes))
        end.note = notes[0].report()->item;
    return end;
}

void LOGSHAPE::SetEntryEnd(ShapeSide side, const SS_ENTRY_ENDPT& entry) {
    side == kShapeStart ? shape().SetEntryStartPt(entry) : shape().SetEntryEndPt(entry);
}

void LOGSHAPE::MeetNotes(const EPOINT (&places)[2]) {
    LOGSHAPE met = *this;
    for (const ShapeSide side : kShapeSides) {
        if (!segment.has(side)) continue;
        const SS_ENTRY_ENDPT before = segment.entry(side);
        const FoundNotes notes =
            notes_in_column(StaffPoint{places[side], aspect}.device(), before, segment.system.system);
        if (!notes.entry) return;
        if (notes.entry->entnum != before.entry)
            met.SetEntryEnd(side, {notes.cell.staff, notes.cell.measure, notes.entry->entnum});
    }
    const SMARTSHAPE& now = met.shape();
    if (now == shape() || now.start.point == now.end.point || !met.Resolve()) return;
    met.control_adjustment().flags.SetContext(met.context);
    *this = std::move(met);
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
                            FindCoveringIMT(system, end.point.staff, end.point.measure, &cell) >= 0;
    if (!keeps_time && GetClosestIMT(place.device(), &cell, {end.point.staff, system, true}) < 0) return;
    const EPOINT in_cell = place.in(cell.GetStaffAspect());
    if (!keeps_time) {
        OVPU overflow;
        end.point = {cell.staff, cell.measure, TimeForShape(cell, in_cell.x, overflow).value};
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
