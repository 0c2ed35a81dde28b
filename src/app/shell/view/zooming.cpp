#include <algorithm>
#include <cmath>

#include "app/shell/documents/window_focus.h"
#include "app/shell/music_view.h"
#include "app/shell/notices.h"
#include "app/shell/view/tool_aside.h"
#include "app/shell/view_positions.h"
#include "platform/event_loop.h"

void MusicView::SetViewPercent(int32_t percent) {
    const int32_t least = kind_ == kStudioView ? kLeastStudioPercent : kLeastViewPercent;
    (part_ ? part_percent_ : score_percent_) = int16_t(std::clamp<int32_t>(percent, least, kMostViewPercent));
}

// What lies at the top left stays there. Answers by which factor the music has grown.
double MusicView::change_percent(int32_t percent) {
    const int16_t before = GetViewPercent();
    SetViewPercent(percent);
    if (GetViewPercent() == before) return 1;
    if (!gesture_end_->running()) previous_percent_ = before;
    const double growth = double(GetViewPercent()) / before;
    for (int32_t* offset : {&across_, &down_, &shift_}) *offset = rounded(*offset * growth);
    ScaleScrollers();
    moved();
    return growth;
}

// The music at one place of the view comes to the other, as far as the view scrolls. Of pages in rows the one
// at that place becomes current, for as long as the gesture goes on: the others may come to lie elsewhere.
bool MusicView::zoom_about(int32_t percent, platform::Point from, platform::Point to) {
    if (!gesture_end_->running()) MakePageCurrentAt(from);
    const platform::Rect before = current_paper();
    const double growth = change_percent(percent);
    if (growth == 1) return false;
    const platform::Rect now = current_paper();
    PixelScroll(rounded(now.left + (from.x - before.left) * growth - to.x),
                rounded(now.top + (from.y - before.top) * growth - to.y));
    return true;
}

void MusicView::Scale(int32_t percent) {
    const StWindowFocus focus(window_);
    if (active_) notices::zoom_begins();
    if (change_percent(percent) != 1) end_zooming();
}

void MusicView::Zoom(int32_t percent, EHPOINT place) {
    const StWindowFocus focus(window_);
    if (zoom_about(percent, ToViewPoint(place), {width() / 2, height() / 2})) end_zooming();
}

void MusicView::ZoomAround(int32_t percent, platform::Point place) {
    constexpr int kRest = 200;  // milliseconds
    const StWindowFocus focus(window_);
    if (zoom_about(percent, place, place)) gesture_end_->once(kRest);
}

// Steps too small for a whole percent add up.
void MusicView::zoom_by(double factor, platform::Point place) {
    if (rounded(gesture_percent_) != GetViewPercent()) gesture_percent_ = GetViewPercent();
    gesture_percent_ = std::clamp<double>(gesture_percent_ * factor, kLeastViewPercent, kMostViewPercent);
    ZoomAround(rounded(gesture_percent_), place);
}

void MusicView::end_zooming() {
    const StWindowFocus focus(window_);
    gesture_end_->stop();
    {
        const shell::ToolAside aside(*this);
        page_cache();
    }
    if (active_) CurrentTool().DoViewPerc(previous_percent_);
}

void MusicView::Reset() {
    const StWindowFocus focus(window_);
    const shell::ToolAside aside(*this);
    ScaleScrollers();
    Redraw();
}
