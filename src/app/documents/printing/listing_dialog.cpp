#include "app/documents/printing/listing_dialog.h"

#include <algorithm>

#include "app/dialogs/dialog_class.h"
#include "app/documents/printing/print_commands.h"
#include "app/settings/page_size_menu.h"
#include "engine/layout/pages/printed_pages.h"
#include "engine/store/options/option_variables.h"

namespace {

enum ListingItem : int16_t {
    kScoreItem = 5,
    kPartsItem = 6,
    kAllPagesItem = 8,
    kPageRangeItem = 9,
    kFromPageItem = 10,
    kToPageItem = 12,
    kUprightItem = 14,
    kLengthwiseItem = 15,
    kPaperItem = 17,
    kPaperWidthItem = 19,
    kPaperLengthItem = 21,
    kCentredItem = 23,
    kTiledItem = 24,
    kManualFeedItem = 25,
    kCommentsItem = 26,
    kEmbedFontsItem = 32,
};

// Paper is measured in points, what dialogs show in OVPU.
OVPU to_ovpus(double points) { return OVPU(points * kOvpuPerPoint.value); }
double to_points(OVPU length) { return double(length.value) / kOvpuPerPoint.value; }

class psADDBox : public KCTamsorDialog {
public:
    explicit psADDBox(PSListing& listing) : KCTamsorDialog(17416), listing_(listing) {}
    bool OnInitDialog() override {
        SetDlgItemText(kDate, listing_.creation_date);
        SetDlgItemText(kFor, listing_.recipient);
        return true;
    }
    void OnOK() override {
        listing_.creation_date = GetDlgItemText(kDate);
        listing_.recipient = GetDlgItemText(kFor);
        KCTamsorDialog::OnOK();
    }

private:
    enum { kDate = 6, kFor = 7 };
    PSListing& listing_;
};

class compostBox : public KCTamsorDialog {
public:
    explicit compostBox(PSListing& listing) : KCTamsorDialog(8014), listing_(listing), chosen_(listing) {}

    bool OnInitDialog() override {
        const psPageInfo page = with_first_page();
        papers_.Init(dialog(), kPaperItem);
        const int32_t listed = papers_.find(to_ovpus(page.page_width), to_ovpus(page.page_height));
        papers_.SetIndex(std::max(listed, 1));
        UpdateMaxPageSize();
        const bool lies = gPSListingPaper.was_chosen ? page.lengthwise : page.page_width > page.page_height;
        CheckRadioButton(kScoreItem, kPartsItem, kScoreItem);
        CheckRadioButton(kAllPagesItem, kPageRangeItem, kAllPagesItem);
        CheckRadioButton(kUprightItem, kLengthwiseItem, lies ? kLengthwiseItem : kUprightItem);
        CheckDlgButton(kCentredItem, page.centred);
        CheckDlgButton(kTiledItem, page.tiled);
        CheckDlgButton(kEmbedFontsItem, gPSListingPaper.embed_fonts);
        return true;
    }

    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override {
        if (notify != kItemHit) return 0;
        switch (item) {
            case kPartsItem:
                if (RefusesExtractedPart()) CheckRadioButton(kScoreItem, kPartsItem, kScoreItem);
                return 1;
            case kFromPageItem:
            case kToPageItem:
                return CheckRadioButton(kAllPagesItem, kPageRangeItem, kPageRangeItem), 1;
            case kPaperItem:
                return UpdateMaxPageSize(), 1;
            case kCommentsItem:
                psADDBox(chosen_).DoModal(dialog().window());
                return 1;
        }
        return 0;
    }

    void OnOK() override {
        listing_ = chosen_;
        listing_.parts = IsRadioButtonChecked(kPartsItem);
        listing_.manual_feed = IsCheckboxChecked(kManualFeedItem);
        if (IsRadioButtonChecked(kPageRangeItem)) {
            listing_.first_page = std::max<int16_t>(GetDlgItemSignedShort(kFromPageItem), 1);
            listing_.last_page = std::max(GetDlgItemSignedShort(kToPageItem), listing_.first_page);
        }
        const auto points = [this](int16_t item) {
            return std::max(to_points(GetDlgItemUserLong(item)), 1.);
        };
        gPSListingPaper = {{.paper_width = points(kPaperWidthItem),
                            .paper_length = points(kPaperLengthItem),
                            .lengthwise = IsRadioButtonChecked(kLengthwiseItem),
                            .centred = IsCheckboxChecked(kCentredItem),
                            .tiled = IsCheckboxChecked(kTiledItem)},
                           IsCheckboxChecked(kEmbedFontsItem),
                           true};
        KCTamsorDialog::OnOK();
    }

private:
    static psPageInfo with_first_page() {
        psPageInfo page = gPSListingPaper.page;
        GetPageSizeInPoints(1, page.page_width, page.page_height);
        return page;
    }

    void UpdateMaxPageSize() {
        const std::optional<PageSize> paper = papers_.chosen();
        if (!paper) return;
        SetDlgItemUserLong(kPaperWidthItem, paper->width);
        SetDlgItemUserLong(kPaperLengthItem, paper->height);
    }

    PSListing& listing_;
    PSListing chosen_;
    PageSizeMenu papers_;
};

}  // namespace

bool compost_dialog(PSListing& listing) { return compostBox(listing).DoModal(); }
