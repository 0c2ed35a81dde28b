#include "app/pictures/foreign/scanned_score_dialogs.h"

#include <algorithm>

#include "engine/store/options/option_variables.h"
#include "engine/store/options/options.h"
#include "engine/store/undo/edits.h"
#include "engine/utility/message_box.h"
#include "engine/utility/texts/texts.h"
#include "texts/10243-what-files-hold.h"
#include "texts/29560-printing.h"

namespace {

enum OptionsItem : int16_t { kDefaultOrder = 13, kOwnOrder = 14, kOrderHelp = 15, kOrderLabel = 16 };
enum OrderItem : int16_t { kAddPage = 6, kRemovePage = 7, kFileList = 8, kMoveUp = 9, kMoveDown = 10 };

}  // namespace

// ---- size and order

bool KCImportScoreFileOptions::OnInitDialog() {
    size_.Init();
    size_.Show(OVPU(uPageFormat.pageWidth), OVPU(uPageFormat.pageHeight));
    CheckRadioButton(kDefaultOrder, kOwnOrder, kOwnOrder);
    for (const int16_t item : {kDefaultOrder, kOwnOrder, kOrderHelp, kOrderLabel})
        EnableDlgItem(item, offers_order_);
    return true;
}

intptr_t KCImportScoreFileOptions::OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) {
    if (size_.OnCommand(item)) return 1;
    if (notify || item != kOrderHelp) return 0;
    TmxMessageBox(nullptr, kExclamationSign, kOrderOfScannedFiles);
    return 1;
}

void KCImportScoreFileOptions::OnOK() {
    fileOrderDefault = IsRadioButtonChecked(kDefaultOrder);
    pageWidth = size_.width(), pageHeight = size_.height();
    Edit edit(kUndoScoreFormat);
    uPageFormat.pageWidth = pageWidth.value, uPageFormat.pageHeight = pageHeight.value;
    PackGlobals();
    edit.end();
    KCTamsorDialog::OnOK();
}

// ---- files and pages

KCImportScoreFileOrder::KCImportScoreFileOrder(const std::vector<ORVENAFILE>& files)
    : KCTamsorDialog(29743), lines_{Line()} {
    lines_.insert(lines_.end(), files.begin(), files.end());
}

std::vector<KCImportScoreFileOrder::TPage> KCImportScoreFileOrder::pages() const {
    std::vector<TPage> pages;
    for (size_t i = 0; i < lines_.size(); ++i) {
        if (!lines_[i])
            pages.push_back({int32_t(pages.size() + 1), int32_t(i), {}});
        else
            pages.back().files.insert(pages.back().files.begin(), *lines_[i]);
    }
    return pages;
}

bool KCImportScoreFileOrder::OnInitDialog() {
    list_ = KCListBox(dialog(), kFileList, {.multiple = true});
    show({1});
    return true;
}

void KCImportScoreFileOrder::show(const std::vector<int>& chosen) {
    list_.ResetListBox();
    int page = 0;
    for (const Line& line : lines_)
        list_.AddListBoxText(line ? line->CopyFileName()
                                  : "---  " + platform::fill_text(HardGetString(kScannedPageMark), {++page}) +
                                        "  ---");
    for (const int row : chosen) list_.ListBoxSelItemRange(row, row, true);
    OnImportScoreFilelist();
}

void KCImportScoreFileOrder::OnImportScoreFilelist() {
    const std::vector<int> rows = list_.GetListBoxSelItems();
    const bool can = !rows.empty() && rows.front() > 0;
    for (const int16_t item : {kAddPage, kMoveUp, kMoveDown}) EnableDlgItem(item, can);
    EnableDlgItem(kRemovePage, can && std::ranges::none_of(
                                          rows, [this](int row) { return lines_[size_t(row)].has_value(); }));
}

intptr_t KCImportScoreFileOrder::OnWM_COMMAND(int item, int, intptr_t, intptr_t) {
    switch (item) {
        case kFileList:
            return OnImportScoreFilelist(), 1;
        case kAddPage:
            return OnImportScoreAddpage(), 1;
        case kRemovePage:
            return OnImportScoreRemovepage(), 1;
        case kMoveUp:
        case kMoveDown:
            return move_selected(item == kMoveUp ? -1 : 1), 1;
    }
    return 0;
}

void KCImportScoreFileOrder::OnImportScoreAddpage() {
    std::vector<int> rows = list_.GetListBoxSelItems();
    if (rows.empty() || rows.front() == 0) return;
    lines_.insert(lines_.begin() + rows.front(), Line());
    for (int& row : rows) ++row;
    show(rows);
}

void KCImportScoreFileOrder::OnImportScoreRemovepage() {
    const std::vector<int> rows = list_.GetListBoxSelItems();
    if (rows.empty() || rows.front() == 0) return;
    for (size_t i = rows.size(); i-- > 0;)
        if (!lines_[size_t(rows[i])]) lines_.erase(lines_.begin() + rows[i]);
    show({rows.front() - 1});
}

// One line up or down. A mark never passes another.
void KCImportScoreFileOrder::move_selected(int step) {
    std::vector<int> rows = list_.GetListBoxSelItems();
    const int last = int(lines_.size()) - 1;
    if (rows.empty() || rows.front() == 0 || (step < 0 ? rows.front() == 1 : rows.back() == last)) return;
    if (step > 0) std::ranges::reverse(rows);
    for (int& row : rows) {
        if (!lines_[size_t(row)] && !lines_[size_t(row + step)]) break;
        std::swap(lines_[size_t(row)], lines_[size_t(row + step)]);
        row += step;
    }
    show(rows);
}

bool KCImportScoreFileOrder::HaveEmptyPages() const {
    return std::ranges::any_of(pages(), [](const TPage& page) { return page.files.empty(); });
}

void KCImportScoreFileOrder::OnOK() {
    if (HaveEmptyPages())
        TmxMessageBox(nullptr, kExclamationSign, kEmptyScannedPages);
    else
        KCTamsorDialog::OnOK();
}
