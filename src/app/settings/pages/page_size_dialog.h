#pragma once

#include <string>
#include <vector>

#include "app/dialogs/dialog_class.h"
#include "app/dialogs/items/popup_classes.h"
#include "app/settings/pages/adjusted_ranges.h"

// Asks for a size of paper, and which pages are to have it. It changes no record.
class KCPgLayoutEditPageSize : public KCTamsorDialog {
public:
    struct StandardSize {
        std::string name;
        OVPU width, height;
    };

    KCPgLayoutEditPageSize(std::vector<StandardSize> sizes, int16_t page, OVPU page_width, OVPU page_height)
        : KCTamsorDialog(29462),
          width(page_width),
          height(page_height),
          first_page(page),
          last_page(page),
          sizes_(std::move(sizes)) {}

    // OK changes these.
    OVPU width, height;
    int16_t first_page, last_page;
    PageRangeMode mode = kEveryPage;

private:
    bool OnInitDialog() override;
    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override;
    void OnOK() override;

    void show_turned(OVPU one_side, OVPU other_side);
    void follow_size();

    std::vector<StandardSize> sizes_;
    UPopupMenu size_popup_;
};
