#pragma once

#include <cstdint>

// The tools of the shape editor, by the numbers of their buttons.
enum ShapeTool : int32_t {
    kShapeNoTool = -1,
    kShapeSelectTool = 600,
    kShapeHandTool = 601,
    kShapeTextTool = 602,
    kShapeLineTool = 603,
    kShapeRectangleTool = 604,
    kShapeEllipseTool = 605,
    kShapeCurveTool = 606,
    kShapeSlurTool = 607,
    kShapePolylineTool = 608,
    kShapePolygonTool = 609,
    kShapeBracketTool = 610,
    kShapeGraphicTool = 611,
};
