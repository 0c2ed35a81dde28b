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
    using Time = std::pair<int16_t, ODU>;
    const auto time = [](const SS_ENTRY_ENDPT& end) {
        const ENTREPORT* entry = FindEntryReport(end.staff, end.measure, end.entry);
        return Time(end.measure, entry ? entry->elapsed : ODU());
    };
    struct Slur {
        Time start, end;
        const SS_LIST_ELEM* listed;
    };
    std::vector<Slur> slurs;
    SmartShapeList list;
    const SmartShapeList all = CreateSSysSmartShapeList(system);
    for (const SS_LIST_ELEM& listed : all)
        if (listed.shape.IsSmartShapeSlur())
            slurs.push_back(
                {time(listed.shape.GetEntryStartPt()), time(listed.shape.GetEntryEndPt()), &listed});
        else
            list.push_back(listed);
    // Under another one lies what starts later or ends earlier.
    std::ranges::stable_sort(slurs, [](const Slur& a, const Slur& b) {
        return a.start != b.start ? a.start > b.start : a.end < b.end;
    });
    for (const Slur& slur : slurs) list.push_back(*slur.listed);
    return list;
}

void DrawSystemShapes(const SSYSDISPINFO& system, uint16_t attachments) {
    const bool with_slurs = attachments & kShapesOnEntries;
    for (const SS_LIST_ELEM& listed : with_slurs ? ShapesInOrder(system) : CreateSSysSmartShapeList(system))
        if (attachments & attachment_of(listed.shape)) DrawSystemShape(system, listed);
}

void DrawSystemShape(const SSYSDISPINFO& system, const SS_LIST_ELEM& listed) {
    if (!(DrawFlags & kDrawSmartShapes)) return;
    if (FindSysIMT(system.system, listed.shape.start.point.staff, system.firstMeasure, nullptr) < 0) return;
    const ShapeSegment segment(listed.shape, system, listed.centre);
    if (!staves_hide(segment)) DrawSmartShapeSegment(segment);
}
