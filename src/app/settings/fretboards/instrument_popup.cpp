#include "app/settings/fretboards/instrument_popup.h"

#include "app/settings/fretboards/instrument_dialog.h"
#include "engine/graphics/fonts/typed_text.h"

void KCFretInstPopupManager::Init(EDLG dialog, int16_t item, uint16_t instrument) {
    dialog_ = dialog;
    popup_.Init(dialog, item);
    BuildPopup(instrument);
}

void KCFretInstPopupManager::BuildPopup(uint16_t chosen) {
    popup_.Clear();
    char name[KCFretInst::kNameSize];
    for (uint16_t number = 0; KCFretInst::Sweep(number);) {
        KCFretInst(number).GetName(name, sizeof name);
        popup_.Add(FromDocumentText(name), number);
    }
    popup_.Sort(1, UPopupValueMenu::kByText);
    popup_.SetByValue(chosen);
}

void KCFretInstPopupManager::OnEditInstButton() {
    uint16_t chosen = GetCurrInstID();
    KCFretInstDlg editor(chosen);
    if (editor.DoModal(dialog_.window())) chosen = editor.number;
    BuildPopup(chosen);
}
