#include "app/settings/page_size_menu.h"

#include <algorithm>

#include "app/settings/config_file.h"
#include "engine/utility/files/ini_file.h"

void PageSizeMenu::Init(EDLG dialog, int16_t item, bool tell) {
    UPopupMenu::Init(dialog, item);
    Clear();
    sizes_.clear();
    const TmxConfigFile config(kPageSizesFileName);
    if (!config.VerifyConfigFile(tell)) return;
    const Brightplay::INIFile file(config.file);
    const int32_t count = LoadPageSizePopup(file, *this);
    for (int32_t entry = 1; entry <= count; ++entry) sizes_.push_back(GetPagePopupOVPUs(file, entry, false));
}

int32_t PageSizeMenu::find(OVPU width, OVPU height) const {
    const auto [smaller, larger] = std::minmax(width, height);
    for (const auto& [across, down] : {std::pair(smaller, larger), std::pair(larger, smaller)})
        for (size_t i = 0; i < sizes_.size(); ++i)
            if (sizes_[i] && sizes_[i]->width == across && sizes_[i]->height == down) return int32_t(i) + 1;
    return 0;
}

std::optional<PageSize> PageSizeMenu::chosen() const {
    const auto entry = size_t(GetIndex() - 1);
    return entry < sizes_.size() ? sizes_[entry] : std::nullopt;
}
