#pragma once

#include <optional>
#include <vector>

#include "app/dialogs/items/popup_classes.h"
#include "app/settings/page_sizes.h"

// A popup of the sizes of paper that a person's file of them lists.
class PageSizeMenu : public UPopupMenu {
public:
    // A missing file leaves it empty; `tell` says so to the person.
    void Init(EDLG dialog, int16_t item, bool tell = true);
    int32_t count() const { return int32_t(sizes_.size()); }
    // The entry of this paper, whichever way it lies; 0: none.
    int32_t find(OVPU width, OVPU height) const;
    std::optional<PageSize> chosen() const;

private:
    std::vector<std::optional<PageSize>> sizes_;  // by entry
};
