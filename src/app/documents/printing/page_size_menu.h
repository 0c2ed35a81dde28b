#pragma once

#include <optional>
#include <vector>

#include "app/dialogs/items/popup_classes.h"
#include "app/settings/page_sizes.h"

// A popup of the sizes of paper that a person's file of them lists.
class PageSizeMenu : public UPopupMenu {
public:
    void Init(EDLG dialog, int16_t item);
    // The entry of this paper, whichever way it lies; 0: none.
    int32_t find(OVPU width, OVPU height) const;
    std::optional<PageSize> chosen() const;

private:
    std::vector<std::optional<PageSize>> sizes_;  // by entry
};
