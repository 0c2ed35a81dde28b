#include "app/settings/pages/page_margins_dialog.h"

#include <map>

#include "app/dialogs/dialog.h"
#include "app/settings/pages/adjusted_ranges.h"
#include "app/settings/pages/asks.h"
#include "app/shell/commands/commands.h"
#include "app/shell/current_view.h"
#include "app/shell/life/stored_places.h"
#include "engine/layout/update.h"
#include "engine/score/pages/pages.h"
#include "engine/store/current_document.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/options/options.h"
#include "engine/store/undo/edits.h"
#include "engine/utility/message_box.h"
#include "engine/utility/texts/texts.h"
#include "platform/windows/windows.h"
#include "texts/29460-page-layout.h"
#include "texts/3000-page-edits.h"

namespace {

// gPageLayoutOptions.
enum PageLayoutOption : uint16_t {
    kAdjustsPageInView = 0x0000,
    kAdjustsAllPages = 0x0004,
    kAdjustsOneSide = 0x0008,
    kAdjustsPageRange = 0x000C,
    kAdjustedPagesBits = 0x000C,
    kMarginsStayInside = 0x8000,
};

enum PageMarginItem : int16_t {
    kPageInViewRadio = 8,
    kAllPagesRadio = 9,
    kLeftPagesRadio = 10,
    kRightPagesRadio = 11,
    kPageRangeRadio = 12,
    kPageInViewNumber = 13,
    kFromPageEdit = 14,
    kToPageEdit = 15,
    kAlternatingBox = 24,
    kTopMarginBox = 25,
};

constexpr struct {
    int16_t item, box;
    int16_t PageMargins::*field;
    int sign;  // of a margin inside the page
    bool* checked;
} kPageMarginItems[] = {
    {4, kTopMarginBox, &PageMargins::top, -1, &KCPgLayoutEditPageMargins::m_bTopIsChecked},
    {5, 26, &PageMargins::left, 1, &KCPgLayoutEditPageMargins::m_bLeftIsChecked},
    {6, 28, &PageMargins::right, -1, &KCPgLayoutEditPageMargins::m_bRightIsChecked},
    {7, 27, &PageMargins::bottom, 1, &KCPgLayoutEditPageMargins::m_bBottomIsChecked}};

PageMargins margins_of(const PAGESPEC& page) {
    return {page.topMargin, page.leftMargin, page.bottomMargin, page.rightMargin};
}

void set_margins(PAGESPEC& page, const PageMargins& margins) {
    page.topMargin = margins.top, page.leftMargin = margins.left;
    page.bottomMargin = margins.bottom, page.rightMargin = margins.right;
}

bool has_room_for_music(const PAGESPEC& page) {
    ERECT inside;
    page.GetMarginRect(inside);
    return inside.left < inside.right && inside.bottom < inside.top;
}

// The first page, a left one and a right one.
bool has_room_for_music(const PAGEFORMAT& format) {
    for (int16_t number = 1; number <= 3; ++number) {
        PAGESPEC page;
        page.InitToDefault(number, 1, format);
        if (!has_room_for_music(page)) return false;
    }
    return true;
}

int16_t radio_of_stored_range() {
    switch (gPageLayoutOptions & kAdjustedPagesBits) {
        case kAdjustsAllPages:
            return kAllPagesRadio;
        case kAdjustsOneSide:
            return AdjustPageStart % 2 ? kRightPagesRadio : kLeftPagesRadio;
        case kAdjustsPageRange:
            return kPageRangeRadio;
    }
    return kPageInViewRadio;
}

}  // namespace

bool KCPgLayoutEditPageMargins::OnInitDialog() {
    if (platform::Rect frame; LoadWinPos(kPageMarginsWindow, frame))
        GetDialogWindow(dialog())->set_frame(frame);
    for (const auto& margin : kPageMarginItems) CheckDlgButton(margin.box, *margin.checked);
    CheckRadioButton(kPageInViewRadio, kPageRangeRadio, radio_of_stored_range());
    SetDlgItemSignedShort(kFromPageEdit, AdjustPageStart);
    if (AdjustPageEnd != kThroughTheLast) SetDlgItemSignedShort(kToPageEdit, AdjustPageEnd);
    CheckDlgButton(kAlternatingBox, AdjustPageMode == kAlternatePages);
    in_view_ = margins_of(PAGESPEC(GetPageScrollVal()));
    show(in_view_);
    ShowPageInView();
    return true;
}

intptr_t KCPgLayoutEditPageMargins::OnMSG(unsigned message, intptr_t wParam, intptr_t lParam) {
    if (message == WM_ACTIVATE && wParam && DocumentInFront()) ShowPageInView();
    return KCTamsorDialog::OnMSG(message, wParam, lParam);
}

intptr_t KCPgLayoutEditPageMargins::OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) {
    if (notify != kItemHit || !DocumentInFront()) return 0;
    for (const auto& margin : kPageMarginItems)
        if (item == margin.item) return SetDlgButton(margin.box), 1;
    if (item == kFromPageEdit || item == kToPageEdit || item == kAlternatingBox)
        CheckRadioButton(kPageInViewRadio, kPageRangeRadio, kPageRangeRadio);
    else if (item < kPageInViewRadio || item > kPageRangeRadio)
        return 0;
    Edit edit(kUndoPageRange);
    store_range();
    PackGlobals();
    edit.end();
    return 1;
}

void KCPgLayoutEditPageMargins::OnOK() {
    if (!DocumentInFront()) return;
    store_range();
    std::map<int16_t, PAGESPEC> pages;
    const int step = AdjustPageMode == kAlternatePages ? 2 : 1;
    for (int number = AdjustPageStart; number <= AdjustPageEnd; number += step) {
        PAGESPEC page;
        if (!page.LoadPageSpec(int16_t(number))) break;
        set_margins(page, changed(margins_of(page)));
        pages[int16_t(number)] = page;
    }
    const PAGEFORMAT format = GetUpdatePageFormatForScore() ? changed(uPageFormat) : uPageFormat;
    if (!std::ranges::all_of(pages, [](const auto& page) { return has_room_for_music(page.second); }) ||
        (format != uPageFormat && !has_room_for_music(format))) {
        TmxMessageBox(GetDialogWindow(dialog()), kStopSign, kNoRoomForMusic);
        return;
    }

    Edit edit(kUndoPageMargins);
    for (const auto& [number, page] : pages) page.SavePageSpec(number);
    uPageFormat = format;
    PackGlobals();
    Force_UpdateLayout(true);
    edit.end();
    UpdateDocumentViews(CurrOrvenaDocClass::CurrentOrvenaDocument);
    in_view_ = margins_of(PAGESPEC(GetPageScrollVal()));
    show(typed_margins());
}

void KCPgLayoutEditPageMargins::OnCancel() {
    for (const auto& margin : kPageMarginItems) *margin.checked = IsCheckboxChecked(margin.box);
    platform::Window& window = *GetDialogWindow(dialog());
    SaveWinPos(kPageMarginsWindow, window.frame());
    window.hide();
}

int16_t KCPgLayoutEditPageMargins::chosen_pages() const {
    return WhichRadioIsChecked(kPageInViewRadio, kPageRangeRadio);
}

void KCPgLayoutEditPageMargins::store_range() {
    const auto store = [](PageLayoutOption option, int16_t first, int16_t last, bool alternating) {
        gPageLayoutOptions = uint16_t((gPageLayoutOptions & ~kAdjustedPagesBits) | option);
        AdjustPageStart = std::max<int16_t>(first, 1), AdjustPageEnd = range_end(last);
        AdjustPageMode = alternating ? kAlternatePages : kEveryPage;
    };
    const int16_t in_view = GetPageScrollVal();
    SetDlgItemSignedShort(kPageInViewNumber, in_view);
    switch (chosen_pages()) {
        case kAllPagesRadio:
            return store(kAdjustsAllPages, 1, kThroughTheLast, false);
        case kLeftPagesRadio:
            return store(kAdjustsOneSide, 2, kThroughTheLast, true);
        case kRightPagesRadio:
            return store(kAdjustsOneSide, 1, kThroughTheLast, true);
        case kPageRangeRadio:
            return store(kAdjustsPageRange, GetDlgItemSignedShort(kFromPageEdit),
                         GetDlgItemSignedShort(kToPageEdit), IsCheckboxChecked(kAlternatingBox));
        default:
            return store(kAdjustsPageInView, in_view, in_view, false);
    }
}

void KCPgLayoutEditPageMargins::show(const PageMargins& margins) {
    for (const auto& margin : kPageMarginItems)
        SetDlgItemUserLong(margin.item, OVPU(margin.sign * (margins.*margin.field)));
}

// While the dialog is open, pages are turned and steps undone. What was typed stays if the margins did.
void KCPgLayoutEditPageMargins::ShowPageInView() {
    const int16_t page = GetPageScrollVal();
    SetDlgItemSignedShort(kPageInViewNumber, page);
    const PageMargins margins = margins_of(PAGESPEC(page));
    if (margins != in_view_) show(in_view_ = margins);
}

PageMargins KCPgLayoutEditPageMargins::typed_margins() const {
    PageMargins margins;
    for (const auto& margin : kPageMarginItems) {
        int32_t inward = GetDlgItemUserShort(margin.item);
        if (gPageLayoutOptions & kMarginsStayInside) inward = std::max(inward, 0);
        margins.*margin.field = saturated<int16_t>(margin.sign * inward);
    }
    return margins;
}

PageMargins KCPgLayoutEditPageMargins::changed(PageMargins margins) const {
    const PageMargins typed = typed_margins();
    for (const auto& margin : kPageMarginItems)
        if (IsCheckboxChecked(margin.box)) margins.*margin.field = typed.*margin.field;
    return margins;
}

PAGEFORMAT KCPgLayoutEditPageMargins::changed(PAGEFORMAT format) const {
    if (chosen_pages() != kLeftPagesRadio) format.rightPage = changed(format.rightPage);
    if (chosen_pages() != kRightPagesRadio) format.leftPage = changed(format.leftPage);
    if (AdjustPageStart == 1 && format.useFirstPageTop && IsCheckboxChecked(kTopMarginBox))
        format.firstPageTop = typed_margins().top;
    return format;
}
