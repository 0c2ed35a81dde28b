#pragma once

#include <cstdint>

#include "app/dialogs/handle.h"
#include "app/editing/measures/key_change.h"

// A key as three items of a dialog choose it: a picture, an upright scroll bar beside it for sharps and
// flats, and a popup with major, minor and a third entry that stands for any other kind of key.
class KEYFRAMEDATA {
public:
    uint16_t key = 0;

    // While the dialog sets itself up; this must live as long as its items do.
    void Init(EDLG dialog, int16_t picture, int16_t scroll_bar, int16_t popup);
    void DoKeySystemPopup();
    // With the words of a WM_VSCROLL; false when that is about another item.
    bool DoKeyFrameScroll(intptr_t code, intptr_t lParam);

private:
    void show();

    EDLG dialog_;
    int16_t picture_ = 0, scroll_bar_ = 0, popup_ = 0;
};

// Asks for a key, and changes no record. With a mode it is the dialog for the whole piece, and also asks
// whether the notes go up or down: it starts from that mode, or else from the last answer.
bool KeySignatureDialog(WindowRef parent, uint16_t& key, KeyChangeMode* mode = nullptr,
                        bool use_callers_mode = false);
