// The dialog that sets how chords are exploded.
#include <algorithm>

#include "app/dialogs/dialog_class.h"
#include "app/dialogs/items/popup_classes.h"
#include "app/dialogs/range_alert.h"
#include "app/editing/voices/explode.h"
#include "app/shell/current_view.h"
#include "engine/score/staves/staff_slots.h"

namespace {

using Digits = std::array<int16_t, kMostSplits>;

class ExplodeDialog : public KCTamsorDialog {
public:
    ExplodeDialog() : KCTamsorDialog(8022) {}

private:
    enum Item : int16_t {
        kCount = 6,
        kFromTop = 9,
        kFromBottom = 10,
        kFirstExtraRule = 12,  // in the order of SPLIT_EXTRA
        kLastExtraRule = 15,
        kOverloads = 16,
        kOneNoteEach = 17,
        kAssignsClefs = 18,
        kClefs = 19,
        kOntoNewStaves = 21,
        kOntoStaff = 22,
        kStaff = 23,
    };

    bool OnInitDialog() override {
        SetDlgItemSignedShort(kCount, gExplode.MaxSplitCount);
        ShowDigits(kOverloads, gExplode.OverloadList);
        ShowDigits(kClefs, gExplode.MultipleClefs);
        CheckDlgButton(kAssignsClefs, gExplode.AssignNewClefs);
        CheckDlgButton(kOneNoteEach, gExplode.OneNotePerSplit);
        CheckRadioButton(kFromTop, kFromBottom, int16_t(kFromTop + int(gExplode.SplitDir)));
        CheckRadioButton(kFirstExtraRule, kLastExtraRule,
                         int16_t(kFirstExtraRule + int(gExplode.SplitExtraNotes)));
        // Whoever opens the dialog has chosen the staves.
        staves_.Init(dialog(), kStaff, kScoreStaves, false);
        for (const int16_t item : {kOntoNewStaves, kOntoStaff, kStaff}) DisableDlgControl(item);
        return true;
    }

    void OnOK() override {
        ExplodeSettings chosen = gExplode;
        const int32_t count = GetDlgItemSignedLong(kCount);
        if (count < 0 || count > kMostSplits) return Refuse(kCount, kMostSplits);
        if (!ReadDigits(kOverloads, chosen.OverloadList)) return Refuse(kOverloads, 9);
        if (!ReadDigits(kClefs, chosen.MultipleClefs)) return Refuse(kClefs, 9);
        chosen.MaxSplitCount = int16_t(count);
        chosen.AssignNewClefs = IsCheckboxChecked(kAssignsClefs);
        chosen.OneNotePerSplit = IsCheckboxChecked(kOneNoteEach);
        chosen.SplitDir = IsRadioButtonChecked(kFromTop) ? kSplitFromTop : kSplitFromBottom;
        if (const int16_t rule = WhichRadioIsChecked(kFirstExtraRule, kLastExtraRule))
            chosen.SplitExtraNotes = SPLIT_EXTRA(rule - kFirstExtraRule);
        gExplode = chosen;
        KCTamsorDialog::OnOK();
    }

    void Refuse(int16_t item, int most) {
        AlertGenericRange(nullptr, 0, most);
        SelectDlgText(dialog(), item, 0, INT16_MAX);
    }

    void ShowDigits(int16_t item, const Digits& digits) {
        std::string text;
        for (const int16_t digit : digits) text += char('0' + digit);
        SetDlgItemTextLimit(item, kMostSplits);
        SetDlgItemText(item, text);
    }

    // Those behind the text stay.
    bool ReadDigits(int16_t item, Digits& digits) const {
        const std::string text = GetDlgItemText(item).substr(0, kMostSplits);
        std::ranges::transform(text, digits.begin(), [](char digit) { return int16_t(digit - '0'); });
        return text.find_first_not_of("0123456789") == text.npos;
    }

    UStaffPopupMenu staves_;
};

}  // namespace

bool MMExplodeDlg(WindowRef parent) { return ExplodeDialog().DoModal(parent); }
