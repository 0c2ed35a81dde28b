#include "app/documents/printing/page_format_dialog.h"

#include <algorithm>

#include "app/dialogs/dialog.h"
#include "app/dialogs/items/user_units.h"
#include "app/settings/config_file.h"
#include "engine/score/pages/systems.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/options/options.h"
#include "engine/store/undo/edits.h"
#include "engine/utility/files/ini_file.h"
#include "engine/utility/texts/texts.h"
#include "platform/texts.h"

namespace {

constexpr int16_t kPageFormatDialog = 215;
constexpr int32_t kUndoNamePartsFormat = text_id(4600, 22), kUndoNameScoreFormat = text_id(29560, 3);

enum PageFormatItem : int16_t {
    kPageSizeItem = 5,
    kPageWidthItem = 7,
    kPageHeightItem = 9,
    kPortraitItem = 10,
    kLandscapeItem = 11,
    kPagePercentItem = 12,
    kStaffHeightItem = 14,
    kSystemPercentItem = 16,
    kStaffSizeItem = 19,
    kSystemBottomItem = 31,
    kFirstSystemItem = 35,
    kFacingPagesItem = 52,
    kFirstPageItem = 62,
    kPageUnitItem = 65,
};

// A length of the format as a person sees it: `sign * stored - less`.
struct FormatLength {
    int16_t item;
    int16_t* stored;
    int sign = 1;
    int16_t needs_box = 0;
    OVPU less = 0;
};

std::vector<FormatLength> lengths_of(PAGEFORMAT& f) {
    return {{25, &f.systemTop, -1},
            {27, &f.systemLeft},
            {29, &f.systemRight, -1},
            {kSystemBottomItem, &f.systemBottom, -1, 0, 4 * kStaffSpace},  // from the staff's last line
            {33, &f.systemDistance, -1},
            {37, &f.firstSystemTop, -1, kFirstSystemItem},
            {39, &f.firstSystemLeft, 1, kFirstSystemItem},
            {41, &f.firstSystemDistance, -1, kFirstSystemItem},
            {44, &f.leftPage.top, -1},
            {46, &f.leftPage.left},
            {48, &f.leftPage.right, -1},
            {50, &f.leftPage.bottom},
            {54, &f.rightPage.top, -1, kFacingPagesItem},
            {56, &f.rightPage.left, 1, kFacingPagesItem},
            {58, &f.rightPage.right, -1, kFacingPagesItem},
            {60, &f.rightPage.bottom, 1, kFacingPagesItem},
            {63, &f.firstPageTop, -1, kFirstPageItem}};
}

void show_format_length(KCTamsorDialog& dialog, const FormatLength& length, EUNIT unit) {
    dialog.SetDlgItemUserLong(length.item, OVPU(length.sign * *length.stored) - length.less, unit);
}

void take_format_length(const KCTamsorDialog& dialog, const FormatLength& length, EUNIT unit) {
    const int32_t shown = dialog.GetDlgItemUserShort(length.item, unit);
    *length.stored = saturated<int16_t>(length.sign * (shown + length.less.value));
}

class PartFormatDialog : public KCTamsorDialog {
public:
    explicit PartFormatDialog(EXTRACTPARTSINFO& info)
        : KCTamsorDialog(18820),
          format_(info.pageFormat),
          lengths_{{6, &format_.firstSystemTop, -1},
                   {8, &format_.firstSystemLeft},
                   {10, &info.staffSpacing},
                   {12, &format_.firstPageTop, -1}} {}

    bool OnInitDialog() override {
        for (const FormatLength& length : lengths_) show_format_length(*this, length, kUserUnit);
        SetDlgItemSignedShort(kPercent, format_.pagePercent);
        return true;
    }

    void OnOK() override {
        for (const FormatLength& length : lengths_) take_format_length(*this, length, kUserUnit);
        format_.pagePercent = GetDlgItemSignedShort(kPercent);
        KCTamsorDialog::OnOK();
    }

private:
    static constexpr int16_t kPercent = 14;
    PAGEFORMAT& format_;
    std::vector<FormatLength> lengths_;
};

}  // namespace

bool FormatPartsDialog(WindowRef parent, EXTRACTPARTSINFO& info) {
    return PartFormatDialog(info).DoModal(parent);
}

KCPageFormatForParts::KCPageFormatForParts()
    : KCPageFormat(ExtractPartsInfo.pageFormat, kUndoNamePartsFormat) {}
KCPageFormatForScore::KCPageFormatForScore() : KCPageFormat(uPageFormat, kUndoNameScoreFormat) {}

KCPageFormat::KCPageFormat(PAGEFORMAT& format, int32_t undo_name)
    : KCTamsorDialog(kPageFormatDialog), format_(format), undo_name_(undo_name) {}

bool KCPageFormat::OnInitDialog() {
    SetWindowText(dialog(), HardGetString(undo_name_));
    unit_ = std::clamp(UnitsOfMeasurement, kUnitOVPUs, kUnitSpaces);
    unit_popup_.Init(dialog(), kPageUnitItem);
    unit_popup_.SetIndex(unit_);
    InitPopup();
    SetDlgItemSignedShort(kPagePercentItem, format_.pagePercent);
    SetDlgItemSignedShort(kSystemPercentItem, format_.systemPercent);
    CheckDlgButton(kFirstSystemItem, format_.useFirstSystem != 0);
    CheckDlgButton(kFacingPagesItem, format_.facingPages != 0);
    CheckDlgButton(kFirstPageItem, format_.useFirstPageTop != 0);
    show_lengths(format_);
    enable_items();
    return true;
}

void KCPageFormat::OnOK() {
    Edit edit(undo_name_);
    format_ = gather();
    PackGlobals();
    edit.end();
    KCTamsorDialog::OnOK();
}

intptr_t KCPageFormat::OnWM_COMMAND(int item, int, intptr_t, intptr_t) {
    switch (item) {
        case kPageSizeItem:
            return OnSelchangeSizePopup(), 1;
        case kPageWidthItem:
        case kPageHeightItem:
            return OnChangePageSizeEdit(), 1;
        case kPortraitItem:
        case kLandscapeItem:
            return turn_page(item == kLandscapeItem), 1;
        case kStaffHeightItem:
        case kSystemPercentItem:
            return show_staff_size(), 1;
        case kFirstSystemItem:
        case kFacingPagesItem:
        case kFirstPageItem:
            return enable_items(), 1;
        case kPageUnitItem: {
            const PAGEFORMAT shown = gather();
            unit_ = EUNIT(unit_popup_.GetIndex());
            return show_lengths(shown), 1;
        }
    }
    return 0;
}

void KCPageFormat::InitPopup() {
    size_popup_.Init(dialog(), kPageSizeItem);
    sizes_.clear();
    if (const TmxConfigFile config(kPageSizesFileName); config.VerifyConfigFile()) {
        const Brightplay::INIFile file(config.file);
        const int32_t count = LoadPageSizePopup(file, size_popup_);
        for (int32_t entry = 1; entry <= count; ++entry)
            sizes_.push_back(GetPagePopupOVPUs(file, entry, false));
    }
    size_popup_.Add(text_id(304, 34));
}

int32_t KCPageFormat::FindPageSize(OVPU larger, OVPU smaller) const {
    const auto find = [this](OVPU width, OVPU height) {
        return std::ranges::find_if(
            sizes_, [=](const auto& size) { return size && size->width == width && size->height == height; });
    };
    auto found = find(smaller, larger);
    if (found == sizes_.end()) found = find(larger, smaller);
    return int32_t(found - sizes_.begin()) + 1;
}

void KCPageFormat::OnChangePageSizeEdit() {
    const OVPU width = GetDlgItemUserLong(kPageWidthItem, unit_);
    const OVPU height = GetDlgItemUserLong(kPageHeightItem, unit_);
    CheckRadioButton(kPortraitItem, kLandscapeItem, height < width ? kLandscapeItem : kPortraitItem);
    size_popup_.SetIndex(FindPageSize(std::max(width, height), std::min(width, height)));
}

void KCPageFormat::OnSelchangeSizePopup() {
    const auto entry = size_t(size_popup_.GetIndex() - 1);
    if (entry >= sizes_.size() || !sizes_[entry]) return;
    const PageSize& size = *sizes_[entry];
    IsRadioButtonChecked(kLandscapeItem) ? show_size(size.height, size.width)
                                         : show_size(size.width, size.height);
}

void KCPageFormat::turn_page(bool landscape) {
    const auto [smaller, larger] =
        std::minmax({GetDlgItemUserLong(kPageWidthItem, unit_), GetDlgItemUserLong(kPageHeightItem, unit_)});
    landscape ? show_size(larger, smaller) : show_size(smaller, larger);
}

void KCPageFormat::show_size(OVPU width, OVPU height) {
    SetDlgItemUserLong(kPageWidthItem, width, unit_);
    SetDlgItemUserLong(kPageHeightItem, height, unit_);
    OnChangePageSizeEdit();
}

void KCPageFormat::show_staff_size() {
    SSPEC system;
    system.InitToDefault(2, 1, 2, gather());
    SetDlgItemText(kStaffSizeItem,
                   platform::fill_text(HardGetString(text_id(29560, 4)), {system.ComputeReduction() / 100}));
}

void KCPageFormat::enable_items() {
    for (const FormatLength& length : lengths_of(format_))
        if (length.needs_box) EnableDlgItem(length.item, IsCheckboxChecked(length.needs_box));
}

void KCPageFormat::show_lengths(const PAGEFORMAT& format) {
    PAGEFORMAT shown = format;
    for (const FormatLength& length : lengths_of(shown)) show_format_length(*this, length, unit_);
    SetDlgItemUserOFIX(kStaffHeightItem, OFIX(format.staffHeight * 4), unit_);
    show_size(OVPU(format.pageWidth), OVPU(format.pageHeight));
    show_staff_size();
}

PAGEFORMAT KCPageFormat::gather() const {
    PAGEFORMAT format = format_;
    for (const FormatLength& length : lengths_of(format)) take_format_length(*this, length, unit_);
    format.pageWidth = GetDlgItemUserLong(kPageWidthItem, unit_).value;
    format.pageHeight = GetDlgItemUserLong(kPageHeightItem, unit_).value;
    format.staffHeight = saturated<int16_t>(scaled(GetDlgItemUserOFIX(kStaffHeightItem, unit_).value, 1, 4));
    format.pagePercent = GetDlgItemSignedShort(kPagePercentItem);
    format.systemPercent = GetDlgItemSignedShort(kSystemPercentItem);
    format.useFirstSystem = IsCheckboxChecked(kFirstSystemItem);
    format.facingPages = IsCheckboxChecked(kFacingPagesItem);
    format.useFirstPageTop = IsCheckboxChecked(kFirstPageItem);
    return format;
}
