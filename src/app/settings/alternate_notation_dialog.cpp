#include "app/settings/alternate_notation_dialog.h"

#include "app/dialogs/dialog_class.h"
#include "app/dialogs/items/popups.h"
#include "engine/score/staves/staff_record.h"

namespace {

class NotationDialog : public KCTamsorDialog {
public:
    explicit NotationDialog(ALTNOTSTUFF& notation)
        : KCTamsorDialog(8000), notation_(notation), style_(notation.style) {}

private:
    enum Item : int16_t {
        kFirstStyle = 5,
        kLastStyle = 11,
        kOwnItems = 16,
        kOtherLayers,
        kOtherItems,
        kLayer,
        kAboveStaff,
        kByMetre
    };
    // In the order of their buttons.
    static constexpr AlternateNotation kStyles[] = {kSlashNotation, kRhythmicNotation, kRestsOnly,
                                                    kOneBarRepeat,  kTwoBarRepeat,     kBlankNotation,
                                                    kNormalNotation};
    static constexpr std::pair<Item, bool ALTNOTSTUFF::*> kBoxes[] = {
        {kOwnItems, &ALTNOTSTUFF::showsOwnItems},
        {kOtherLayers, &ALTNOTSTUFF::showsOtherLayers},
        {kOtherItems, &ALTNOTSTUFF::showsOtherItems},
        {kAboveStaff, &ALTNOTSTUFF::aboveStaff},
        {kByMetre, &ALTNOTSTUFF::byMetre}};

    bool is_bar_repeat() const { return style_ == kOneBarRepeat || style_ == kTwoBarRepeat; }
    bool has_no_notes() const { return is_bar_repeat() || style_ == kBlankNotation; }

    bool OnInitDialog() override {
        SetTamsorPopupByIndex(dialog(), kLayer, notation_.layer + 1);
        for (const auto& [item, option] : kBoxes) CheckDlgButton(item, notation_.*option);
        show_style();
        return true;
    }

    // An unknown one shows as normal notation, and stays until another is chosen.
    void show_style() {
        const auto button = int16_t(kFirstStyle + (std::ranges::find(kStyles, style_) - kStyles));
        CheckRadioButton(kFirstStyle, kLastStyle, std::min<int16_t>(button, kLastStyle));
        EnableDlgItem(kOwnItems, !has_no_notes());
        EnableDlgItem(kAboveStaff, style_ == kRhythmicNotation);
        EnableDlgItem(kByMetre, style_ == kSlashNotation);
    }

    intptr_t OnWM_COMMAND(int item, int, intptr_t, intptr_t) override {
        if (item < kFirstStyle || item > kLastStyle || style_ == kStyles[item - kFirstStyle]) return 0;
        style_ = kStyles[item - kFirstStyle];
        const bool fills_staff = is_bar_repeat() || style_ == kSlashNotation || style_ == kRhythmicNotation;
        CheckDlgButton(kOwnItems, !has_no_notes());
        CheckDlgButton(kOtherLayers, !fills_staff), CheckDlgButton(kOtherItems, !fills_staff);
        show_style();
        return 1;
    }

    void OnOK() override {
        notation_.style = style_;
        notation_.layer = int16_t(std::max(GetTamsorPopupIndex(dialog(), kLayer) - 1, 0));
        for (const auto& [item, option] : kBoxes) notation_.*option = IsCheckboxChecked(item);
        KCTamsorDialog::OnOK();
    }

    ALTNOTSTUFF& notation_;
    AlternateNotation style_;
};

}  // namespace

bool AlternateNotationDialog(ALTNOTSTUFF& notation, WindowRef parent) {
    return NotationDialog(notation).DoModal(parent);
}
