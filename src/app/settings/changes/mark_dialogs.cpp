// Other expressions and articulations, or other places for them.

#include "app/dialogs/dialog_class.h"
#include "app/dialogs/items/popups.h"
#include "app/settings/changes/change_dialogs.h"
#include "app/settings/choosers/selection_dialog.h"

namespace {

struct MarksForm {
    int16_t id;
    int16_t all, one, find, chooseFind, replace, replacement, chooseReplacement, position, horz,
        vert;  // items
    int16_t (*choose)(WindowRef parent, int16_t number);
};

constexpr MarksForm kExpressionsForm{
    29294, 5, 6, 7, 8, 9, 11, 12, 13, 15, 17, [](WindowRef parent, int16_t number) {
        bool text = true;
        return SelectStaffExpression(parent, number, text);
    }};
constexpr MarksForm kArticulationsForm{
    29295, 5, 14, 6, 7, 8, 15, 16, 17, 11, 13, [](WindowRef parent, int16_t number) {
        return ArticulationSelectionDialog(parent, &number, nullptr, true), number;
    }};

class MarksDialog : public KCTamsorDialog {
public:
    MarksDialog(const MarksForm& form, MarkChange& change)
        : KCTamsorDialog(form.id), form_(form), change_(change) {}

private:
    bool OnInitDialog() override {
        SetDlgItemSignedShort(form_.find, 1);
        SetDlgItemUserLong(form_.horz, 0), SetDlgItemUserLong(form_.vert, 0);
        SetTamsorPopupByIndex(dialog(), form_.position, 1);
        find_all(true);
        return true;
    }

    void find_all(bool all) {
        CheckDlgButton(form_.all, all), CheckDlgButton(form_.one, !all);
        EnableDlgItem(form_.find, !all), EnableDlgItem(form_.chooseFind, !all);
    }

    bool choose_into(int16_t field) {
        const int16_t chosen = form_.choose(dialog().window(), GetDlgItemSignedShort(field));
        if (chosen) SetDlgItemSignedShort(field, chosen);
        return chosen;
    }

    intptr_t OnWM_COMMAND(int item, int, intptr_t, intptr_t) override {
        if (item == form_.all || item == form_.one) find_all(item == form_.all);
        if (item == form_.chooseFind) choose_into(form_.find);
        if (item == form_.chooseReplacement && choose_into(form_.replacement)) SetDlgButton(form_.replace);
        return 0;
    }

    void OnOK() override {
        const auto number_if = [this](bool wanted, int16_t field) {
            return wanted ? GetDlgItemSignedShort(field) : int16_t(0);
        };
        change_ = {number_if(IsRadioButtonChecked(form_.one), form_.find),
                   number_if(IsCheckboxChecked(form_.replace), form_.replacement),
                   {GetDlgItemUserLong(form_.horz), GetDlgItemUserLong(form_.vert)},
                   GetTamsorPopupIndex(dialog(), form_.position) == 2};
        KCTamsorDialog::OnOK();
    }

    const MarksForm& form_;
    MarkChange& change_;
};

}  // namespace

bool ChangeStaffExpressionsDialog(WindowRef parent, MarkChange& change) {
    return MarksDialog(kExpressionsForm, change).DoModal(parent);
}

bool PosArticDialog(WindowRef parent, MarkChange& change) {
    return MarksDialog(kArticulationsForm, change).DoModal(parent);
}
