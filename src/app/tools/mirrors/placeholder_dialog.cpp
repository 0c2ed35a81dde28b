#include "app/tools/mirrors/placeholder_dialog.h"

#include <algorithm>

#include "app/dialogs/dialog_class.h"

namespace {

// From a half note to a sixteenth of a quarter, as the radio buttons have them.
constexpr int kUnits[] = {2048, 1536, 1024, 768, 512, 384, 256, 192, 128, 64};
constexpr int kUsualUnit = 1024;

class PlaceHolder : public KCTamsorDialog {
public:
    PlaceHolder(ODU duration, uint16_t frame) : KCTamsorDialog(32161), duration(duration), frame_(frame) {}

    ODU duration;

private:
    enum Item : int16_t { kCount = 4, kFirstUnit = 6, kLastUnit = 15, kFrameNumber = 16, kRemove = 17 };

    bool OnInitDialog() override {
        const int whole = duration.value;
        const int* unit =
            std::ranges::find_if(kUnits, [=](int unit) { return whole > 0 && whole % unit == 0; });
        const bool found = unit != std::end(kUnits);
        if (!found) unit = std::ranges::find(kUnits, kUsualUnit);
        CheckRadioButton(kFirstUnit, kLastUnit, int16_t(kFirstUnit + (unit - kUnits)));
        SetDlgItemSignedShort(kCount, int16_t(found ? whole / *unit : 1));
        SetDlgItemText(kFrameNumber, std::to_string(frame_));
        EnableDlgItem(kRemove, whole > 0);
        return true;
    }

    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override {
        if (notify != kItemHit || item != kRemove) return 0;
        duration = 0;
        return KCTamsorDialog::OnOK(), 1;
    }

    void OnOK() override {
        const int count = GetDlgItemSignedShort(kCount);
        if (!ValidField(dialog(), kCount, count >= 1)) return;
        duration = ODU(count * kUnits[WhichRadioIsChecked(kFirstUnit, kLastUnit) - kFirstUnit]);
        KCTamsorDialog::OnOK();
    }

    const uint16_t frame_;
};

}  // namespace

bool PlaceHolderDialog(ODU& duration, uint16_t frame) {
    PlaceHolder dialog(duration, frame);
    if (!dialog.DoModal()) return false;
    duration = dialog.duration;
    return true;
}
