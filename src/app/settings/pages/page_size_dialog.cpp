#include "app/settings/pages/page_size_dialog.h"

#include "app/dialogs/messages.h"
#include "engine/utility/texts/texts.h"
#include "texts/304-messages.h"

namespace {

enum PaperItem : int16_t {
    kPaperOfOnePage = 3,
    kPaperOfAllPages = 4,
    kPaperOfLeftPages = 5,
    kPaperOfRightPages = 6,
    kPaperOfRange = 7,
    kPaperPortrait = 14,
    kPaperLandscape = 15,
    kPaperPopup = 16,
    kPaperHeight = 17,
    kPaperWidth = 18,
    kPaperPage = 19,
    kPaperFromPage = 20,
    kPaperToPage = 21,
};

}  // namespace

bool KCPgLayoutEditPageSize::OnInitDialog() {
    size_popup_.Init(dialog(), kPaperPopup);
    for (const StandardSize& size : sizes_) size_popup_.Add(size.name);
    size_popup_.Add(kCustomPaperName);
    SetDlgItemUserLong(kPaperWidth, width), SetDlgItemUserLong(kPaperHeight, height);
    follow_size();
    CheckRadioButton(kPaperOfOnePage, kPaperOfRange, kPaperOfOnePage);
    SetDlgItemSignedShort(kPaperPage, first_page), SetDlgItemSignedShort(kPaperFromPage, first_page);
    return true;
}

intptr_t KCPgLayoutEditPageSize::OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) {
    if (notify != kItemHit) return 0;
    switch (item) {
        case kPaperPortrait:
        case kPaperLandscape:
            return show_turned(GetDlgItemUserLong(kPaperWidth), GetDlgItemUserLong(kPaperHeight)), 1;
        case kPaperPopup:
            if (const auto entry = size_t(size_popup_.GetIndex() - 1); entry < sizes_.size())
                show_turned(sizes_[entry].width, sizes_[entry].height);
            return 1;
        case kPaperHeight:
        case kPaperWidth:
            return follow_size(), 1;
        case kPaperPage:
            return CheckRadioButton(kPaperOfOnePage, kPaperOfRange, kPaperOfOnePage), 1;
        case kPaperFromPage:
        case kPaperToPage:
            return CheckRadioButton(kPaperOfOnePage, kPaperOfRange, kPaperOfRange), 1;
    }
    return 0;
}

void KCPgLayoutEditPageSize::OnOK() {
    width = GetDlgItemUserLong(kPaperWidth), height = GetDlgItemUserLong(kPaperHeight);
    const auto page_in = [this](int16_t item) { return std::max<int16_t>(GetDlgItemSignedShort(item), 1); };
    const int16_t pages = WhichRadioIsChecked(kPaperOfOnePage, kPaperOfRange);
    mode = pages == kPaperOfLeftPages || pages == kPaperOfRightPages ? kAlternatePages : kEveryPage;
    if (pages == kPaperOfOnePage)
        first_page = last_page = page_in(kPaperPage);
    else if (pages == kPaperOfRange)
        first_page = page_in(kPaperFromPage), last_page = range_end(GetDlgItemSignedShort(kPaperToPage));
    else
        first_page = pages == kPaperOfLeftPages ? 2 : 1, last_page = kThroughTheLast;
    KCTamsorDialog::OnOK();
}

void KCPgLayoutEditPageSize::show_turned(OVPU one_side, OVPU other_side) {
    const auto [shorter, longer] = std::minmax(one_side, other_side);
    const bool landscape = IsRadioButtonChecked(kPaperLandscape);
    SetDlgItemUserLong(kPaperWidth, landscape ? longer : shorter);
    SetDlgItemUserLong(kPaperHeight, landscape ? shorter : longer);
}

void KCPgLayoutEditPageSize::follow_size() {
    const OVPU across = GetDlgItemUserLong(kPaperWidth), down = GetDlgItemUserLong(kPaperHeight);
    CheckRadioButton(kPaperPortrait, kPaperLandscape, down < across ? kPaperLandscape : kPaperPortrait);
    const auto found = std::ranges::find_if(sizes_, [&](const StandardSize& size) {
        return std::minmax(size.width, size.height) == std::minmax(across, down);
    });
    size_popup_.SetIndex(int32_t(found - sizes_.begin()) + 1);
}
