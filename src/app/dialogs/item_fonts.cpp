#include "app/dialogs/item_fonts.h"

#include "app/dialogs/items.h"
#include "platform/controls/control.h"

void SetDlgItemFont(EDLG dialog, int16_t item, const platform::Font& font) {
    if (platform::Control* control = GetDlgItem(dialog, item)) control->set_font(font);
}

void SetDlgFont(EDLG dialog, const platform::Font& font) {
    for (int16_t item = GetNumDlgItems(dialog); item > 0; --item) SetDlgItemFont(dialog, item, font);
}
