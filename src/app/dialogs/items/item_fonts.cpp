#include "app/dialogs/items/item_fonts.h"

#include "app/dialogs/items/items.h"
#include "platform/controls/form.h"

void SetDlgItemFont(EDLG dialog, int16_t item, const platform::Font& font) {
    if (platform::Control* control = GetDlgItem(dialog, item)) control->set_font(font);
}

void SetDlgFont(EDLG dialog, const platform::Font& font) {
    if (platform::Form* form = dialog.form()) form->set_font(font);
}
