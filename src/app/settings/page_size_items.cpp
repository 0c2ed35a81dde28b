#include "app/settings/page_size_items.h"

#include <algorithm>

#include "app/dialogs/dialog_class.h"
#include "engine/utility/texts/texts.h"
#include "texts/304-messages.h"

void PageSizeItems::Init() {
    popup_.Init(dialog_.dialog(), items_.popup, false);
    popup_.Add(kCustomPaperName);
}

OVPU PageSizeItems::width() const { return dialog_.GetDlgItemUserLong(items_.width, unit); }
OVPU PageSizeItems::height() const { return dialog_.GetDlgItemUserLong(items_.height, unit); }

void PageSizeItems::Show(OVPU width, OVPU height) {
    dialog_.SetDlgItemUserLong(items_.width, width, unit);
    dialog_.SetDlgItemUserLong(items_.height, height, unit);
    OnChangePageSizeEdit();
}

bool PageSizeItems::OnCommand(int item) {
    if (item == items_.popup)
        OnSelchangeSizePopup();
    else if (item == items_.width || item == items_.height)
        OnChangePageSizeEdit();
    else if (item == items_.portrait || item == items_.landscape)
        turn_page(item == items_.landscape);
    else
        return false;
    return true;
}

void PageSizeItems::OnChangePageSizeEdit() {
    dialog_.CheckRadioButton(items_.portrait, items_.landscape,
                             height() < width() ? items_.landscape : items_.portrait);
    const int32_t listed = popup_.find(width(), height());
    popup_.SetIndex(listed ? listed : popup_.count() + 1);
}

void PageSizeItems::OnSelchangeSizePopup() {
    const std::optional<PageSize> size = popup_.chosen();
    if (!size) return;
    dialog_.IsRadioButtonChecked(items_.landscape) ? Show(size->height, size->width)
                                                   : Show(size->width, size->height);
}

void PageSizeItems::turn_page(bool landscape) {
    const auto [smaller, larger] = std::minmax({width(), height()});
    landscape ? Show(larger, smaller) : Show(smaller, larger);
}
