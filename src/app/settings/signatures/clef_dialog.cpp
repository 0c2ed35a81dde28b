#include "app/settings/signatures/clef_dialog.h"

#include "app/dialogs/dialog_class.h"
#include "app/settings/choosers/choice_tiles.h"
#include "engine/engraving/signs/signs.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/contexts/paint.h"
#include "engine/graphics/contexts/scaling.h"
#include "engine/layout/passes/staff_preview.h"
#include "engine/score/measures/measure.h"
#include "engine/store/options/option_variables.h"
#include "platform/drawing/canvas.h"
#include "platform/texts.h"

namespace {

void draw_clef(platform::Canvas& canvas, const platform::Rect& tile, int clef) {
    constexpr int16_t kPercent = 100;
    constexpr DUNIT kSide = 8;
    const EHRECT place = device_rect(tile);
    const PaintScope paint(canvas, kPercent);
    const GrafGlobals at_origin;
    const DUNIT top = TamsorStaff(place.top, place.bottom, place.left + kSide, place.right - kSide);
    const ERECT staff = GState::CurGState.EHRECTtoERECT({top, place.left, top, place.right});
    const OVPU x = (staff.left + staff.right - GetClefChangeWidth(int16_t(clef), kPercent)) / 2;
    drawclef(ClefChart[size_t(clef)], x, staff.top, kPercent, 0, kDrawSign);
}

class ClefDialog : public KCTamsorDialog {
public:
    explicit ClefDialog(const CLEFDATA& start) : KCTamsorDialog(157), data(start) {}

    CLEFDATA data;

private:
    enum Item : int16_t {
        kClefs = 5,
        kFirstMode = 25,  // in the order of CLEFMODE
        kLastMode = 27,
        kPercent = 28,
        kPercentName = 29,
        kPercentSign = 30,
        kThrough = 35,
        kHidden = 39,
    };
    // In the order of CLEFRANGE.
    static constexpr struct {
        int16_t button, from, words;
    } kRanges[] = {{31, 33, 34}, {38, 40, 41}, {32, 36, 37}};

    bool OnInitDialog() override {
        constexpr int kTiles = 8;  // later clefs show on the last
        constexpr int kFirstName = 21;
        ShowChoiceTiles(
            dialog(), kClefs,
            {.count = kTiles,
             .chosen = std::clamp<int>(data.clef, 0, kTiles - 1),
             .engrave = draw_clef,
             .on_choice = [this](int clef) { data.clef = int16_t(clef); },
             .name = [](int clef) { return std::string(platform::text(29261, kFirstName + clef)); },
             .on_double_click = [this] { OnOK(); }});
        for (const auto& range : kRanges) SetDlgItemMeasureNumber(range.from, data.first, kFirstMeasureField);
        SetDlgItemMeasureNumber(kThrough, data.range == kClefInRegion ? data.last : data.first,
                                kLastMeasureField);
        CheckRadioButton(kFirstMode, kLastMode, int16_t(kFirstMode + int(data.look.mode)));
        SetDlgItemSignedShort(kPercent, data.look.percent);
        CheckDlgButton(kHidden, data.look.hidden);
        ShowHideDlgControl(kHidden, !data.insideMeasure);
        show_choices();
        return true;
    }

    void show_choices() {
        for (const auto& range : kRanges) {
            const bool chosen = &range == &kRanges[data.range];
            CheckDlgButton(range.button, chosen);
            EnableDlgItem(range.button, !data.singlePoint), EnableDlgItem(range.words, !data.singlePoint);
            EnableDlgItem(range.from, chosen && !data.singlePoint);
        }
        EnableDlgItem(kThrough, data.range == kClefInRegion && !data.singlePoint);
        for (const Item item : {kPercent, kPercentName, kPercentSign})
            EnableDlgItem(item, data.look.mode == kClefAlwaysOwnSize);
    }

    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override {
        if (notify != kItemHit) return 0;
        if (item >= kFirstMode && item <= kLastMode) data.look.mode = CLEFMODE(item - kFirstMode);
        for (const auto& range : kRanges)
            if (item == range.button) data.range = CLEFRANGE(&range - kRanges);
        show_choices();
        return 0;
    }

    int16_t measure_in(int16_t item) const {
        return std::clamp<int16_t>(GetDlgItemMeasureNumber(item), 1, CountMeasures());
    }

    void OnOK() override {
        constexpr int16_t kSmallest = 10, kLargest = 1000;
        const int16_t percent = GetDlgItemSignedShort(kPercent);
        const bool own_size = data.look.mode == kClefAlwaysOwnSize;
        if (own_size && !ValidField(dialog(), kPercent, percent >= 1)) return;
        data.first = measure_in(kRanges[data.range].from);
        data.last = data.range == kClefInRegion ? measure_in(kThrough) : data.first;
        if (data.first > data.last) std::swap(data.first, data.last);
        if (own_size) data.look.percent = std::clamp(percent, kSmallest, kLargest);
        data.look.hidden = IsCheckboxChecked(kHidden);
        KCTamsorDialog::OnOK();
    }
};

}  // namespace

bool SingleClefDialog(WindowRef parent, CLEFDATA& data) {
    ClefDialog dialog(data);
    if (!dialog.DoModal(parent)) return false;
    data = dialog.data;
    return true;
}
