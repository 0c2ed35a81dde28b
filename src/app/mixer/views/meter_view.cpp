#include "app/mixer/views/meter_view.h"

#include <algorithm>
#include <optional>
#include <utility>
#include <vector>

#include "engine/playback/notices.h"
#include "engine/playback/run/play_state.h"
#include "engine/playback/settings/midi_control.h"
#include "engine/store/current_document.h"
#include "platform/drawing/canvas.h"
#include "platform/event_loop.h"
#include "platform/windows/look.h"

namespace {

std::vector<MeterView*> meters;
std::optional<platform::Timer> meter_timer;

void refresh_meters() {
    for (MeterView* meter : meters) meter->refresh();
}

const Listener kMetersMove(notices::playback_starts, Turn::kPalettes, [](MEASPOINT, int16_t, ODU) {
    constexpr int kPeriod = 125;  // ms
    meter_timer.emplace(refresh_meters).repeat(kPeriod);
});
// They fall back.
const Listener kMetersRest(notices::playback_ends, Turn::kPalettes, [] {
    meter_timer.reset();
    refresh_meters();
});

}  // namespace

MeterView::MeterView(int16_t slot, int16_t instrument) {
    show_staff(slot, instrument);
    meters.push_back(this);
}
MeterView::~MeterView() { std::erase(meters, this); }

void MeterView::show_staff(int16_t slot, int16_t instrument) {
    slot_ = slot, instrument_ = instrument, document_ = CurrOrvenaDocClass::CurrentOrvenaDocument;
}

void MeterView::refresh() {
    if (rests_ || document_ != CurrOrvenaDocClass::CurrentOrvenaDocument) return;
    const int level = meter_timer ? PlayState.GetPlaybackVolumeLevel(slot_, instrument_) : 0;
    if (std::exchange(level_, level) != level) invalidate();
}

void MeterView::paint(platform::Canvas& canvas, const platform::Rect&) {
    constexpr double kBorder = 1, kBar = 2;  // from the edge
    const platform::Look& look = platform::look();
    canvas.fill_rectangle(bounds(), look.line);
    canvas.fill_rectangle({kBorder, kBorder, width() - kBorder, height() - kBorder}, look.field);
    if (!level_) return;
    const double share = double(std::min<int>(level_, kHighestMidiValue)) / kHighestMidiValue;
    platform::Rect bar{kBar, kBar, width() - kBar, height() - kBar};
    if (height() >= width())
        bar.top = bar.bottom - bar.height() * share;
    else
        bar.right = bar.left + bar.width() * share;
    canvas.fill_rectangle(bar, look.accent);
}
