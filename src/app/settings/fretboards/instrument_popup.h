#pragma once

#include <cstdint>

#include "app/dialogs/items/popup_classes.h"

// A popup of the document's fretted instruments, with a button beside it that edits them.
//
//     bool OnInitDialog() override { return instruments_.Init(dialog(), 5, staff.fretInstrument), true; }
//     ...                            case 6: instruments_.OnEditInstButton();
class KCFretInstPopupManager {
public:
    void Init(EDLG dialog, int16_t item, uint16_t instrument);
    // The chosen one.
    uint16_t GetCurrInstID() const { return uint16_t(popup_.GetData()); }
    void OnEditInstButton();

private:
    void BuildPopup(uint16_t chosen);

    UPopupValueMenu popup_;
    EDLG dialog_;
};
