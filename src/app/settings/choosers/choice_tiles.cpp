#include "app/settings/choosers/choice_tiles.h"

#include <algorithm>
#include <cmath>

#include "app/dialogs/display.h"
#include "platform/drawing/canvas.h"
#include "platform/event.h"
#include "platform/windows/look.h"
#include "platform/windows/spoken.h"
#include "platform/windows/view.h"

namespace {

class Tiles : public platform::View, public platform::Spoken {
public:
    explicit Tiles(ChoiceTiles tiles) : tiles_(std::move(tiles)) {}

private:
    static constexpr double kGap = 4, kCorner = 4;

    platform::Rect tile(int index) const {
        const double step = std::floor((width() + kGap) / tiles_.count);
        return {index * step, 0, (index + 1) * step - kGap, height()};
    }

    // A wide pen with round joins makes the corners.
    static void fill_rounded(platform::Canvas& canvas, const platform::Rect& r, double inset,
                             platform::Color color) {
        const double in = std::max(inset, kCorner);
        const platform::Rect core{r.left + in, r.top + in, r.right - in, r.bottom - in};
        canvas.fill_rectangle(core, color);
        canvas.stroke_rectangle(core,
                                {.color = color, .width = 2 * (in - inset), .join = platform::Join::round});
    }

    void paint(platform::Canvas& canvas, const platform::Rect&) override {
        constexpr platform::Color kChosenPaper{0xE4, 0xEE, 0xFF};
        for (int index = 0; index < tiles_.count; ++index) {
            const bool chosen = index == tiles_.chosen;
            canvas.set_smooth(true);
            fill_rounded(canvas, tile(index), 0, chosen ? platform::look().accent : platform::look().line);
            fill_rounded(canvas, tile(index),
                         !chosen       ? 1
                         : has_focus() ? 3
                                       : 2,
                         chosen ? kChosenPaper : platform::kWhite);
            tiles_.engrave(canvas, tile(index), index);
        }
    }

    void choose(int index) {
        tiles_.chosen = std::clamp(index, 0, tiles_.count - 1);
        invalidate();
        tell_part(*this);
        tiles_.on_choice(tiles_.chosen);
    }

    std::vector<platform::SpokenPart> spoken_parts() const override {
        std::vector<platform::SpokenPart> parts;
        for (int index = 0; index < tiles_.count; ++index)
            parts.push_back({tiles_.name ? tiles_.name(index) : std::to_string(index + 1), tile(index), true,
                             index == tiles_.chosen});
        return parts;
    }
    int current_part() const override { return tiles_.chosen < tiles_.count ? tiles_.chosen : 0; }

    void mouse(const platform::Event& event) override {
        if (event.kind != platform::EventKind::mouse_down) return;
        for (int index = 0; index < tiles_.count; ++index) {
            if (!tile(index).contains(event.point)) continue;
            choose(index);
            // A copy: it may end the dialog.
            if (const auto answer = tiles_.on_double_click; answer && event.clicks > 1) return answer();
        }
    }

    bool key(const platform::Event& event) override {
        const bool back = event.key == platform::kLeftKey || event.key == platform::kUpKey;
        const bool on = event.key == platform::kRightKey || event.key == platform::kDownKey;
        if (event.kind == platform::EventKind::key_up || back == on) return false;
        return choose(tiles_.chosen + on - back), true;
    }

    void focus_changed(bool) override { invalidate(); }

    ChoiceTiles tiles_;
};

}  // namespace

void ShowChoiceTiles(EDLG dialog, int16_t item, ChoiceTiles tiles) {
    SetDlgItemView(dialog, item, std::make_unique<Tiles>(std::move(tiles)), true);
}
