#include "app/tools/shape_editor/new_objects.h"

#include <algorithm>

#include "app/settings/choosers/selection_dialog.h"
#include "engine/store/options/option_variables.h"

int32_t InsertPathValues(EGraphicsPath& path, int32_t index, PathCode code,
                         std::initializer_list<PATHDATA> values) {
    index = path.InsertPathInst(index, {.code = code, .count = uint8_t(values.size())});
    if (index >= 0) std::ranges::copy(values, path.GetPathData(index));
    return index;
}

PathCode EndOfFilledObject() { return SD_SolidFill ? kPathFillSolid : kPathFill; }

int32_t NewPathObject(EGraphicsPath& path, ShapeTool tool, int32_t index, EPOINT place) {
    const auto insert = [&](PathCode code, std::initializer_list<PATHDATA> values) {
        if (index >= 0) index = InsertPathValues(path, index, code, values);
        if (index >= 0) ++index;
    };
    const auto insert_pen = [&] {
        insert(kPathLineWidth, {SD_DefLineWidth.value});
        if (SD_DoDashLine) {
            insert(kPathDash, {SD_DefDashOn.value, SD_DefDashOff.value});
        } else {
            insert(kPathDash, {18, 0});
        }
    };
    const int32_t x = place.x.value, y = place.y.value;
    insert(kPathObject, {x, y, x, y, x, y, kPathFullScale, kPathFullScale, 0, 0, 0});
    const bool is_filled = SD_DefGray >= 0;
    PathCode end = kPathStroke;
    switch (tool) {
        case kShapeTextTool:
            insert(kPathFont,
                   {int32_t(SD_DefFont.id), int32_t(SD_DefFont.size), int32_t(SD_DefFont.effects)});
            break;
        case kShapeLineTool:
        case kShapeCurveTool:
        case kShapePolylineTool:
            insert(kPathMove, {0, 0});
            insert_pen();
            if (SD_DefLineCaps != LINECAP() && path.shape_type != kArrowheadShape)
                insert(kPathLineCaps, {int32_t(uint32_t(SD_DefLineCaps.end) << 16 | SD_DefLineCaps.start),
                                       SD_DefLineCaps.start_value, SD_DefLineCaps.end_value, 0});
            break;
        case kShapeRectangleTool:
        case kShapeEllipseTool:
            insert_pen();
            if (is_filled) insert(kPathShade, {int32_t(SD_DefGray)}), end = EndOfFilledObject();
            break;
        case kShapeSlurTool:
            insert(kPathMove, {0, 0});
            end = kPathFillSolid;
            break;
        case kShapePolygonTool:
            insert(kPathMove, {0, 0});
            insert_pen();
            if (is_filled) insert(kPathShade, {int32_t(SD_DefGray)});
            break;
        case kShapeGraphicTool:
            end = kPathFillSolid;
            break;
        default:
            break;
    }
    insert(end, {});
    return index < 0 ? -1 : index - 1;
}
