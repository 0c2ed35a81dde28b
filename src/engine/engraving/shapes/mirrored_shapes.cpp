#include <set>
#include <tuple>

#include "engine/engraving/shapes/segment.h"
#include "engine/engraving/shapes/segment_drawing.h"
#include "engine/engraving/system_shapes.h"
#include "engine/reports/cell.h"
#include "engine/reports/find_cells.h"
#include "engine/score/frames/cells.h"
#include "engine/score/frames/frame_records.h"
#include "engine/score/marks/smart_shape_marks.h"

namespace {

constexpr uint32_t kMaskKeepsShapes = 0x8000;  // in FRAMEATTS::entryMask

bool shows_shapes(uint16_t frame) {
    FRAMEATTS mirror;
    return frame && mirror.Load(frame) &&
           (!(mirror.flags & kMirrorMasksFlags) || (mirror.entryMask & kMaskKeepsShapes));
}

// So that its end on the entry lies in the cell, and the other one as far from it as before.
bool move_to(SMARTSHAPE& shape, int32_t entry, const IMTRACKER& cell) {
    const bool starts = shape.start.point.position == entry;
    SSENDPT &here = (starts ? shape.start : shape.end).point,
            &other = (starts ? shape.end : shape.start).point;
    if (here.staff == cell.staff && here.measure == cell.measure) return false;
    const auto slot = [&](int16_t staff) { return GetIUSlotFromInst(cell.staffList, staff); };
    if (other.staff == here.staff)
        other.staff = cell.staff;
    else if (slot(here.staff) && slot(other.staff))
        other.staff =
            GetInstFromIUSlot(cell.staffList, int16_t(cell.slot + slot(other.staff) - slot(here.staff)));
    else
        return false;
    other.measure = saturated<int16_t>(other.measure + cell.measure - here.measure);
    here.staff = cell.staff, here.measure = cell.measure;
    return other.staff && other.measure > 0;
}

using DrawnMirrors = std::set<std::tuple<uint16_t, int16_t, int16_t>>;  // shape, and the cell of its start

void draw_copies(int32_t entry, const IMTRACKER& cell, const SSYSDISPINFO& system, DrawnMirrors& drawn) {
    for (const uint16_t number : LoadSmartShapeEntryMarks(entry)) {
        SMARTSHAPE shape(number);
        // A system has one report of a shape: that of the shape itself, if it is there.
        const bool only_copy = GetSmartSegType(shape, system) == kNoSegment;
        if (!shape.is_on_entries() || !move_to(shape, entry, cell)) continue;
        if (!drawn.emplace(number, shape.start.point.staff, shape.start.point.measure).second) continue;
        const ShapeSegment segment(shape, system);
        if (segment.type != kMiddleSegment) DrawSmartShapeSegment(segment, {.reported = only_copy});
    }
}

}  // namespace

void DrawMirrorSmartShapes(const SSYSDISPINFO& system) {
    if (!(DrawFlags & kDrawSmartShapes)) return;
    DrawnMirrors drawn;
    for (int16_t i = FindMeasIMT(system.firstMeasure, nullptr); const IMTREPORT* report = GetIMTReport(i);
         ++i) {
        const IMTRACKER& cell = report->cell;
        if (cell.measure > system.lastMeasure) break;
        if (cell.system != system.system || !(cell.flags & kCellShowsMirrors)) continue;
        const GFHOLD stored(cell.staff, cell.measure);
        for (const ENTREPORT& entry : report->entries)
            if (shows_shapes(stored.frames[entry.layer])) draw_copies(entry.entnum, cell, system, drawn);
    }
}
