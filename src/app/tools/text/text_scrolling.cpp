// Scrolling a field of styled text.
#include <algorithm>

#include "app/dialogs/items/items.h"
#include "app/tools/text/text_scroller.h"
#include "engine/graphics/contexts/gstate.h"

DUNIT EDIT_TEXT_SCROLLER::field_height() const {
    EHRECT client;
    GetCntlClientRect(GetDlgItem(dialog_, setup_.text), client);
    return client.bottom;
}

DUNIT EDIT_TEXT_SCROLLER::most_scroll() const {
    const OVPU bottom = editor_->lines()[editor_->lines().count() - 1].bounds.bottom;
    return std::clamp(GState::CurGState.OVPUtoHUNIT_Y(-bottom) - field_height(), DUNIT(0), DUNIT(INT16_MAX));
}

void EDIT_TEXT_SCROLLER::ScaleScrollBar() {
    if (ControlRef bar = GetDlgItem(dialog_, setup_.scroll_bar))
        SetScrollRange(bar, 0, int16_t(most_scroll().value));
    ScrollTo(scroll_pos_);
}

void EDIT_TEXT_SCROLLER::ScrollTo(DUNIT position) {
    position = std::clamp(position, DUNIT(0), most_scroll());
    if (ControlRef bar = GetDlgItem(dialog_, setup_.scroll_bar)) SetScrollPos(bar, int16_t(position.value));
    if (std::exchange(scroll_pos_, position) == position) return;
    GState::CurGState.SetDeviceTop(-position);
    editor_->Show();
}

void EDIT_TEXT_SCROLLER::AutoScrollLine(const FORMATTED_TEXT_BLOCK::TEXT_LINE_COORDS& line) {
    const GState& s = GState::CurGState;
    const DUNIT top = s.OVPUtoDUNIT_Y(line.top), bottom = s.OVPUtoDUNIT_Y(line.bottom),
                height = field_height();
    if (bottom - top >= height)
        ScrollTo(scroll_pos_ + s.OVPUtoDUNIT_Y(line.baseline) - height);
    else if (top < 0)
        ScrollTo(scroll_pos_ + top);
    else if (bottom > height)
        ScrollTo(scroll_pos_ + bottom - height);
}

// First the line that the edge cuts, then the next one.
void EDIT_TEXT_SCROLLER::ScrollOneLine(bool up) {
    const GState& s = GState::CurGState;
    const DUNIT edge = up ? DUNIT(0) : field_height();
    const int32_t last = editor_->lines().FindLine(editor_->lines().count() - 1);
    int32_t line = editor_->PtToLine({0, s.DUNITtoOVPU_Y(up ? edge + 1 : edge - 1)});
    const auto cut = editor_->GetLineCoords(line);
    if (up && s.OVPUtoDUNIT_Y(cut.top) >= edge) line = std::max(line - 1, 0);
    if (!up && s.OVPUtoDUNIT_Y(cut.bottom) <= edge) line = std::min(line + 1, last);
    AutoScrollLine(editor_->GetLineCoords(line));
}

// To the top of the line at this depth; the end is reached though no line begins there.
void EDIT_TEXT_SCROLLER::ScrollToPt(DUNIT depth) {
    const GState& s = GState::CurGState;
    const OVPU top = editor_->GetLineCoords(editor_->PtToLine({0, -s.HUNITtoOVPU_Y(depth)})).top;
    ScrollTo(depth >= most_scroll() ? depth : s.OVPUtoHUNIT_Y(-top));
}

void EDIT_TEXT_SCROLLER::HandleScrollBar(ScrollCode part, int16_t value) {
    if (!editor_) return;
    AtText([&] {
        if (part == kLineUp || part == kLineDown) ScrollOneLine(part == kLineUp);
        if (part == kPageUp) ScrollToPt(scroll_pos_ - field_height() / 2);
        if (part == kPageDown) ScrollToPt(scroll_pos_ + field_height() / 2);
        if (part == kThumbPosition) ScrollToPt(DUNIT(value));
    });
}

void EDIT_TEXT_SCROLLER::TrackFilter(EHPOINT& place) {
    EHRECT client;
    GetCntlClientRect(GetDlgItem(dialog_, setup_.text), client);
    UpdateFontDescription();
    if (place.v >= 0 && place.v <= client.bottom) return;
    const bool up = place.v < 0;
    HandleScrollBar(up ? kLineUp : kLineDown, 0);
    place = up ? EHPOINT{1, 0} : EHPOINT{client.bottom - 1, client.right};
}
