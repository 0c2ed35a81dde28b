#pragma once

#include <vector>

#include "app/dialogs/handle.h"
#include "app/setup/worksheets/answer_list.h"

// The lists that the dialog of answers offers, and what its buttons do to them. The first one is the
// worksheet's own, the others are kept in the file of answers.
class MultChoicePresenter {
public:
    MultChoicePresenter();

    int CountLists() const { return int(lists_.size()); }
    std::string GetListName(int index) const;
    WorksheetsAnswers& GetCurrentList() { return lists_[current_]; }
    int GetCurrentListIndex() const { return current_; }
    bool IsSavedList() const { return current_ > 0; }

    // False when a person keeps the old one, to save it first.
    bool SelectList(int index);
    bool SaveList();
    bool SaveListAs();
    void DeleteList();
    // Takes the current list for the worksheet. False when the dialog has to stay open.
    bool DoOK();
    // Saved lists without answers go from the file.
    void RemoveEmptyLists();

    int selected_answer = 0;     // in the current list; OK makes it the correct one
    WindowRef window = nullptr;  // messages stand over it

private:
    bool PromptSave(bool always);
    bool Written(bool success);

    const Brightplay::HFile file_;
    std::vector<WorksheetsAnswers> lists_;
    int current_ = 0;
};
