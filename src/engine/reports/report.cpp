#include "engine/reports/report.h"

#include "engine/graphics/contexts/bounds.h"
#include "engine/graphics/rectangles.h"
#include "engine/reports/asks.h"
#include "engine/reports/page_space.h"

EBOUNDRECT Report_Object::WidenToHandle(EBOUNDRECT r) {
    if (!NormalizeBoundRect(r)) return r;
    const OFIX width = dots_on_page_x(GetSelectionHandleWidth()) - (r.right - r.left);
    const OFIX height = dots_on_page_y(GetSelectionHandleHeight()) - (r.top - r.bottom);
    if (width > 0) r.left -= width / 2, r.right += width - width / 2;
    if (height > 0) r.top += height / 2, r.bottom -= height - height / 2;
    return r;
}

void Report_Object::Hilite(HILITE_TYPE type) const { ShowHighlight(GetBoundRect(true), objectID, type); }

bool Report_Object::HitTest(EPOINT place) const {
    return !IsEmpty(bounds) && PtToRectDist(GetRectOVPU(GetBoundRect(true)), place) == 0;
}
