#include "engine/engraving/system_shapes.h"

#include <algorithm>

#include "engine/engraving/shapes/segment.h"
#include "engine/engraving/shapes/segment_drawing.h"
#include "engine/engraving/shapes/shape_list.h"
#include "engine/reports/entry_report.h"
#include "engine/reports/find_cells.h"
#include "engine/reports/find_entries.h"

namespace {

ShapeAttachment attachment_of(const SMARTSHAPE& shape) {
    return shape.is_on_entries()    ? kShapesOnEntries
           : shape.is_on_measures() ? kShapesOnMeasures
                                    : kShapesOnLyrics;
}

bool staves_hide(const ShapeSegment& segment) {
    const auto& [start, end] = segment.staves;
    return (start.has(kStaffIsHidden) && end.has(kStaffIsHidden)) ||
           (segment.shape.IsLyricBasedSmartShape() && start.has(kStaffHidesLyrics));
}

}  // namespace

SmartShapeList ShapesInOrder(const SSYSDISPINFO& system) {
    SmartShapeList list = CreateSSysSmartShapeList(system);
    const auto slurs = std::ranges::stable_partition(
        list, [](const SS_LIST_ELEM& listed) { return !listed.shape.IsSmartShapeSlur(); });
    if (slurs.size() < 2) return list;
    const auto time = [](const SS_ENTRY_ENDPT& end) {
        const ENTREPORT* entry = FindEntryReport(end.staff, end.measure, end.entry);
        return std::pair(end.measure, entry ? entry->elapsed : ODU());
    };
    // Under another one lies what starts later or ends earlier.
    std::ranges::stable_sort(slurs, [&](const SS_LIST_ELEM& a, const SS_LIST_ELEM& b) {
        const auto a_start = time(a.shape.GetEntryStartPt()), b_start = time(b.shape.GetEntryStartPt());
        return a_start != b_start ? a_start > b_start
                                  : time(a.shape.GetEntryEndPt()) < time(b.shape.GetEntryEndPt());
    });
    return list;
}

void DrawSystemShapes(const SSYSDISPINFO& system, uint16_t attachments) {
    for (const SS_LIST_ELEM& listed : ShapesInOrder(system))
        if (attachments & attachment_of(listed.shape)) DrawSystemShape(system, listed);
}

void DrawSystemShape(const SSYSDISPINFO& system, const SS_LIST_ELEM& listed) {
    if (!(DrawFlags & kDrawSmartShapes)) return;
    if (FindSysIMT(system.system, listed.shape.start.point.staff, system.firstMeasure, nullptr) < 0) return;
    const ShapeSegment segment(listed.shape, system, listed.centre);
    if (!staves_hide(segment)) DrawSmartShapeSegment(segment);
}
