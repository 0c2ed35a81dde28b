#include "engine/text/text_marks.h"

#include <algorithm>

#include "engine/graphics/contexts/canvas_context.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/display/overlay.h"
#include "engine/graphics/rectangles.h"
#include "engine/text/formatted_text.h"

EHRECT GetHaloRect(const FORMATTED_TEXT_BLOCK& text, bool outset) {
    const GState& s = GState::CurGState;
    EHRECT halo = s.ERECTtoEHRECT(text.GetBoundRect());
    if (!outset) return halo;
    const DUNIT least = DUNIT(HardContext().dots_per_inch_x / 12);
    InflateEHRECT(halo, std::max(s.OVPUtoHUNIT_X(8) + 2, least), 2);
    return halo;
}

std::vector<OverlayItem> HaloItems(const FORMATTED_TEXT_BLOCK& text, const EHRECT& halo) {
    const GState& s = GState::CurGState;
    const auto x = [&s](DUNIT v) { return s.DUNITtoEFLOAT_X(v); };
    const auto y = [&s](DUNIT v) { return s.DUNITtoEFLOAT_Y(v); };
    std::vector<OverlayItem> items = {
        OverlayItem::frame(EFRECT(x(halo.left), y(halo.top), x(halo.right), y(halo.bottom)), ECOLOR_GRAY)};
    const auto line = [&](DUNIT x1, DUNIT y1, DUNIT x2, DUNIT y2) {
        items.push_back(OverlayItem::line({x(x1), y(y1)}, {x(x2), y(y2)}, ECOLOR_GRAY));
    };
    EHRECT outer = halo;
    InflateEHRECT(outer, 2, 2);
    if (text.HasShape() || text.m_TextBlock.height) {
        line(outer.left, outer.top, outer.right, outer.top);
        line(outer.left, outer.bottom, outer.right, outer.bottom);
    }
    if (text.HasShape() || text.m_TextBlock.width) {
        line(outer.left, outer.top, outer.left, outer.bottom);
        line(outer.right, outer.top, outer.right, outer.bottom);
    }
    for (OverlayItem& item : items) item.dashed = true;
    return items;
}

std::vector<OverlayItem> InsertFrames(const FORMATTED_TEXT_BLOCK& text) {
    std::vector<OverlayItem> items;
    const STYLE_RUN_LIST& runs = text.runs();
    RECTLIST places;
    for (int32_t run = 0; run < runs.count(); run = runs.NextRun(run)) {
        if (runs[run].type == kPlainText) continue;
        text.CalcSelectionRegion(runs[run].start, runs.GetRunEnd(run, text.length()), places);
        for (const ERECT& place : places) {
            const FPOINT top_left{float(place.left), float(place.top)};
            const FPOINT top_right{float(place.right), float(place.top)};
            const FPOINT bottom_left{float(place.left), float(place.bottom)};
            const FPOINT bottom_right{float(place.right), float(place.bottom)};
            const auto line = [&](FPOINT from, FPOINT to) {
                items.push_back(OverlayItem::line(from, to, ECOLOR_GRAY));
            };
            line(top_left, top_right);
            line(bottom_left, bottom_right);
            if (&place == places.begin()) line(top_left, bottom_left);
            if (&place == places.end() - 1) line(top_right, bottom_right);
        }
    }
    return items;
}
