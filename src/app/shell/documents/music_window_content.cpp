#include "app/shell/documents/music_window_content.h"

#include "app/shell/life/program_options.h"
#include "app/shell/message_bar.h"
#include "app/shell/music_view.h"
#include "app/shell/view/asks.h"
#include "app/shell/view/message_strip.h"
#include "app/shell/view/ruler.h"
#include "app/shell/view/scrollers.h"
#include "engine/files/file_header.h"
#include "platform/drawing/canvas.h"
#include "platform/windows/look.h"
#include "platform/windows/view_parts.h"

using platform::Rect;
using shell::Ruler;

namespace {

TMXVIEW kind_of_new_view() {
    OrvenaFileHeader header;
    header.GetOrvenaFileHeader();
    const int16_t wished = header.GetDefaultView();
    return (wished < 0 ? NewWindowScrollView : wished != kPageView) ? kScrollingView : kPageView;
}

std::unique_ptr<Ruler> ruler_along(const MusicView& view, platform::Axis axis) {
    return std::make_unique<Ruler>(axis, [&view, axis]() -> Ruler::Place {
        const EHPOINT origin = view.CalcMusicOrigin();
        return {double(axis == platform::Axis::across ? origin.h : origin.v), view.GetViewPercent()};
    });
}

}  // namespace

MusicWindowContent::MusicWindowContent(DocumentWindow& window)
    : rulers_showing_(ShowRulersOnCreate),
      message_bar_showing_(ShowMessageBarOnCreate),
      view_(std::make_unique<MusicView>(window, kind_of_new_view(), NewWindowViewPercent)),
      message_bar_(std::make_unique<shell::MessageStrip>()),
      ruler_across_(ruler_along(*view_, platform::Axis::across)),
      ruler_down_(ruler_along(*view_, platform::Axis::down)),
      scroll_bar_(std::make_unique<shell::VScrollBar>(*view_)),
      band_(std::make_unique<shell::ScrollBand>(*view_)) {
    constexpr double kNarrowest = 200, kLowest = 100;  // three tiled windows share the height
    set_smallest_size(kNarrowest, kLowest);
    arrange();
    platform::pass_focus(*this, *view_);
    platform::set_opaque(*view_);
    view_->on_change = [this] { follow_view(); };
}

MusicWindowContent::~MusicWindowContent() { view_->on_change = nullptr; }

MusicWindowContent* MusicWindowContent::in_front() {
    const platform::Window* front = platform::front_document();
    return front ? dynamic_cast<MusicWindowContent*>(&front->content()) : nullptr;
}

void MusicWindowContent::Activate() {
    message_bar_->set_active(true);
    HardResetMessage();
    view_->Activate();
}

void MusicWindowContent::Deactivate() {
    band_->end_typing();
    message_bar_->set_active(false);
    view_->Deactivate();
}

void MusicWindowContent::ShowRulers(bool show) {
    rulers_showing_ = show;
    arrange();
}

void MusicWindowContent::ShowMessageBar(bool show) {
    message_bar_showing_ = show;
    arrange();
}

void MusicWindowContent::SyncRulers() {
    ruler_across_->invalidate();
    ruler_down_->invalidate();
}

void MusicWindowContent::follow_view() {
    if (const bool wants_strips = view_->GetTmxView() == kStudioView; wants_strips != bool(strips_)) {
        strips_ = wants_strips ? MakeStaffStrips(*view_) : nullptr;
        arrange();
    }
    if (strips_) strips_->follow_view();
    scroll_bar_->follow_view();
    band_->follow_view();
    SyncRulers();
}

Rect MusicWindowContent::music_place() const {
    const double ruler = rulers_showing_ ? Ruler::kThickness : 0;
    const double bar = message_bar_showing_ ? shell::MessageStrip::wished_height() : 0;
    const double strips = strips_ ? strips_->wished_width() : 0;
    return {ruler + strips, bar + ruler, width() - platform::ScrollBar::thickness(),
            height() - shell::ScrollBand::wished_height()};
}

// What isn't showing has no height or no width.
void MusicWindowContent::arrange() {
    const Rect music = music_place();
    const double ruler = rulers_showing_ ? Ruler::kThickness : 0, below_bar = music.top - ruler;
    platform::place_in(*this, *message_bar_, {0, 0, width(), below_bar});
    platform::place_in(*this, *ruler_across_, {music.left, below_bar, music.right, music.top});
    platform::place_in(*this, *ruler_down_, {0, music.top, ruler, music.bottom});
    if (strips_) platform::place_in(*this, *strips_, {ruler, music.top, music.left, music.bottom});
    platform::place_in(*this, *view_, music);
    platform::place_in(*this, *scroll_bar_, {music.right, music.top, width(), music.bottom});
    platform::place_in(*this, *band_, {0, music.bottom, width(), height()});
    invalidate();
}

// The corners at the ends of the upper ruler.
void MusicWindowContent::paint(platform::Canvas& canvas, const Rect& dirty) {
    canvas.fill_rectangle(dirty, platform::look().panel);
    if (!rulers_showing_) return;
    const Rect music = music_place();
    canvas.fill_rectangle({0, music.top - 1, width(), music.top}, platform::look().line);
    canvas.fill_rectangle({music.left - 1, music.top - Ruler::kThickness, music.left, music.top},
                          platform::look().line);
}
