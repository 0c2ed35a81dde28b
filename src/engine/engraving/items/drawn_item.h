#pragma once

#include "engine/engraving/notes/entry_details.h"
#include "engine/graphics/contexts/bounds.h"
#include "engine/graphics/contexts/colors.h"
#include "engine/graphics/display/object_marks.h"
#include "engine/graphics/fonts/active_font.h"
#include "engine/records/links.h"

// The colour of something that a linked part can keep for itself. `link` is only asked where it shows.
template <class Link>
void SetItemColor(ECOLOR_ITEM item, bool hidden, Link link) {
    SetOrvenaColorFromItem(item, hidden, GetUseLinkedColoring() && link() != kLinked);
}

// Draws one item of an entry as an object of its own, and files its report with what it covers. Colour and
// font are put back.
template <class Report, class Draw>
void DrawItem(DISPLIST_INSTRUCTION kind, EOBJTYPE type, Report report, DrawnItems items, Draw draw) {
    const OBJECT_MARKER_ADDER mark(kind);
    const SAVECOLOR color;
    const SAVEFONT font;
    EOBJDATA object;
    object.StartOrvenaObject(type);
    draw();
    object.EndOrvenaObject();
    report.bounds = object.GetBoundRect();
    report.objectID = mark.id();
    items.reports.AddItem(report);
    if (items.objects) items.objects->AddItem(object);
}
