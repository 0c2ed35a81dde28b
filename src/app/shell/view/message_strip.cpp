#include "app/shell/view/message_strip.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "app/shell/message_bar.h"
#include "app/shell/view/frame_painting.h"
#include "platform/drawing/canvas.h"
#include "platform/drawing/fonts.h"
#include "platform/windows/look.h"
#include "platform/windows/view_parts.h"

namespace shell {

namespace {

constexpr double kMessagePadding = 10, kMeterWidth = 100, kMeterHeight = 6;

std::vector<MessageStrip*> strips;

void paint_meter(platform::Canvas& canvas, platform::Rect box, double share) {
    fill_rounded(canvas, box, kMeterHeight / 2, platform::look().line);
    box.right = box.left + std::max(kMeterHeight, box.width() * std::min(share, 1.0));
    fill_rounded(canvas, box, kMeterHeight / 2, platform::look().accent);
}

}  // namespace

MessageStrip::MessageStrip() {
    platform::refuse_focus(*this);
    strips.push_back(this);
}

MessageStrip::~MessageStrip() { std::erase(strips, this); }

double MessageStrip::wished_height() { return std::round(platform::text_style(kMessageStyle).size()) + 13; }

void MessageStrip::set_active(bool active) {
    active_ = active;
    invalidate();
}

void MessageStrip::MessageChanged(bool at_once) {
    for (MessageStrip* strip : strips) {
        platform::set_spoken_name(*strip, GetMessage());
        strip->invalidate();
        if (at_once && strip->active_) strip->paint_now();
    }
}

void MessageStrip::paint(platform::Canvas& canvas, const platform::Rect&) {
    const platform::Look& look = platform::look();
    canvas.fill_rectangle(bounds(), look.panel);
    canvas.fill_rectangle({0, height() - 1, width(), height()}, look.line);
    platform::Rect words{0, 0, width() - kMessagePadding, height() - 1};
    if (const int32_t limit = GetMsgBarMeterLimit(); limit && active_) {
        const double top = std::round((words.bottom - kMeterHeight) / 2);
        paint_meter(canvas, {words.right - kMeterWidth, top, words.right, top + kMeterHeight},
                    double(GetMsgBarMeterValue()) / limit);
        words.right -= kMeterWidth + kMessagePadding;
    }
    canvas.clip(words);
    paint_label(canvas, platform::text_style(kMessageStyle), GetMessage(), kMessagePadding, words,
                active_ ? look.text : look.faint);
}

}  // namespace shell
