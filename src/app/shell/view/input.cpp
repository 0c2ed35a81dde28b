// Clicks, moves and keys go to the tool; the view scrolls and zooms by the keys that it leaves.
#include "app/dialogs/targets.h"
#include "app/shell/commands/key_state.h"
#include "app/shell/documents/window_focus.h"
#include "app/shell/message_bar.h"
#include "app/shell/music_view.h"
#include "app/shell/view/asks.h"
#include "app/shell/view/drawn_pages.h"
#include "app/shell/view/tool_aside.h"
#include "app/shell/view_positions.h"
#include "platform/event_loop.h"
#include "platform/windows/cursors.h"

using platform::Event;
using platform::EventKind;

void MusicView::mouse(const Event& event) {
    if (!active_) return set_cursor(platform::kArrowCursor);
    const StWindowFocus focus(window_);
    if (event.kind == EventKind::mouse_leave) {
        if (std::exchange(mouse_inside_, false)) CurrentTool().DoMouseExitedWindow();
    } else if (event.kind == EventKind::mouse_down) {
        DoClick(event);
    } else if (!gesture_end_->running()) {
        if (!std::exchange(mouse_inside_, true)) CurrentTool().DoMouseEnteredWindow();
        SetCursor(event);
    }
}

void MusicView::SetCursor(const Event& event) {
    if (const int16_t cursor = GetPlayCursor()) return set_cursor(cursor);
    page_cache();
    SyncMusicOrigin();
    if (!CurrentTool().DoSetCursor(ToEHPOINT(event.point))) set_cursor(platform::kMeasureCursor);
}

void MusicView::DoClick(const Event& click) {
    EndPassingMessage();
    TurnOffPlayCursor();
    if (TargetHandler::TargetInFloatingWindow() && !TargetHandler::UnTarget()) return;
    if (click.command() && click.option() && click.control()) return;
    if (gesture_end_->running()) end_zooming();
    MakePageCurrentAt(click.point);
    page_cache();
    SyncMusicOrigin();

    const TM_MOUSECLICK_DATA data(click);
    if (GetTamsorKeyState(TMXMODKEY_SPACE) && !click.command() && !click.option())
        ClickPlay(data.point);
    else if (click.control())
        CurrentTool().DoRightMouseUp(data);
    else
        CurrentTool().DoMouseClick(data);
}

void MusicView::MakePageCurrentAt(platform::Point place) {
    for (const PlacedPage& page : placed_) {
        if (page.number == page_ || !paper_of(page).contains(place)) continue;
        page_ = page.number;
        current().known_to_tool = false;
        return moved();
    }
}

bool MusicView::DoKey(const Event& key) {
    const StWindowFocus focus(window_);
    if (gesture_end_->running()) end_zooming();
    page_cache();
    SyncMusicOrigin();
    const TM_KEYDOWN_DATA data(key);
    if (key.kind == EventKind::key_up) return CurrentTool().DoKeyUp(data);
    EndPassingMessage();
    return CurrentTool().DoKeyDown(data) || scroll_by_key(key);
}

bool MusicView::scroll_by_key(const Event& key) {
    switch (key.key) {
        case platform::kHomeKey:
        case platform::kEndKey:
            Home(key.key == platform::kEndKey);
            return true;
        case platform::kPageUpKey:
        case platform::kPageDownKey: {
            const bool up = key.key == platform::kPageUpKey;
            if (!key.command())
                PageUpDown(up);
            else if (kind_ == kPageView)
                SetCurrentPage(page_ + (up ? -1 : 1));
            else
                SetCurrentMeasure(up ? MeasNumberScreenLeft(measure_) : MeasNumberScreenRight(measure_));
            return true;
        }
        case platform::kKeypadMinusKey:
            if (key.command()) Scale(GetNextLowerViewPercent(GetViewPercent()));
            return key.command();
        case platform::kKeypadPlusKey:
            if (key.command()) Scale(GetNextHigherViewPercent(GetViewPercent()));
            return key.command();
        default:
            return false;
    }
}
