#include "app/settings/signatures/clef_dialog.h"

#include "app/dialogs/dialog_class.h"
#include "engine/engraving/signs/signs.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/contexts/paint.h"
#include "engine/graphics/contexts/scaling.h"
#include "engine/layout/passes/staff_preview.h"
#include "engine/score/measures/measure.h"
#include "engine/store/options/option_variables.h"
#include "platform/drawing/canvas.h"

namespace {

void draw_clef_cell(platform::Canvas& canvas, const EHRECT& place, int16_t clef, bool chosen) {
    constexpr int16_t kPercent = 100;
    constexpr DUNIT kSide = 8;
    constexpr platform::Color kChosen{170, 205, 255};
    if (chosen) canvas.fill_rectangle({0, 0, double(place.right.value), double(place.bottom.value)}, kChosen);
    const PaintScope paint(canvas, kPercent);
    const GrafGlobals at_origin;
    const DUNIT top = TamsorStaff(place.top, place.bottom, place.left + kSide, place.right - kSide);
    const ERECT staff = GState::CurGState.EHRECTtoERECT({top, place.left, top, place.right});
    const OVPU x = (staff.left + staff.right - GetClefChangeWidth(clef, kPercent)) / 2;
    drawclef(ClefChart[size_t(clef)], x, staff.top, kPercent, 0, kDrawSign);
}

class ClefDialog : public KCTamsorDialog {
public:
    explicit ClefDialog(const CLEFDATA& start) : KCTamsorDialog(157), data(start) {}

    CLEFDATA data;

private:
    enum Item : int16_t {
        kFirstCell = 5,
        kFirstMode = 25,  // in the order of CLEFMODE
        kLastMode = 27,
        kPercent = 28,
        kPercentName = 29,
        kPercentSign = 30,
        kThrough = 35,
        kHidden = 39,
    };
    static constexpr int kCells = 8;
    // In the order of CLEFRANGE.
    static constexpr struct {
        int16_t button, from, words;
    } kRanges[] = {{31, 33, 34}, {38, 40, 41}, {32, 36, 37}};

    // Clefs without a cell of their own show on the last.
    int chosen_cell() const { return std::clamp<int>(data.clef, 0, kCells - 1); }

    void choose_cell(int cell) {
        data.clef = int16_t(std::clamp(cell, 0, kCells - 1));
        for (int16_t item = kFirstCell; item < kFirstCell + kCells; ++item)
            UpdateDlgControl(item, true, false);
    }

    static intptr_t CLSELFrameProc(ControlRef control, unsigned message, intptr_t wParam, intptr_t lParam,
                                   void* object) {
        auto& self = *static_cast<ClefDialog*>(object);
        const auto cell = int16_t(GetCntlID(control) - kFirstCell);
        if (EHRECT place; message == WM_PAINT && GetCntlClientRect(control, place))
            return draw_clef_cell(paint_canvas(lParam), place, cell, cell == self.chosen_cell()), 1;
        if (message != WM_LBUTTONDOWN && message != WM_LBUTTONDBLCLK)
            return DefCntlProc(control, message, wParam, lParam);
        self.choose_cell(cell);
        if (message == WM_LBUTTONDBLCLK) self.OnOK();
        return 1;
    }

    bool OnInitDialog() override {
        for (int16_t item = kFirstCell; item < kFirstCell + kCells; ++item)
            CreateDlgDisplayWnd(dialog(), item, CLSELFrameProc, this);
        for (const auto& range : kRanges) SetDlgItemMeasureNumber(range.from, data.first, kFirstMeasureField);
        SetDlgItemMeasureNumber(kThrough, data.range == kClefInRegion ? data.last : data.first,
                                kLastMeasureField);
        CheckRadioButton(kFirstMode, kLastMode, int16_t(kFirstMode + int(data.look.mode)));
        SetDlgItemSignedShort(kPercent, data.look.percent);
        CheckDlgButton(kHidden, data.look.hidden);
        ShowHideDlgControl(kHidden, !data.insideMeasure);
        show_choices();
        return !SetDlgFocus(kRanges[data.range].button);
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
        data.first = measure_in(kRanges[data.range].from);
        data.last = data.range == kClefInRegion ? measure_in(kThrough) : data.first;
        if (data.first > data.last) std::swap(data.first, data.last);
        if (data.look.mode == kClefAlwaysOwnSize)
            data.look.percent = std::clamp(GetDlgItemSignedShort(kPercent), kSmallest, kLargest);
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
