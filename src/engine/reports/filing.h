#pragma once

#include "engine/graphics/contexts/bounds.h"
#include "engine/graphics/display/object_marks.h"

// Draws one thing as an object of the display list, and answers its report with bounds and id. With an id in
// the report it takes the place of that object.
template <class Report, class Draw>
Report Reported(Report report, DISPLIST_INSTRUCTION kind, EOBJTYPE type, Draw draw) {
    const OBJECT_MARKER_ADDER mark(kind, report.objectID);
    EOBJDATA drawn;
    drawn.StartOrvenaObject(type);
    draw();
    drawn.EndOrvenaObject();
    report.bounds = drawn.GetBoundRect();
    report.objectID = mark.id();
    return report;
}
