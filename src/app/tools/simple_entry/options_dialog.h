#pragma once

#include "app/dialogs/dialog_class.h"
#include "app/dialogs/items/popup_classes.h"
#include "platform/event.h"

// The switches of simple entry, and which table of keys it goes by. OK sets them all; the caller shows or
// hides the caret.
class KCSimpleOptionsDialog : public KCTamsorDialog {
public:
    KCSimpleOptionsDialog() : KCTamsorDialog(10225) {}

    bool OnInitDialog() override;
    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override;
    void OnOK() override;

private:
    void UpdateDependencies();
    void BuildKeyshortsPopup();

    UPopupValueMenu shortcutPopup;
};

// Ends with the first key that is pressed; Escape cancels.
class KCSimpleWaitforKeyDlg : public KCTamsorDialog {
public:
    explicit KCSimpleWaitforKeyDlg(int32_t prompt) : KCTamsorDialog(29320), prompt_(prompt) {}

    bool OnInitDialog() override;
    intptr_t OnMSG(unsigned message, intptr_t wParam, intptr_t lParam) override;

    char32_t character = 0, capital = 0;
    bool option = false, shift = false, caps_lock = false;

private:
    void OnKeyDown(const platform::Event& key);

    const int32_t prompt_;  // a text
};
