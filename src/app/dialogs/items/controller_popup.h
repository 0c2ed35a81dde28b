#pragma once

#include "app/dialogs/items/popup_classes.h"

// MIDI controllers by name, beside the field of a controller's number. The popup's entries in the dialog's
// file are numbers; a last one stands for all others.
class UMidiControllerPopup : public UPopupValueMenu {
public:
    void Init(EDLG dialog, int16_t item, int16_t field);

    void SetPopup(uint8_t controller);
    // False for the last entry, which names no controller.
    bool SetFromPopup();
    uint8_t SetFromEdit();

private:
    int16_t field_ = 0;
};
