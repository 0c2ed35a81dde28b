// Document > Pickup Measure.

#include "app/dialogs/dialog_class.h"
#include "app/settings/duration_palette.h"
#include "app/shell/commands/commands.h"
#include "engine/layout/asks.h"
#include "engine/layout/spacing/spacing.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/pickup.h"
#include "engine/store/undo/edits.h"
#include "engine/utility/message_box.h"
#include "engine/utility/texts/texts.h"

namespace {

class PickupDialog : public KCTamsorDialog {
public:
    PickupDialog() : KCTamsorDialog(29150) {}

    ODU pickup = GetPickupValue(1);  // 0: none

private:
    static constexpr int16_t kHasPickup = 3, kPalette = 4, kLength = 5;

    // Who opens it without a pickup has come to make one.
    bool OnInitDialog() override {
        palette_.Init(dialog(), kPalette, {.field = kLength});
        palette_.SetOdus(pickup > 0 ? pickup : kQuarterNote < measure_ ? kQuarterNote : measure_ / 2);
        SetDlgButton(kHasPickup);
        EnablePalette();
        return true;
    }

    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override {
        if (item == kHasPickup) EnablePalette();
        if (item == kLength && notify == kItemHit) palette_.OnEditFieldWM_COMMAND();
        return 0;
    }

    void OnOK() override {
        const bool wanted = IsCheckboxChecked(kHasPickup);
        const ODU length = wanted ? palette_.GetOdus() : ODU(0);
        if (wanted && (length <= 0 || length >= measure_)) {
            TmxMessageBox(dialog().window(), kNoteSign, text_id(29150, 2));
            SetDlgFocus(kLength);
            return;
        }
        pickup = length;
        KCTamsorDialog::OnOK();
    }

    void EnablePalette() { palette_.EnableOrDisable(IsCheckboxChecked(kHasPickup), measure_); }

    const ODU measure_ = MSPEC(1).GetMeasureDuration();
    UDurationPalette palette_;
};

void AskForPickup() {
    PickupDialog dialog;
    if (!dialog.DoModal() || dialog.pickup == GetPickupValue(1)) return;
    Edit edit(text_id(29150, 1));
    SetPickup(dialog.pickup.value);
    ApplyAutomaticSpacing(1);
    edit.end();
    NewUpdateMusicView(kUpdateSoon);
}

const Commands kCommands{
    {.code = command("SPic"),
     .run = AskForPickup,
     .enabled = DocumentInFront,
     .checked = [] { return DocumentInFront() && GetPickupValue(1) > 0; }},
};

}  // namespace
