#include "app/dialogs/items/item_lists.h"

#include <algorithm>

#include "app/dialogs/display.h"
#include "app/dialogs/items/items.h"
#include "app/dialogs/record.h"
#include "platform/controls/form.h"

bool TmxMac_AppendDialogItemList(EDLG dialog, int16_t id) {
    platform::Form* form = dialog.form();
    const int16_t before = GetNumDlgItems(dialog);
    if (!form || !form->append(id)) return false;
    if (TMXDLGSTUFF* record = FindTmxDlgStuff(dialog)) record->AppendDlgItemList(int16_t(before + 1));
    return true;
}

int16_t DuplicateControl(ControlRef model, EDLG dialog) {
    const ControlRef copy = model && dialog.form() ? dialog.form()->append_copy(*model) : nullptr;
    if (!copy) return 0;
    if (TMXDLGSTUFF* record = FindTmxDlgStuff(dialog)) record->AppendDlgItemList(copy->number());
    return copy->number();
}

void TmxMac_ShortenDITL(EDLG dialog, int16_t count) {
    platform::Form* form = dialog.form();
    if (!form || count <= 0) return;
    const auto kept = int16_t(std::max(form->item_count() - count, 0));
    end_displays(dialog, int16_t(kept + 1), form->item_count());
    form->shorten(kept);
    if (TMXDLGSTUFF* record = FindTmxDlgStuff(dialog)) record->ShortenDlgItemList(count);
}
