#include "app/settings/paste_dialogs.h"

#include <algorithm>

#include "app/dialogs/dialog_class.h"
#include "app/dialogs/messages.h"
#include "app/editing/notes/tablature.h"

namespace {

class CopiesDialog : public KCTamsorDialog {
public:
    CopiesDialog() : KCTamsorDialog(14110) {}
    inline static PASTE_MULTIPLE_DATA confirmed;

    bool OnInitDialog() override {
        SetDlgItemUnsignedShort(kAcrossCount, confirmed.timesAcross);
        SetDlgItemUnsignedShort(kDownCount, confirmed.timesDown);
        CheckRadioButton(kTimesAcross, kFillAcross, confirmed.fillAcross ? kFillAcross : kTimesAcross);
        CheckRadioButton(kTimesDown, kFillDown, confirmed.fillDown ? kFillDown : kTimesDown);
        SetDlgFocus(kAcrossCount);
        return false;
    }

    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override {
        if (notify != kItemHit) return 0;
        if (item == kAcrossCount) CheckRadioButton(kTimesAcross, kFillAcross, kTimesAcross);
        if (item == kDownCount) CheckRadioButton(kTimesDown, kFillDown, kTimesDown);
        return 0;
    }

    void OnOK() override {
        confirmed = {IsRadioButtonChecked(kFillAcross), IsRadioButtonChecked(kFillDown), times(kAcrossCount),
                     times(kDownCount)};
        KCTamsorDialog::OnOK();
    }

private:
    enum Item : int16_t {
        kTimesAcross = 4,
        kFillAcross = 5,
        kAcrossCount = 6,
        kTimesDown = 9,
        kFillDown = 10,
        kDownCount = 11,
    };
    uint16_t times(int16_t item) const { return std::max<uint16_t>(GetDlgItemUnsignedShort(item), 1); }
};

class LowestFretDialog : public KCTamsorDialog {
public:
    explicit LowestFretDialog(bool pasting) : KCTamsorDialog(pasting ? 10890 : 10889) {}
    inline static int16_t confirmed = 0;

    bool OnInitDialog() override {
        CheckRadioButton(kOfStaff, kGiven, confirmed == kFretOfStaff ? kOfStaff : kGiven);
        SetDlgItemSignedShort(kFret, std::max<int16_t>(confirmed, 0));
        follow_choice();
        return confirmed == kFretOfStaff;
    }

    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override {
        if (item == kOfStaff || item == kGiven) follow_choice();
        if (item == kFret && notify == kLostFocus)
            SetDlgItemUnsignedShort(kFret, GetDlgItemUnsignedShort(kFret));
        return 0;
    }

    void OnOK() override {
        confirmed = IsRadioButtonChecked(kOfStaff) ? kFretOfStaff : int16_t(GetDlgItemUnsignedShort(kFret));
        KCTamsorDialog::OnOK();
    }

private:
    enum Item : int16_t { kOfStaff = 4, kGiven = 5, kFret = 6 };

    void follow_choice() {
        EnableDlgItem(kFret, IsRadioButtonChecked(kGiven));
        if (IsRadioButtonChecked(kGiven)) SetDlgFocus(kFret);
    }
};

}  // namespace

std::optional<PASTE_MULTIPLE_DATA> PasteMultipleDialog(WindowRef parent) {
    if (!CopiesDialog().DoModal(parent)) return std::nullopt;
    return CopiesDialog::confirmed;
}

std::optional<int16_t> QueryLowestFretDialog(WindowRef parent, bool pasting) {
    if (!LowestFretDialog(pasting).DoModal(parent)) return std::nullopt;
    return LowestFretDialog::confirmed;
}
