#pragma once

#include "app/dialogs/dialog_class.h"
#include "app/dialogs/items/list_boxes.h"
#include "app/dialogs/items/table.h"
#include "app/setup/worksheets/answer_lists.h"

// In which the answers of a multiple-choice question are written, or taken from a saved list. OK makes them
// the worksheet's, with the selected one as the correct answer.
class MultChoiceDialog : public KCTamsorDialog {
public:
    MultChoiceDialog() : KCTamsorDialog(11050) {}

private:
    enum Item : int16_t {
        kLists = 5,
        kSaveList,
        kSaveListAs,
        kDeleteList,
        kAnswers = 10,
        kMoveUp,
        kMoveDown,
        kAddAnswer,
        kDeleteAnswer,
    };

    bool OnInitDialog() override;
    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override;
    void OnOK() override;
    void OnCancel() override;

    void UpdateView();
    void StoreAnswers();
    void AddAnswer();

    MultChoicePresenter presenter_;
    KCListBox lists_;
    KCEditableTable answers_;
};
