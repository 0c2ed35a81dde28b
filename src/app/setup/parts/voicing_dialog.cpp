#include "app/dialogs/dialog.h"
#include "app/dialogs/dialog_class.h"
#include "app/dialogs/items/popups.h"
#include "app/setup/parts/voicing_state.h"
#include "engine/score/pages/part_voicing.h"
#include "engine/store/current_document.h"
#include "engine/store/undo/edits.h"
#include "engine/text/inserts.h"
#include "engine/text/staff_names.h"
#include "engine/utility/texts/texts.h"
#include "texts/29800-linked-parts.h"

namespace {

class KCPartVoicingDlg : public KCTamsorDialog {
public:
    explicit KCPartVoicingDlg(int16_t staff) : KCTamsorDialog(29800), staff_(staff) {}

    bool OnInitDialog() override {
        SetWindowText(dialog(),
                      platform::fill_text(HardGetString(kVoicingTitle),
                                          {GetStaffName(staff_, 0, kStaffTrack),
                                           GetPartName(CurrOrvenaDocClass::CurrentOrvenaPart, true)}));
        LoadData();
        return true;
    }

    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override {
        const bool decides = item == kOneLayer || item == kChosenNotes ||
                             (item >= kFirstSingleVoice && item <= kNumberedNotes);
        return decides && notify == kItemHit ? UpdateDependencies(), 1 : 0;
    }

    void OnOK() override { SaveData(), KCTamsorDialog::OnOK(); }

private:
    enum Item : int16_t {
        kOneLayer = 4,
        kChosenNotes = 5,
        kSingleLayer = 6,
        kFirstChoice = 11,  // notes 1 to 5
        kFromTop = 17,
        kFromBottom = 18,
        kMultiLayer = 20,
        kFirstSingleVoice = 32,
        kNumberedNotes = 35,
        kSingleNotePassages = 36,
    };

    void LoadData() {
        KCPartVoicing voicing;
        voicing.LoadPartVoicing(staff_);
        SetTamsorPopupByIndex(dialog(), kSingleLayer, voicing.GetSingleLayer() + 1);
        SetTamsorPopupByIndex(dialog(), kMultiLayer, voicing.GetMultiLayer() + 1);
        CheckRadioButton(kOneLayer, kChosenNotes,
                         voicing.GetVoicingType() == KCPartVoicing::kOneLayer ? kOneLayer : kChosenNotes);
        CheckRadioButton(kFirstSingleVoice, kNumberedNotes,
                         int16_t(kFirstSingleVoice + int(voicing.GetSingleVoiceType())));
        for (int choice = 1; choice <= KCPartVoicing::kNoteChoices; ++choice)
            CheckDlgButton(item_of(choice), voicing.GetRawSingleLayerNoteFlag(choice));
        CheckRadioButton(kFromTop, kFromBottom, voicing.GetSingleLayerFromBottom() ? kFromBottom : kFromTop);
        CheckDlgButton(kSingleNotePassages, voicing.GetSelectSingleNotePassages());
        UpdateDependencies();
    }

    void SaveData() const {
        KCPartVoicing voicing;
        voicing.SetVoicingEnabled(true);
        voicing.singleLayer = int16_t(GetTamsorPopupIndex(dialog(), kSingleLayer) - 1);
        voicing.multiLayer = int16_t(GetTamsorPopupIndex(dialog(), kMultiLayer) - 1);
        voicing.SetVoicingType(KCPartVoicing::Type(!IsRadioButtonChecked(kOneLayer)));
        voicing.SetSingleVoiceType(KCPartVoicing::SingleVoice(
            WhichRadioIsChecked(kFirstSingleVoice, kNumberedNotes) - kFirstSingleVoice));
        for (int choice = 1; choice <= KCPartVoicing::kNoteChoices; ++choice)
            voicing.SetRawSingleLayerNoteFlag(choice, IsCheckboxChecked(item_of(choice)));
        voicing.SetSingleLayerFromBottom(IsRadioButtonChecked(kFromBottom));
        voicing.SetSelectSingleNotePassages(IsCheckboxChecked(kSingleNotePassages));
        voicing.SavePartVoicing(staff_);
    }

    void UpdateDependencies() {
        const bool chosen = IsRadioButtonChecked(kChosenNotes);
        const bool numbered = chosen && IsRadioButtonChecked(kNumberedNotes);
        EnableDlgItem(kSingleLayer, !chosen);
        EnableDlgItem(kMultiLayer, chosen);
        for (int16_t item = kFirstSingleVoice; item <= kNumberedNotes; ++item) EnableDlgItem(item, chosen);
        for (int choice = 1; choice <= KCPartVoicing::kNoteChoices; ++choice)
            EnableDlgItem(item_of(choice), numbered);
        for (const int16_t item : {kFromTop, kFromBottom, kSingleNotePassages}) EnableDlgItem(item, numbered);
    }

    static int16_t item_of(int choice) { return int16_t(kFirstChoice + choice - 1); }

    const int16_t staff_;
};

}  // namespace

bool DoPartVoicingDialog(int16_t staff) {
    Edit edit(kUndoVoicing);
    if (!KCPartVoicingDlg(staff).DoModal()) return false;
    edit.end();
    SetPartVoicingIsActive();
    return true;
}
