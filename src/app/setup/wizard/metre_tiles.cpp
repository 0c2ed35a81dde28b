#include "app/setup/wizard/metre_tiles.h"

#include <algorithm>
#include <cmath>

#include "app/dialogs/display.h"
#include "engine/engraving/signs/signs.h"
#include "engine/engraving/signs/staff_lines.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/contexts/paint.h"
#include "engine/score/staves/staff.h"
#include "platform/drawing/canvas.h"
#include "platform/event.h"
#include "platform/windows/look.h"
#include "platform/windows/view.h"

namespace {

constexpr StdTimeSigType kTileMetres[] = {kMetre2_2,    kMetreCut, kMetre2_4, kMetre3_4, kMetre4_4,
                                          kMetreCommon, kMetre3_8, kMetre6_8, kMetre9_8, kMetre12_8};
constexpr int kMetreTiles = std::size(kTileMetres);

class MetreTiles : public platform::View {
public:
    MetreTiles(StdTimeSigType chosen, std::function<void(StdTimeSigType)> on_choice)
        : chosen_(int(std::ranges::find(kTileMetres, chosen) - kTileMetres)),
          on_choice_(std::move(on_choice)) {}

private:
    static constexpr double kGap = 4, kCorner = 4;

    platform::Rect tile(int index) const {
        const double step = std::floor((width() + kGap) / kMetreTiles);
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

    static void engrave(platform::Canvas& canvas, const platform::Rect& place, const TIMESIG& metre) {
        constexpr OVPU kSide = 12;
        const PaintScope paint(canvas, 125);
        const GrafGlobals at_origin;
        const STAFFSPEC staff;
        const ERECT box = GState::CurGState.EHRECTtoERECT(device_rect(place));
        const OVPU top_line = (box.top + box.bottom) / 2 + 2 * kStaffSpace;
        ERECT sign;
        DrawTimeSig(metre, 0, top_line, staff, kMeasureSign, &sign);
        DrawFiveLineStaff(top_line, box.left + kSide, box.right - kSide);
        DrawTimeSig(metre, (box.left + box.right - sign.left - sign.right) / 2, top_line, staff, kDrawSign);
    }

    void paint(platform::Canvas& canvas, const platform::Rect&) override {
        constexpr platform::Color kChosenPaper{0xE4, 0xEE, 0xFF};
        for (int index = 0; index < kMetreTiles; ++index) {
            const bool chosen = index == chosen_;
            canvas.set_smooth(true);
            fill_rounded(canvas, tile(index), 0, chosen ? platform::look().accent : platform::look().line);
            fill_rounded(canvas, tile(index),
                         !chosen       ? 1
                         : has_focus() ? 3
                                       : 2,
                         chosen ? kChosenPaper : platform::kWhite);
            engrave(canvas, tile(index), TIMESIG(kTileMetres[index]));
        }
    }

    void choose(int index) {
        chosen_ = std::clamp(index, 0, kMetreTiles - 1);
        invalidate();
        on_choice_(kTileMetres[chosen_]);
    }

    void mouse(const platform::Event& event) override {
        for (int index = 0; index < kMetreTiles && event.kind == platform::EventKind::mouse_down; ++index)
            if (tile(index).contains(event.point)) choose(index);
    }

    bool key(const platform::Event& event) override {
        const bool back = event.key == platform::kLeftKey || event.key == platform::kUpKey;
        const bool on = event.key == platform::kRightKey || event.key == platform::kDownKey;
        if (event.kind == platform::EventKind::key_up || back == on) return false;
        return choose(chosen_ + on - back), true;
    }

    void focus_changed(bool) override { invalidate(); }

    int chosen_;
    std::function<void(StdTimeSigType)> on_choice_;
};

}  // namespace

void ShowMetreTiles(EDLG dialog, int16_t item, StdTimeSigType chosen,
                    std::function<void(StdTimeSigType)> on_choice) {
    SetDlgItemView(dialog, item, std::make_unique<MetreTiles>(chosen, std::move(on_choice)), true);
}
