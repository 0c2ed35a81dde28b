#include "app/pictures/editing/attributes_dialog.h"

#include <utility>

#include "app/dialogs/dialog_class.h"
#include "app/dialogs/items/popup_classes.h"
#include "app/pictures/editing/changes.h"
#include "app/pictures/editing/picture_names.h"
#include "app/pictures/picture_file.h"
#include "app/shell/current_view.h"
#include "engine/files/references/xfile.h"
#include "engine/records/bits.h"
#include "engine/records/tags.h"
#include "engine/score/attached/placed_graphics.h"
#include "engine/score/measures/measure.h"
#include "engine/score/pages/pages.h"
#include "engine/store/current_document.h"
#include "engine/store/options/option_variables.h"

namespace {

enum AttributeItem : int16_t {
    kKind = 6,
    kHeight = 8,
    kWidth = 10,
    kFileLabel = 11,
    kFilePath = 12,
    kOnPage = 13,
    kInMeasure = 14,
    kPages = 15,
    kFirstPage = 16,
    kLastPage = 18,
    kMeasure = 19,
    kStaff = 20,
    kAcross = 23,
    kDown = 25,
    kReference = 27,
    kX = 29,
    kY = 31,
    kWidthPercent = 34,
    kHeightPercent = 37,
    kKeepsSize = 38,
    kOwnRightPage = 40,
    kRightAcross = 42,
    kRightX = 44,
    kRightY = 46,
    kChooseFile = 53,
    kLinked = 54,
    kOpenFile = 55,  // has no action
};

// What the entries of kPages stand for.
enum PagesEntry : int32_t { kOnePage = 1, kAllPages, kPageRange, kEvenPages, kOddPages };
constexpr uint16_t kAcrossFlags = kGraphicFromLeft | kGraphicFromRight | kGraphicFromCentre;
constexpr uint16_t kDownFlags = kGraphicFromTop | kGraphicFromBottom | kGraphicFromMiddle;
constexpr uint16_t kReferenceFlags = kGraphicWithinMargins | kGraphicWithinEdges;

uint16_t display_of(PagesEntry entry) {
    constexpr uint16_t kDisplays[] = {kGraphicOnOnePage, kGraphicOnEveryPage, kGraphicOnEveryPage,
                                      kGraphicOnEvenPages, kGraphicOnOddPages};
    return kDisplays[entry - 1];
}

PagesEntry entry_of(const TGRAPHIC& record) {
    switch (record.displayType & kGraphicPagesMask) {
        case kGraphicOnEveryPage:
            return record.firstPage == 1 && record.lastPage == 0 ? kAllPages : kPageRange;
        case kGraphicOnEvenPages:
            return kEvenPages;
        case kGraphicOnOddPages:
            return kOddPages;
        default:
            return kOnePage;
    }
}

class AttributesDialog : public KCTamsorDialog {
public:
    AttributesDialog(const GraphicID& id, const TGRAPHIC& record)
        : KCTamsorDialog(482), id(id), record(record), file_(FileOfPicture(record)) {}

    GraphicID id;  // where it is to hang
    TGRAPHIC record;

private:
    bool OnInitDialog() override {
        pages_.Init(dialog(), kPages);
        staff_.Init(dialog(), kStaff, GetTmxView() == kPageView ? curIUpage : curIUscroll, false);
        init_values(across_, kAcross, {kGraphicFromLeft, kGraphicFromCentre, kGraphicFromRight});
        init_values(right_across_, kRightAcross, {kGraphicFromLeft, kGraphicFromCentre, kGraphicFromRight});
        init_values(down_, kDown, {kGraphicFromTop, kGraphicFromMiddle, kGraphicFromBottom});
        init_values(reference_, kReference, {kGraphicWithinMargins, kGraphicWithinEdges});
        attached_to_ = id.kind == kPageGraphicTag ? kOnPage : kInMeasure;
        CheckRadioButton(kOnPage, kInMeasure, int16_t(attached_to_));
        attached_to_ == kOnPage ? show_page() : show_measure();
        SetDlgItemUserShort(kX, record.x), SetDlgItemUserShort(kY, record.y);
        SetDlgItemUserShort(kWidth, record.width), SetDlgItemUserShort(kHeight, record.height);
        SetDlgItemSignedLong(kWidthPercent, percent_of(record.width, record.naturalWidth));
        SetDlgItemSignedLong(kHeightPercent, percent_of(record.height, record.naturalHeight));
        SetGraphicPathAndType();
        return true;
    }

    static int32_t percent_of(int16_t length, uint16_t natural) {
        return natural ? length * 100 / natural : 100;
    }
    static int16_t shown_page(int16_t page) {
        return PAGESPEC::AdjustPageNumForCoverPages(page, true, false);
    }
    void init_values(UPopupValueMenu& popup, int16_t item, std::initializer_list<uint16_t> flags) {
        popup.Init(dialog(), item);
        int32_t entry = 0;
        for (const uint16_t flag : flags) popup.SetData(++entry, flag);
        popup.SetIndex(1);
    }

    void show_page() {
        across_.SetByValue(record.leftAlign & kAcrossFlags);
        down_.SetByValue(record.leftAlign & kDownFlags);
        reference_.SetByValue(record.leftAlign & kReferenceFlags);
        CheckDlgButton(kKeepsSize, (record.leftAlign & kGraphicKeepsSize) != 0);
        pages_.SetIndex(entry_of(record));
        SetDlgItemSignedShort(kFirstPage, shown_page(std::max<int16_t>(record.firstPage, 1)));
        if (entry_of(record) != kOnePage)
            SetDlgItemSignedShort(kLastPage, record.lastPage ? shown_page(record.lastPage) : int16_t(0));
        staff_.SetIndex(1);
        SetDlgItemSignedShort(kMeasure, 1);

        const bool own = record.rightAlign && (record.rightAlign != record.leftAlign ||
                                               record.rightX != record.x || record.rightY != record.y);
        CheckDlgButton(kOwnRightPage, own);
        SetDlgItemUserShort(kRightX, own ? record.rightX : record.x);
        SetDlgItemUserShort(kRightY, own ? record.rightY : record.y);
        right_across_.SetByValue((own ? record.rightAlign : record.leftAlign) & kAcrossFlags);
    }
    void show_measure() {
        staff_.SetValue(id.cmper);
        SetDlgItemSignedShort(kMeasure, id.measure);
        pages_.SetIndex(kOnePage);
        SetDlgItemSignedShort(kFirstPage, 1);
        SetDlgItemUserShort(kRightX, record.x), SetDlgItemUserShort(kRightY, record.y);
    }
    void SetGraphicPathAndType() {
        SetDlgItemText(kKind, NameOfPictureKind(file_ ? file_->kind() : kUnknownFile));
        SetDlgItemText(kFilePath, file_ ? PathOfPicture(*file_) : "");
        CheckDlgButton(kLinked, !file_ || !file_->embedded());
        EnableAttributeControls();
    }

    void EnableAttributeControls() {
        const bool on_page = IsRadioButtonChecked(kOnPage), linked = IsCheckboxChecked(kLinked);
        const bool found = file_ && !file_->IsMissing();
        const int32_t pages = pages_.GetIndex();
        for (const int16_t item : {kPages, kAcross, kDown, kReference, kKeepsSize, kOwnRightPage})
            EnableDlgItem(item, on_page);
        for (const int16_t item : {kMeasure, kStaff}) EnableDlgItem(item, !on_page);
        for (const int16_t item : {kFileLabel, kFilePath, kChooseFile}) EnableDlgItem(item, linked);
        EnableDlgItem(kLinked, found);
        EnableDlgItem(kOpenFile, linked && found);
        EnableDlgItem(kFirstPage, on_page && pages != kAllPages);
        EnableDlgItem(kLastPage, on_page && pages >= kPageRange);
        for (const int16_t item : {kRightAcross, kRightX, kRightY})
            EnableDlgItem(item, on_page && IsCheckboxChecked(kOwnRightPage));
        correct_numbers(on_page, pages >= kPageRange);
    }
    void correct_numbers(bool on_page, bool has_last_page) {
        if (!on_page) return at_least(kMeasure, 1);
        if (stored_page(kFirstPage) < 1) SetDlgItemSignedShort(kFirstPage, 1);
        if (has_last_page && GetDlgItemSignedShort(kLastPage))
            at_least(kLastPage, GetDlgItemSignedShort(kFirstPage));
    }
    void at_least(int16_t item, int16_t least) {
        if (GetDlgItemSignedShort(item) < least) SetDlgItemSignedShort(item, least);
    }
    // As all parts know it.
    int16_t stored_page(int16_t item) const {
        return PAGESPEC::AdjustPageNumForCoverPages(GetDlgItemSignedShort(item), false, true);
    }

    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override {
        if (notify != kItemHit) return 0;
        switch (item) {
            case kOnPage:
            case kInMeasure:
                if (std::exchange(attached_to_, item) != item)
                    SetDlgItemUserShort(kX, 0), SetDlgItemUserShort(kY, 0);
                CheckRadioButton(kOnPage, kInMeasure, int16_t(item));
                return EnableAttributeControls(), 1;
            case kPages:
            case kKeepsSize:
            case kOwnRightPage:
                return EnableAttributeControls(), 1;
            // A place that counted from another edge means nothing from this one.
            case kAcross:
                return forget_place(kX, record.leftAlign, across_), 1;
            case kDown:
                return forget_place(kY, record.leftAlign, down_), 1;
            case kRightAcross:
                return forget_place(kRightX, record.rightAlign, right_across_), 1;
            case kWidthPercent:
                return SetDlgItemUserShort(kWidth, length(kWidthPercent, record.naturalWidth, record.width)),
                       1;
            case kHeightPercent:
                return SetDlgItemUserShort(kHeight,
                                           length(kHeightPercent, record.naturalHeight, record.height)),
                       1;
            case kChooseFile:
                if (file_ && file_->ChooseFile(true)) file_->SaveRecord(true, true), SetGraphicPathAndType();
                return 1;
            case kLinked:
                return OnLinked(), 1;
        }
        return 0;
    }
    void forget_place(int16_t item, uint16_t stored, const UPopupValueMenu& popup) {
        if (!(stored & popup.GetData())) SetDlgItemUserShort(item, 0);
    }
    int16_t length(int16_t percent_item, uint16_t natural, int16_t stored) const {
        const int32_t percent = GetDlgItemSignedLong(percent_item);
        if (percent == percent_of(stored, natural)) return stored;  // exactly as it was
        return natural ? saturated<int16_t>(rounded(natural * double(percent) / 100)) : stored;
    }
    void OnLinked() {
        if (file_) file_->SetEmbedded(!IsCheckboxChecked(kLinked));
        SetGraphicPathAndType();
    }

    void OnOK() override {
        TGRAPHIC changed = record;
        changed.x = GetDlgItemUserShort(kX), changed.y = GetDlgItemUserShort(kY);
        changed.width = length(kWidthPercent, record.naturalWidth, record.width);
        changed.height = length(kHeightPercent, record.naturalHeight, record.height);
        if (file_) changed.embedNumber = file_->embedded();
        changed.leftAlign = changed.rightAlign = 0;
        const bool on_page = IsRadioButtonChecked(kOnPage);
        if (!(on_page ? take_page(changed) : take_measure(changed)) ||
            !ValidField(dialog(), kWidthPercent, changed.width > 0) ||
            !ValidField(dialog(), kHeightPercent, changed.height > 0))
            return;
        record = changed;
        KCTamsorDialog::OnOK();
    }
    bool take_page(TGRAPHIC& changed) {
        const auto pages = PagesEntry(pages_.GetIndex());
        SetDisplayType(changed, display_of(pages));
        changed.firstPage = pages == kAllPages ? int16_t(1) : stored_page(kFirstPage);
        const int16_t last = GetDlgItemSignedShort(kLastPage);
        changed.lastPage = pages == kOnePage                 ? changed.firstPage
                           : pages == kAllPages || last == 0 ? int16_t(0)
                                                             : stored_page(kLastPage);
        changed.leftAlign = uint16_t(across_.GetData() | down_.GetData() | reference_.GetData());
        set_bits(changed.leftAlign, kGraphicKeepsSize, IsCheckboxChecked(kKeepsSize));
        if (IsCheckboxChecked(kOwnRightPage)) {
            changed.rightAlign = uint16_t((changed.leftAlign & ~kAcrossFlags) | right_across_.GetData());
            changed.rightX = GetDlgItemUserShort(kRightX), changed.rightY = GetDlgItemUserShort(kRightY);
        }
        if (!ValidField(dialog(), kFirstPage,
                        changed.firstPage >= 1 && changed.firstPage <= CountMaxPages()) ||
            !ValidField(dialog(), kLastPage, !changed.lastPage || changed.lastPage >= changed.firstPage))
            return false;
        id = MakeGraphicID(kPageGraphicTag, pages == kOnePage ? changed.firstPage : int16_t(0), -2, -1);
        return true;
    }
    bool take_measure(TGRAPHIC& changed) {
        const int16_t measure = GetDlgItemSignedShort(kMeasure);
        if (!ValidField(dialog(), kMeasure, measure >= 1 && measure <= CountMeasures())) return false;
        SetDisplayType(changed, kGraphicOnOnePage);
        changed.firstPage = changed.lastPage = 0;
        id = MakeGraphicID(kMeasureGraphicTag, int16_t(staff_.GetValue()), measure, -1);
        return true;
    }

    int attached_to_ = kOnPage;
    std::unique_ptr<XFile> file_;  // null when the records of its file are gone
    UPopupMenu pages_;
    UStaffPopupMenu staff_;
    UPopupValueMenu across_, down_, reference_, right_across_;
};

}  // namespace

bool GraphicAttribDlg(WindowRef parent, GraphicID& id) {
    TGRAPHIC record;
    if (!LoadRecord(id, record)) return false;
    AttributesDialog dialog(id, record);
    return dialog.DoModal(parent) && ChangeGraphic(id, dialog.record, dialog.id);
}
