#include "app/setup/worksheets/answer_lists.h"

#include <strings.h>

#include <algorithm>

#include "app/setup/worksheets/section_name_dialog.h"
#include "app/setup/worksheets/worksheet_data.h"
#include "engine/utility/message_box.h"
#include "engine/utility/texts/texts.h"
#include "texts/29802-worksheets.h"
#include "texts/304-messages.h"
#include "texts/310-worksheets.h"

MultChoicePresenter::MultChoicePresenter() : file_(WorksheetsAnswerFile()), lists_(LoadSavedAnswers(file_)) {
    lists_.insert(lists_.begin(), GetWorksheetsAnswerList());
    selected_answer = lists_.front().GetCorrectIndex();
}

std::string MultChoicePresenter::GetListName(int index) const {
    return index == 0 ? HardGetString(kWorksheetsOwnList) : lists_[index].name;
}

bool MultChoicePresenter::Written(bool success) {
    if (!success) TmxMessageBox(window, kStopSign, kAnswersNotSaved, file_.GetFullPath().str());
    return success;
}

bool MultChoicePresenter::SelectList(int index) {
    if (index == current_) return true;
    if (index < 0 || index >= CountLists() || !PromptSave(true)) return false;
    current_ = index;
    selected_answer = 0;
    return true;
}

bool MultChoicePresenter::PromptSave(bool always) {
    if (!GetCurrentList().changed || !(always || IsSavedList())) return true;
    switch (TmxMessageBox(window, kYesNoCancelBox, kAskToSaveChanges, GetListName(current_))) {
        case kYesAnswer:
            return IsSavedList() ? SaveList() : SaveListAs();
        case kNoButtonAnswer:
            return true;
        default:
            return false;
    }
}

bool MultChoicePresenter::SaveList() { return Written(GetCurrentList().SaveToFile(file_)); }

bool MultChoicePresenter::SaveListAs() {
    SaveConfigFileSectionAs dialog({.dialog = 11051,
                                    .name_field = 6,
                                    .replace_question = kAskToReplaceAnswers,
                                    .reserved_name = HardGetString(kWorksheetsOwnList),
                                    .refusal = kListNameRefused},
                                   IsSavedList() ? GetCurrentList().name : std::string(), file_);
    if (!dialog.DoModal(window)) return false;
    WorksheetsAnswers copy = GetCurrentList();
    copy.name = dialog.name;
    if (!Written(copy.SaveToFile(file_))) return false;
    if (!IsSavedList()) GetCurrentList().changed = false;
    const auto same = std::find_if(lists_.begin() + 1, lists_.end(), [&](const WorksheetsAnswers& list) {
        return !strcasecmp(list.name.c_str(), copy.name.c_str());
    });
    current_ = int(same - lists_.begin());
    if (same == lists_.end())
        lists_.push_back(std::move(copy));
    else
        *same = std::move(copy);
    return true;
}

void MultChoicePresenter::DeleteList() {
    if (!IsSavedList()) return;
    Brightplay::INIFile saved(file_);
    saved.DeleteSection(GetCurrentList().name);
    if (!Written(saved.Flush())) return;
    lists_.erase(lists_.begin() + current_);
    current_ = std::min(current_, CountLists() - 1);
    selected_answer = 0;
}

bool MultChoicePresenter::DoOK() {
    WorksheetsAnswers& list = GetCurrentList();
    if (list.answers.size() < 2) return TmxMessageBox(window, kExclamationSign, kTooFewAnswers), false;
    if (HoldsWorksheetTag(list.name) || std::ranges::any_of(list.answers, HoldsWorksheetTag))
        return TmxMessageBox(window, kExclamationSign, kAnswerHoldsTag), false;
    if (!PromptSave(false)) return false;
    GetCurrentList().SetCorrectByIndex(selected_answer);
    SetWorksheetsAnswerList(GetCurrentList());
    RemoveEmptyLists();
    return true;
}

void MultChoicePresenter::RemoveEmptyLists() {
    Brightplay::INIFile saved(file_);
    // One that was emptied but not saved still has its answers in the file.
    for (auto list = lists_.begin() + 1; list != lists_.end(); ++list)
        if (list->answers.empty() && !list->changed) saved.DeleteSection(list->name);
    Written(saved.Flush());
}
