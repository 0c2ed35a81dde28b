#pragma once

#include "app/dialogs/items/user_units.h"
#include "app/settings/page_size_menu.h"

class KCTamsorDialog;

// The items of a dialog that ask for the size of a page: a popup of the usual ones, width and height, and
// whether it stands upright. They follow each other.
//
//     PageSizeItems size_{*this, {.popup = 5, .width = 7, .height = 9, .portrait = 10, .landscape = 11}};
//     OnInitDialog: size_.Init(), size_.Show(width, height);       OnWM_COMMAND: if (size_.OnCommand(item))
//     return 1;
class PageSizeItems {
public:
    struct Items {
        int16_t popup, width, height, portrait, landscape;
    };
    PageSizeItems(KCTamsorDialog& dialog, const Items& items) : dialog_(dialog), items_(items) {}

    void Init();
    void Show(OVPU width, OVPU height);
    OVPU width() const;
    OVPU height() const;
    // The chosen entry of the popup, from 1; the last one stands for all other sizes.
    int32_t entry() const { return popup_.GetIndex(); }
    bool OnCommand(int item);  // whether it is one of these

    EUNIT unit = kUserUnit;  // of both lengths

private:
    void OnChangePageSizeEdit();
    void OnSelchangeSizePopup();
    void turn_page(bool landscape);

    KCTamsorDialog& dialog_;
    const Items items_;
    PageSizeMenu popup_;
};
