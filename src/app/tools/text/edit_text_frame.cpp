// The frame of a text that is edited, and dragging its edges.
#include <algorithm>

#include "app/shell/track_mouse.h"
#include "app/tools/text/edit_text_block.h"
#include "engine/graphics/contexts/canvas_context.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/rectangles.h"
#include "engine/text/text_marks.h"
#include "platform/windows/cursors.h"
#include "platform/windows/view.h"

namespace {

int16_t cursor_of_region(int region) {
    switch (region) {
        case kLeftEdge:
        case kRightEdge:
            return platform::kLeftRightCursor;
        case kTopEdge:
        case kBottomEdge:
            return platform::kUpDownCursor;
        case kTopEdge | kLeftEdge:
        case kBottomEdge | kRightEdge:
            return platform::kFallingCursor;
        case kTopEdge | kRightEdge:
        case kBottomEdge | kLeftEdge:
            return platform::kRisingCursor;
        default:
            return platform::kTextCursor;
    }
}

EHRECT with_edges_moved(EHRECT r, TB_CURS_RGN edges, EHPOINT by) {
    constexpr DUNIT kLeast = 5;
    if (edges & kLeftEdge) r.left = std::min(r.left + by.h, r.right - kLeast);
    if (edges & kRightEdge) r.right = std::max(r.right + by.h, r.left + kLeast);
    if (edges & kTopEdge) r.top = std::min(r.top + by.v, r.bottom - kLeast);
    if (edges & kBottomEdge) r.bottom = std::max(r.bottom + by.v, r.top + kLeast);
    return r;
}

// How far what an alignment holds fast goes with the edges.
OVPU move_of_origin(int32_t alignment, OVPU first, OVPU last) {
    return alignment == kAlignRight ? last : alignment == kAlignCentre ? (first + last) / 2 : first;
}

}  // namespace

TB_CURS_RGN EDIT_TEXT_BLOCK::GetCursorRegion(EHPOINT place) const {
    constexpr DUNIT kCorner = 3;
    const EHRECT halo = GetHaloRect(*this, true);
    if (PtInEHRECT(halo, place)) return kInsideText;
    EHRECT band = halo;
    InflateEHRECT(band, DUNIT(HardContext().dots_per_inch_x / 12), DUNIT(HardContext().dots_per_inch_y / 12));
    if (!has_own_frame_ || HasShape() || !PtInEHRECT(band, place)) return kOutsideText;
    const int across = place.h <= halo.left + kCorner    ? kLeftEdge
                       : place.h >= halo.right - kCorner ? kRightEdge
                                                         : kOutsideText;
    const int down = place.v <= halo.top + kCorner      ? kTopEdge
                     : place.v >= halo.bottom - kCorner ? kBottomEdge
                                                        : kOutsideText;
    return TB_CURS_RGN(across | down);
}

bool EDIT_TEXT_BLOCK::AdjustCursor(EHPOINT place) const {
    const TB_CURS_RGN region = GetCursorRegion(place);
    if (region != kOutsideText) host_.view().set_cursor(cursor_of_region(region));
    return region != kOutsideText;
}

EHRECT EDIT_TEXT_BLOCK::TrackResize(EHPOINT press, TB_CURS_RGN edges, bool constrain) {
    const EHRECT before = GetHaloRect(*this, true);
    EHRECT halo = before;
    TrackMouse(press, constrain ? kAlwaysConstrain : kNeverConstrain, [&](const DragState& drag) {
        halo = with_edges_moved(before, edges, drag.total.dots);
        host_.AtText([&] { ShowHalo(halo); });
        return true;
    });
    return halo;
}

bool EDIT_TEXT_BLOCK::Resize(const EHRECT& halo) {
    const GState& s = GState::CurGState;
    const EHRECT old = GetHaloRect(*this, true);
    if (halo == old) return false;
    const OVPU left = s.HUNITtoOVPU_X(halo.left - old.left), right = s.HUNITtoOVPU_X(halo.right - old.right);
    const OVPU top = s.HUNITtoOVPU_Y(old.top - halo.top), bottom = s.HUNITtoOVPU_Y(old.bottom - halo.bottom);
    const ERECT r = GetBoundRect();
    const auto size = [](OVPU length) { return saturated<int16_t>(std::max(length.value, 1)); };
    if (left != right) m_TextBlock.width = size(r.right - r.left + right - left);
    if (top != bottom) m_TextBlock.height = size(r.top - r.bottom + top - bottom);
    SetOrigin({m_Origin.x + move_of_origin(m_HorzAlign, left, right),
               m_Origin.y + move_of_origin(m_VertAlign, top, bottom)});
    Format();
    Show();
    return true;
}
