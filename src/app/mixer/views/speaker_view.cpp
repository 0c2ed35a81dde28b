#include "app/mixer/views/speaker_view.h"

#include <utility>

#include "engine/playback/settings/play_spec_handler.h"
#include "platform/drawing/canvas.h"
#include "platform/drawing/path.h"
#include "platform/windows/look.h"

void SpeakerView::show(int16_t on) {
    if (std::exchange(on_, on) != on) invalidate();
}

void SpeakerView::paint(platform::Canvas& canvas, const platform::Rect&) {
    if (on_ == kNoPlayValue) return;
    const platform::Look& look = platform::look();
    const double x = width() / 2 - 2, y = height() / 2;
    const platform::Color color = on_ ? look.text : look.faint;
    platform::Path box;
    box.move_to(x - 4, y - 2).line_to(x - 2, y - 2).line_to(x + 1, y - 5);
    box.line_to(x + 1, y + 5).line_to(x - 2, y + 2).line_to(x - 4, y + 2).close();
    canvas.fill(box, color);
    for (int wave = 1; wave <= (on_ == kMixedPlayValue ? 1 : on_ ? 2 : 0); ++wave) {
        const double out = x + 1 + 2.5 * wave, high = 2.0 * wave;
        platform::Path bow;
        bow.move_to(out - 1, y - high)
            .cubic_to(out + 1, y - high / 2, out + 1, y + high / 2, out - 1, y + high);
        canvas.stroke(bow, {.color = color, .width = 1.2, .cap = platform::Cap::round});
    }
}
