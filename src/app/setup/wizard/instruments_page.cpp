#include "app/setup/wizard/instruments_page.h"

#include <ranges>
#include <utility>

#include "app/dialogs/items/list_boxes.h"
#include "app/settings/staves/add_staves_dialog.h"
#include "engine/utility/message_box.h"
#include "engine/utility/texts/texts.h"
#include "texts/29260-wizard.h"
#include "texts/308-sheets.h"
#include "texts/31999-program-messages.h"

SetupWizardInstruments::SetupWizardInstruments(const InstrumentCatalogue& catalogue, int staves)
    : KCWizardPage(10822), catalogue_(catalogue), staves_before_(staves), groups_(catalogue.groups()) {}

bool SetupWizardInstruments::OnInitDialog() {
    for (const Item list : {kInstruments, kScore}) InitListBox(dialog(), at(list), {.multiple = true});
    for (const std::string& group : groups_)
        AddListBoxText(dialog(), at(kGroups), catalogue_.shown_name(group));
    SetListBoxSelection(dialog(), at(kGroups), 0);
    show_group();
    show_score({});
    return true;
}

intptr_t SetupWizardInstruments::OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) {
    const bool twice = notify == kDoubleClicked;
    if (item < kGroups || (notify != kItemHit && !twice)) return 0;
    if (item == kGroups) show_group();
    if (item == kAdd || (item == kInstruments && twice)) OnSetupAddpart();
    if (item == kRemove || (item == kScore && twice)) OnSetupRemovepart();
    if (item == kMoveUp || item == kMoveDown) move_selected(item == kMoveUp ? -1 : 1);
    if (item == kScoreOrder && (in_score_order_ = IsCheckboxChecked(kScoreOrder))) SortScoreList();
    enable_buttons();
    return 1;
}

int SetupWizardInstruments::OnWizardNext() {
    if (catalogue_.count_staves(chosen_) > 0) return kNeighbourPage;
    TmxMessageBox(dialog().window(), kNoteSign, kNoInstrumentYet);
    return kStayOnPage;
}

// ---- changing the score's list

std::vector<TGroupPart>::iterator SetupWizardInstruments::InsertPartIntoScore(const TGroupPart& part) {
    const auto comes_later = [&](const TGroupPart& other) {
        return in_score_order_ && !other.spacer && catalogue_.rank(other) > catalogue_.rank(part);
    };
    return chosen_.insert(std::ranges::find_if(chosen_, comes_later), part);
}

void SetupWizardInstruments::OnSetupAddpart() {
    std::vector<TGroupPart> added;
    for (const int row : GetListBoxSelItems(dialog(), at(kInstruments)))
        added.push_back(offered_[size_t(row)]);
    if (staves_before_ + catalogue_.count_staves(chosen_) + catalogue_.count_staves(added) > kMostStaves) {
        TmxMessageBox(dialog().window(), kExclamationSign, kMostStavesReached, kMostStaves);
        return;
    }
    for (const TGroupPart& part : added) InsertPartIntoScore(part);
    std::vector<int> rows;
    for (const TGroupPart& part : added)
        rows.push_back(int(std::ranges::find(chosen_, part) - chosen_.begin()));
    show_score(rows);
}

void SetupWizardInstruments::OnSetupRemovepart() {
    const std::vector<int> rows = GetListBoxSelItems(dialog(), at(kScore));
    for (const int row : rows | std::views::reverse) chosen_.erase(chosen_.begin() + row);
    while (!chosen_.empty() && chosen_.back().spacer) chosen_.pop_back();
    show_score(rows.size() == 1 ? std::vector{std::min(rows[0], int(chosen_.size()) - 1)}
                                : std::vector<int>());
}

void SetupWizardInstruments::move_selected(int step) {
    std::vector<int> rows = GetListBoxSelItems(dialog(), at(kScore));
    if (step > 0) std::ranges::reverse(rows);
    if (rows.empty() || size_t(rows[0] + step) >= chosen_.size()) return;
    for (int& row : rows) std::swap(chosen_[size_t(row)], chosen_[size_t(row + step)]), row += step;
    in_score_order_ = false;
    show_score(rows);
}

// Spacers go with the instrument below them.
void SetupWizardInstruments::SortScoreList() {
    std::vector<TGroupPart> spacers;
    for (const TGroupPart& part : std::exchange(chosen_, {})) {
        if (part.spacer) {
            spacers.push_back(part);
        } else {
            chosen_.insert(InsertPartIntoScore(part), spacers.begin(), spacers.end());
            spacers.clear();
        }
    }
    show_score({});
}

// ---- showing

void SetupWizardInstruments::show_group() {
    const int32_t group = GetListBoxSelection(dialog(), at(kGroups));
    offered_ = group < 0 ? std::vector<TGroupPart>() : catalogue_.instruments_of(groups_[size_t(group)]);
    ResetListBox(dialog(), at(kInstruments));
    for (const TGroupPart& part : offered_)
        AddListBoxText(dialog(), at(kInstruments), catalogue_.shown_name(part));
    SetListBoxSelection(dialog(), at(kInstruments), 0);
}

void SetupWizardInstruments::show_score(const std::vector<int>& selected) {
    ResetListBox(dialog(), at(kScore));
    for (const TGroupPart& part : chosen_) AddListBoxText(dialog(), at(kScore), catalogue_.shown_name(part));
    for (const int row : selected) ListBoxSelItemRange(dialog(), at(kScore), row, row, true);
    CheckDlgButton(kScoreOrder, in_score_order_);
    SetDlgItemText(kStaves,
                   platform::fill_text(HardGetString(kStavesOfMost),
                                       {staves_before_ + catalogue_.count_staves(chosen_), kMostStaves}));
    enable_buttons();
}

void SetupWizardInstruments::enable_buttons() {
    const std::vector<int> rows = GetListBoxSelItems(dialog(), at(kScore));
    EnableDlgItem(kAdd, !GetListBoxSelItems(dialog(), at(kInstruments)).empty());
    EnableDlgItem(kRemove, !rows.empty());
    EnableDlgItem(kMoveUp, !rows.empty() && rows.front() > 0);
    EnableDlgItem(kMoveDown, !rows.empty() && rows.back() + 1 < std::ssize(chosen_));
}
