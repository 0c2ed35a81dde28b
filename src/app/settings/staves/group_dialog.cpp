#include "app/settings/staves/group_dialog.h"

#include <algorithm>
#include <map>
#include <vector>

#include "app/dialogs/dialog_class.h"
#include "app/dialogs/items/popup_classes.h"
#include "engine/score/staves/staff_groups.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/store/undo/edits.h"
#include "engine/text/staff_names.h"
#include "platform/texts.h"
#include "texts/1000-staff-edits.h"

namespace {

class GroupDialog : public KCTamsorDialog {
public:
    GroupDialog(uint16_t list, int16_t group) : KCTamsorDialog(491), list_(list), number_(group) {}

    // Those that were changed and left, by their numbers.
    std::map<int16_t, NEWGROUP> changed;

private:
    enum Item : int16_t {
        kFirstStaff = 16,
        kLastStaff = 18,
        kName = 20,
        kBarlines = 25,
        kNoBracketButton = 38,
        kThinBracketButton = 43,
    };
    static constexpr BracketType kKinds[] = {kNoBracket,  kThickLine,    kStraightBracket,
                                             kPianoBrace, kGroupBracket, kThinBracket};

    bool OnInitDialog() override {
        first_.Init(dialog(), kFirstStaff, list_, false);
        last_.Init(dialog(), kLastStaff, list_, false);
        Load(number_);
        return true;
    }

    intptr_t OnMSG(unsigned message, intptr_t wParam, intptr_t lParam) override {
        if (message != WM_SPIN) return KCTamsorDialog::OnMSG(message, wParam, lParam);
        uint16_t list = list_;
        int16_t next = number_;
        if (NEWGROUP::SweepAllGroups(list, next, low_word(lParam) != kSpinUp) && list == list_)
            Store(), Load(next);
        return 1;
    }

    void OnOK() override {
        Store();
        KCTamsorDialog::OnOK();
    }

    void Load(int16_t number) {
        number_ = number;
        const auto known = changed.find(number);
        group_ = known == changed.end() ? NEWGROUP(list_, number) : known->second;
        SetDlgItemText(kName, GetGroupName(list_, number));
        first_.SetValue(group_.firstStaff);
        last_.SetValue(group_.lastStaff);
        SetTamsorPopupByIndex(dialog(), kBarlines, group_.GetBarlineStyle() + 1);
        const auto* kind = std::ranges::find(kKinds, group_.bracketKind);
        CheckRadioButton(kNoBracketButton, kThinBracketButton,
                         kind == std::end(kKinds) ? 0 : int16_t(kNoBracketButton + (kind - kKinds)));
    }

    // A kind of bracket that has no button stays until one is chosen.
    void Store() {
        group_.firstStaff = int16_t(first_.GetValue());
        group_.lastStaff = int16_t(last_.GetValue());
        group_.SetBarlineStyle(NEWGROUP_BARSTYLE(GetTamsorPopupIndex(dialog(), kBarlines) - 1));
        if (const int16_t chosen = WhichRadioIsChecked(kNoBracketButton, kThinBracketButton))
            group_.bracketKind = kKinds[chosen - kNoBracketButton];
        changed[number_] = group_;
    }

    const uint16_t list_;
    int16_t number_;
    NEWGROUP group_;
    UStaffPopupMenu first_, last_;
};

}  // namespace

bool EditGroupDialog(uint16_t list, int16_t group) {
    GroupDialog dialog(list, group);
    dialog.DoModal();
    Edit edit(kUndoEditStaffGroup);
    for (const auto& [number, record] : dialog.changed) record.SaveNewGroup(list, number);
    return edit.end();
}
