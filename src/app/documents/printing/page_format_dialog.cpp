#include "app/documents/printing/page_format_dialog.h"

#include <algorithm>

#include "app/dialogs/dialog.h"
#include "app/dialogs/items/user_units.h"
#include "engine/score/pages/systems.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/options/options.h"
#include "engine/store/undo/edits.h"
#include "engine/utility/texts/texts.h"
#include "platform/texts.h"
#include "texts/29560-printing.h"
#include "texts/4600-edits.h"

namespace {

constexpr int16_t kPageFormatDialog = 215;

enum PageFormatItem : int16_t {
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

KCPageFormatForParts::KCPageFormatForParts() : KCPageFormat(ExtractPartsInfo.pageFormat, kUndoPartsFormat) {}
KCPageFormatForScore::KCPageFormatForScore() : KCPageFormat(uPageFormat, kUndoScoreFormat) {}

KCPageFormat::KCPageFormat(PAGEFORMAT& format, int32_t undo_name)
    : KCTamsorDialog(kPageFormatDialog),
      format_(format),
      undo_name_(undo_name),
      page_size_(*this, {.popup = 5, .width = 7, .height = 9, .portrait = 10, .landscape = 11}) {}

bool KCPageFormat::OnInitDialog() {
    SetWindowText(dialog(), HardGetString(undo_name_));
    unit_ = std::clamp(UnitsOfMeasurement, kUnitOVPUs, kUnitSpaces);
    unit_popup_.Init(dialog(), kPageUnitItem);
    unit_popup_.SetIndex(unit_);
    page_size_.Init();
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
    if (page_size_.OnCommand(item)) return 1;
    switch (item) {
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

void KCPageFormat::show_staff_size() {
    SSPEC system;
    system.InitToDefault(2, 1, 2, gather());
    SetDlgItemText(kStaffSizeItem,
                   platform::fill_text(HardGetString(kPercentOfSize), {system.ComputeReduction() / 100}));
}

void KCPageFormat::enable_items() {
    for (const FormatLength& length : lengths_of(format_))
        if (length.needs_box) EnableDlgItem(length.item, IsCheckboxChecked(length.needs_box));
}

void KCPageFormat::show_lengths(const PAGEFORMAT& format) {
    PAGEFORMAT shown = format;
    for (const FormatLength& length : lengths_of(shown)) show_format_length(*this, length, unit_);
    SetDlgItemUserOFIX(kStaffHeightItem, OFIX(format.staffHeight * 4), unit_);
    page_size_.unit = unit_;
    page_size_.Show(OVPU(format.pageWidth), OVPU(format.pageHeight));
    show_staff_size();
}

PAGEFORMAT KCPageFormat::gather() const {
    PAGEFORMAT format = format_;
    for (const FormatLength& length : lengths_of(format)) take_format_length(*this, length, unit_);
    format.pageWidth = page_size_.width().value;
    format.pageHeight = page_size_.height().value;
    format.staffHeight = saturated<int16_t>(scaled(GetDlgItemUserOFIX(kStaffHeightItem, unit_).value, 1, 4));
    format.pagePercent = GetDlgItemSignedShort(kPagePercentItem);
    format.systemPercent = GetDlgItemSignedShort(kSystemPercentItem);
    format.useFirstSystem = IsCheckboxChecked(kFirstSystemItem);
    format.facingPages = IsCheckboxChecked(kFacingPagesItem);
    format.useFirstPageTop = IsCheckboxChecked(kFirstPageItem);
    return format;
}
