#include "app/tools/regions/region_click.h"

#include "app/editing/cell_geometry.h"
#include "app/editing/current_region.h"
#include "app/editing/notes/quantized_points.h"
#include "app/editing/region_highlight.h"
#include "app/shell/commands/key_state.h"
#include "app/shell/documents/document_window.h"
#include "app/tools/entry_search.h"
#include "app/tools/regions/notes_under_mouse.h"
#include "app/tools/regions/region_band.h"
#include "app/tools/regions/region_drop.h"
#include "engine/reports/cell.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/pickup.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/score/time/regions.h"

namespace {

auto TimeOf(const TMXMUSICPOINT& point) { return std::pair(point.measure, point.odu); }

// The selection, in the slots of this view: it may have been made in another.
TMXREGION WorkingRegion() {
    const TMXREGION region = GetCurrentRegion(false);
    if (region.IsOrvenaRegionEmpty() || region.start.list == GetViewStaffList()) return region;
    const TMXREGION here =
        MakeRegion(GetViewStaffList(), GetInst(region.start), region.start.measure, region.start.odu,
                   GetInst(region.end), region.end.measure, region.end.odu);
    return here.start.slot && here.start.slot <= here.end.slot ? here : TMXREGION();
}

TMXREGION MeasureOf(const IMTRACKER& cell) {
    TMXREGION region{MusicPointOf(cell, GetMeasureStart(cell.measure)), MusicPointOf(cell, kMeasureEnd)};
    region.end.measure = GetEndMeasure(cell.measure);
    return region;
}

void MoveSlotTo(TMXREGION& region, int16_t slot) {
    (slot < region.start.slot ? region.start : region.end).slot = slot;
}

void SelectStaff(const IMTRACKER& cell, bool extend) {
    TMXREGION region = WorkingRegion();
    if (!extend || region.IsOrvenaRegionEmpty()) region = MeasureOf(cell);
    MoveSlotTo(region, MusicPointOf(cell, 0).slot);
    region.start.measure = 1, region.start.odu = GetMeasureStart(1);
    region.end.measure = CountMeasures(), region.end.odu = kMeasureEnd;
    SelectRegion({region.start, region.end});
}

bool StartIsNearer(const TMXREGION& region, const TMXMUSICPOINT& hit) {
    if (TimeOf(hit) < TimeOf(region.start)) return true;
    if (TimeOf(hit) > TimeOf(region.end)) return false;
    return CalcRegionDuration({region.start, hit}) < CalcRegionDuration({hit, region.end});
}

// Whole measures stay whole; else the entry at the click is included.
void MoveNearerEnd(TMXREGION& region, const TMXREGION& entry) {
    const bool whole = IsFullMeasureSelection(region);
    if (StartIsNearer(region, entry.start)) {
        region.start.measure = entry.start.measure, region.start.odu = entry.start.odu;
        FixStartOfMMRests(region);
    } else {
        region.end.measure = GetEndMeasure(entry.end.measure);
        region.end.odu = region.end.measure == entry.end.measure ? entry.end.odu : kMeasureEnd;
    }
    if (whole) ForceFullMeasureSelection(region);
}

void ExtendTo(TMXREGION region, const TMXREGION& entry) {
    const TMXREGION before = region;
    const TMXMUSICPOINT& hit = entry.start;
    const bool within_time = TimeOf(region.start) <= TimeOf(hit) && TimeOf(hit) <= TimeOf(region.end);
    const bool within_staves = region.start.slot <= hit.slot && hit.slot <= region.end.slot;
    if (!within_time || !within_staves) MoveNearerEnd(region, entry);
    if (TimeOf(region.end) <= TimeOf(region.start)) region = before;
    if (!within_staves || within_time) MoveSlotTo(region, hit.slot);
    SelectRegion({region.start, region.end});
}

void Widen(TMXREGION region) {
    if (!ForceFullMeasureSelection(region)) SetToStackSelection(region);
    SelectRegion(region);
}

bool DropAt(const TMXREGION& region, TMXMUSICPOINT hit, RegionDrop& drop) {
    if (hit.slot == region.start.slot && hit.measure == region.start.measure) return false;
    hit.odu = region.start.odu;
    drop.point = hit;
    drop.window = GetSelectedDocumentWindow();
    return true;
}

// Cells reach a little over the staff's lines.
bool IsBesideLines(const IMTRACKER& cell, EHPOINT place) {
    const OVPU height = cell.DeviceToCell(place).y;
    return (height > cell.topLine || height < cell.bottomLine) && !FindLayerOfNoteAt(place);
}

bool ClickCell(const IMTRACKER& cell, const RegionClick& click, RegionDrop* drop) {
    const TMXMUSICPOINT hit = MusicPointOf(cell, CalcODUFromX(cell, click.point.h));
    const bool command = GetTamsorKeyState(TMXMODKEY_COMMAND);
    TMXREGION region = WorkingRegion();
    if (!region.IsOrvenaRegionEmpty()) {
        if (click.option) return drop && DropAt(region, hit, *drop);
        if (click.shift) return ExtendTo(region, EntryUnderMouse(cell, click.point)), false;
    }
    const bool was_selected = IsMusicPointInRegion(region, hit);
    if (!was_selected) SelectRegion(region = MeasureOf(cell));

    if (click.follows_mouse && drop && (was_selected || !IsBesideLines(cell, click.point))) {
        const DragOutcome outcome = DragRegion(region, click.point, click.tap_tempo, *drop);
        if (outcome != DragOutcome::kOnlyClicked) return outcome == DragOutcome::kDropped;
    } else if (click.follows_mouse &&
               DragSelectRegion(click.point, !click.shift, click.tap_tempo, click.band)) {
        return false;
    }
    if (command) Widen(region);
    return false;
}

}  // namespace

bool pair_imt_current(const RegionClick& click, RegionDrop* drop) {
    IMTRACKER cell;
    const bool in_cell = HitTestIMT(click.point, {.tapTempo = click.tap_tempo}, &cell) >= 0;
    if (in_cell || (IsClickInRegion(WorkingRegion(), click.point) && GetClosestIMT(click.point, &cell) >= 0))
        return ClickCell(cell, click, drop);
    if (click.follows_mouse && DragSelectRegion(click.point, !click.shift, click.tap_tempo, click.band))
        return false;
    if (ptINST_imt(click.point, &cell, click.tap_tempo) >= 0 && cell.trackType != kAudioTrack)
        SelectStaff(cell, click.shift);
    else
        SelectRegion({});
    return false;
}
