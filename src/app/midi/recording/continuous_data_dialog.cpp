#include "app/dialogs/dialog_class.h"
#include "app/dialogs/items/controller_popup.h"
#include "app/midi/recording/continuous_data.h"
#include "app/settings/choosers/listen_dialogs.h"
#include "engine/playback/midi/queues.h"

namespace {

class KCFlowContDataDlg : public KCTamsorDialog {
public:
    KCFlowContDataDlg() : KCTamsorDialog(29621) {}

private:
    enum Item : int16_t {
        kPressure = 3,
        kControllers = 4,
        kAll = 5,
        kListed = 6,
        kFirstField = 7,
        kPatches = 11,
        kWheel = 12,
        kListen = 13,
        kRecord = 14,
        kFirstPopup = 16,
    };
    static constexpr struct {
        Item item;
        uint8_t kind;
    } kKinds[] = {{kPressure, kMidiChannelPressure},
                  {kControllers, kMidiController},
                  {kWheel, kMidiPitchWheel},
                  {kPatches, kMidiProgram}};

    bool OnInitDialog() override {
        for (int16_t slot = 0; slot < std::ssize(popups_); ++slot)
            popups_[slot].Init(dialog(), kFirstPopup + slot, kFirstField + slot);
        PopulateControls(gFlowCDRecordState);
        return true;
    }

    void PopulateControls(const KCFlowCDRecordState& state) {
        CheckDlgButton(kRecord, state.GetRecord());
        for (const auto [item, kind] : kKinds) CheckDlgButton(item, state.GetRecordType(kind));
        CheckRadioButton(kAll, kListed, state.GetRecordAllControllers() ? kAll : kListed);
        for (int16_t slot = 0; slot < std::ssize(popups_); ++slot) {
            const uint8_t controller = state.GetController(slot);
            if (controller == KCFlowCDRecordState::kNoController)
                SetDlgItemBlank(kFirstField + slot);
            else
                SetDlgItemMidiController(dialog(), kFirstField + slot, controller);
            popups_[slot].SetPopup(controller);
        }
        UpdateDependencies();
    }

    void UpdateDependencies() {
        const bool records = IsCheckboxChecked(kRecord),
                   controllers = records && IsCheckboxChecked(kControllers),
                   listed = controllers && IsRadioButtonChecked(kListed);
        for (const auto [item, kind] : kKinds) EnableDlgItem(item, records);
        EnableDlgItem(kListen, records);
        EnableDlgItem(kAll, controllers), EnableDlgItem(kListed, controllers);
        for (int16_t slot = 0; slot < std::ssize(popups_); ++slot)
            EnableDlgItem(kFirstField + slot, listed), EnableDlgItem(kFirstPopup + slot, listed);
    }

    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override {
        if (notify != kItemHit) return 0;
        if (item == kControllers || item == kAll || item == kListed || item == kRecord)
            return UpdateDependencies(), 1;
        if (item == kListen) return OnListen(), 1;
        if (const int slot = item - kFirstField; slot >= 0 && slot < std::ssize(popups_))
            return popups_[slot].SetFromEdit(), 1;
        if (const int slot = item - kFirstPopup; slot >= 0 && slot < std::ssize(popups_))
            return popups_[slot].SetFromPopup(), 1;
        return 0;
    }

    void OnListen() {
        KCFlowCDRecordState heard;
        heard.SetRecord(true);
        const auto hear = [&heard] {
            for (MIDIPACKET packet; Rcv(packet);) heard.Learn(packet);
            return false;
        };
        if (!ListenDialog(dialog().window(), kListenForContinuousData, hear)) return;
        if (heard.GetController(0) == KCFlowCDRecordState::kNoController) heard.SetRecordAllControllers(true);
        PopulateControls(heard);
    }

    void OnOK() override {
        KCFlowCDRecordState state;
        state.SetRecord(IsCheckboxChecked(kRecord));
        for (const auto [item, kind] : kKinds) state.SetRecordType(kind, IsCheckboxChecked(item));
        state.SetRecordAllControllers(IsRadioButtonChecked(kAll));
        for (int16_t slot = 0; slot < std::ssize(popups_); ++slot)
            if (!IsDlgItemBlank(kFirstField + slot))
                state.SetController(slot, GetDlgItemSignedShort(kFirstField + slot));
        state.RemoveDupControllers();
        gFlowCDRecordState = state;
        KCTamsorDialog::OnOK();
    }

    UMidiControllerPopup popups_[KCFlowCDRecordState::kSlots];
};

}  // namespace

bool ContinuousDataDialog(WindowRef parent) { return KCFlowContDataDlg().DoModal(parent); }
