#include "engine/engraving/system_shapes.h"

#include "engine/engraving/shapes/segment.h"
#include "engine/engraving/shapes/segment_drawing.h"
#include "engine/engraving/shapes/shape_list.h"
#include "engine/reports/find_cells.h"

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

void DrawSystemShapes(const SSYSDISPINFO& system, uint16_t attachments) {
    for (const SS_LIST_ELEM& listed : CreateSSysSmartShapeList(system))
        if (attachments & attachment_of(listed.shape)) DrawSystemShape(system, listed);
}

void DrawSystemShape(const SSYSDISPINFO& system, const SS_LIST_ELEM& listed) {
    if (!(DrawFlags & kDrawSmartShapes)) return;
    if (FindSysIMT(system.system, listed.shape.start.point.staff, system.firstMeasure, nullptr) < 0) return;
    const ShapeSegment segment(listed.shape, system, listed.centre);
    if (!staves_hide(segment)) DrawSmartShapeSegment(segment);
}
