#include "app/setup/worksheets/answers_dialog.h"

#include "app/dialogs/dialog.h"
#include "engine/utility/texts/texts.h"
#include "texts/310-worksheets.h"

bool MultChoiceDialog::OnInitDialog() {
    presenter_.window = GetDialogWindow(dialog());
    lists_ = KCListBox(dialog(), kLists);
    answers_.OnInitDialog(dialog(), kAnswers);
    UpdateView();
    return true;
}

void MultChoiceDialog::UpdateView() {
    for (const int16_t item : {kSaveList, kDeleteList}) EnableDlgItem(item, presenter_.IsSavedList());
    lists_.ResetListBox();
    for (int i = 0; i < presenter_.CountLists(); ++i) lists_.AddListBoxText(presenter_.GetListName(i));
    lists_.SetListBoxSelection(presenter_.GetCurrentListIndex());
    answers_.DeleteAllRows();
    for (const std::string& answer : presenter_.GetCurrentList().answers)
        answers_.SetCellText({answers_.GetRowCount(), 0}, answer, true);
    answers_.SetSelection(presenter_.selected_answer);
}

void MultChoiceDialog::StoreAnswers() {
    answers_.ExitEdit();
    std::vector<std::string> texts;
    for (int row = 0; row < answers_.GetRowCount(); ++row) texts.push_back(answers_.GetCellText({row, 0}));
    presenter_.GetCurrentList().SetAnswers(texts);
    presenter_.selected_answer = answers_.GetSelection();
}

void MultChoiceDialog::AddAnswer() {
    const int row = answers_.GetRowCount();
    answers_.SetCellText({row, 0}, HardGetString(kNewAnswer), true);
    answers_.MoveEdit(row);
}

intptr_t MultChoiceDialog::OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) {
    if (notify != kItemHit || item < kLists || item > kDeleteAnswer || item == kAnswers) return 0;
    StoreAnswers();
    WorksheetsAnswers& list = presenter_.GetCurrentList();
    int& selected = presenter_.selected_answer;
    switch (item) {
        case kLists:
            presenter_.SelectList(lists_.GetListBoxSelection());
            break;
        case kSaveList:
            presenter_.SaveList();
            break;
        case kSaveListAs:
            presenter_.SaveListAs();
            break;
        case kDeleteList:
            presenter_.DeleteList();
            break;
        case kMoveUp:
        case kMoveDown:
            selected = list.MoveAnswer(selected, item == kMoveUp ? -1 : 1);
            break;
        case kAddAnswer:
            return AddAnswer(), 1;
        case kDeleteAnswer:
            selected = list.DeleteAnswer(selected);
            break;
    }
    UpdateView();
    return 1;
}

void MultChoiceDialog::OnOK() {
    StoreAnswers();
    if (presenter_.DoOK())
        KCTamsorDialog::OnOK();
    else
        UpdateView();
}

void MultChoiceDialog::OnCancel() {
    presenter_.RemoveEmptyLists();
    KCTamsorDialog::OnCancel();
}
