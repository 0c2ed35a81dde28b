#include "app/settings/page_size_items.h"

#include <algorithm>

#include "app/dialogs/dialog_class.h"
#include "app/settings/config_file.h"
#include "engine/utility/files/ini_file.h"
#include "engine/utility/texts/texts.h"

void PageSizeItems::Init() {
    popup_.Init(dialog_.dialog(), items_.popup);
    popup_.Clear();
    sizes_.clear();
    if (const TmxConfigFile config(kPageSizesFileName); config.VerifyConfigFile(false)) {
        const Brightplay::INIFile file(config.file);
        const int32_t count = LoadPageSizePopup(file, popup_);
        for (int32_t entry = 1; entry <= count; ++entry)
            sizes_.push_back(GetPagePopupOVPUs(file, entry, false));
    }
    popup_.Add(text_id(304, 34));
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

int32_t PageSizeItems::FindPageSize(OVPU larger, OVPU smaller) const {
    const auto find = [this](OVPU width, OVPU height) {
        return std::ranges::find_if(
            sizes_, [=](const auto& size) { return size && size->width == width && size->height == height; });
    };
    auto found = find(smaller, larger);
    if (found == sizes_.end()) found = find(larger, smaller);
    return int32_t(found - sizes_.begin()) + 1;
}

void PageSizeItems::OnChangePageSizeEdit() {
    dialog_.CheckRadioButton(items_.portrait, items_.landscape,
                             height() < width() ? items_.landscape : items_.portrait);
    popup_.SetIndex(FindPageSize(std::max(width(), height()), std::min(width(), height())));
}

void PageSizeItems::OnSelchangeSizePopup() {
    const auto entry = size_t(popup_.GetIndex() - 1);
    if (entry >= sizes_.size() || !sizes_[entry]) return;
    const PageSize& size = *sizes_[entry];
    dialog_.IsRadioButtonChecked(items_.landscape) ? Show(size.height, size.width)
                                                   : Show(size.width, size.height);
}

void PageSizeItems::turn_page(bool landscape) {
    const auto [smaller, larger] = std::minmax({width(), height()});
    landscape ? Show(larger, smaller) : Show(smaller, larger);
}
