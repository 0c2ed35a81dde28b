// Keys and drags that move an editor's caret and selection.
#include "app/shell/tool_messages.h"
#include "app/tools/text/edit_text_block.h"
#include "engine/graphics/contexts/gstate.h"
#include "platform/event_loop.h"

int32_t EDIT_TEXT_BLOCK::word_before() const {
    int32_t at = selection_.cursor;
    while (at > 0 && (*this)[at - 1] <= u' ') --at;
    while (at > 0 && (*this)[at - 1] > u' ') --at;
    return QuantizeToEmbed(at, -1);
}

int32_t EDIT_TEXT_BLOCK::word_behind() const {
    const int32_t end = GetDoubleClickSelectionRange(selection_.cursor).second;
    if (end > selection_.cursor) return end;
    return GetDoubleClickSelectionRange(QuantizeToEmbed(std::min(selection_.cursor + 1, length()), 1)).second;
}

void EDIT_TEXT_BLOCK::ScrollCursor(bool up, bool extend) {
    const Caret caret = TextToPt(selection_.cursor, selection_.at_line_end);
    bool at_line_end = false;
    const int32_t to = PtToText({caret.at.x, up ? caret.top + 1 : caret.bottom - 1}, &at_line_end);
    SetSelectionRange(extend ? selection_.anchor : to, to, at_line_end);
}

bool EDIT_TEXT_BLOCK::MoveCaret(const platform::Event& key) {
    const bool far = key.option() || key.command();
    const bool collapses = !selection_.empty() && !key.shift();
    const int32_t cursor = selection_.cursor;
    int32_t to = cursor;
    bool at_line_end = false;
    switch (key.key) {
        case platform::kHomeKey:
            to = far ? 0
                     : GetSegmentStartIndex(selection_.start(), selection_.at_line_end && selection_.empty());
            break;
        case platform::kEndKey:
            to = far ? length() : GetSegmentEndIndex(selection_.end(), selection_.at_line_end);
            // Behind a line break it would write on the next line.
            at_line_end = (*this)[to - 1] != u'\r';
            if (!far && !at_line_end && to > GetSegmentStartIndex(selection_.end(), selection_.at_line_end))
                --to;
            break;
        case platform::kLeftKey:
            if (!collapses) to = far ? word_before() : QuantizeToEmbed(std::max(cursor - 1, 0), -1);
            break;
        case platform::kRightKey:
            if (!collapses) to = far ? word_behind() : QuantizeToEmbed(std::min(cursor + 1, length()), 1);
            break;
        case platform::kUpKey:
        case platform::kDownKey:
            return ScrollCursor(key.key == platform::kUpKey, key.shift()), true;
        default:
            return false;
    }
    SetSelectionRange(key.shift() ? selection_.anchor : to, to, at_line_end);
    return true;
}

void EDIT_TEXT_BLOCK::TrackSelection(const platform::Event& press) {
    bool at_line_end = false;
    const auto index_at = [&](EHPOINT place, bool before_line_break) {
        return PtToText(GState::CurGState.EHPOINTtoEPOINT(place), &at_line_end, before_line_break);
    };
    const bool by_words = press.option() || press.clicks > 1;
    const EHPOINT start = ToEHPOINT(press.point);
    const int32_t pressed = index_at(start, true);
    const std::pair first =
        by_words && !press.shift() ? GetDoubleClickSelectionRange(pressed) : std::pair(pressed, pressed);
    const auto extend_to = [&](EHPOINT place) {
        const int32_t at = index_at(place, false);
        if (!by_words) return SetSelectionRange(selection_.anchor, at, at_line_end);
        const auto [from, to] = GetDoubleClickSelectionRange(at);
        at < first.first ? SetSelectionRange(first.second, from, at_line_end)
                         : SetSelectionRange(first.first, to, at_line_end);
    };
    press.shift() ? extend_to(start) : SetSelectionRange(first.first, first.second, at_line_end);

    // A click behind a line isn't a drag over its break.
    bool dragged = false;
    platform::track_mouse([&](const platform::Event& moved) {
        constexpr double kSlack = 3;  // dots
        dragged |= std::abs(moved.point.x - press.point.x) + std::abs(moved.point.y - press.point.y) > kSlack;
        if (!dragged) return;
        EHPOINT place = ToEHPOINT(moved.point);
        host_.TrackFilter(place);
        host_.AtText([&] { extend_to(place); });
    });
}
