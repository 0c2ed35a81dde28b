#include "app/settings/bracket_dialog.h"

#include "app/dialogs/dialog_class.h"
#include "app/dialogs/messages.h"
#include "engine/engraving/signs/brackets.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/contexts/scaling.h"
#include "engine/store/options/option_variables.h"

namespace {

class BracketListDialog : public KCTamsorDialog {
public:
    explicit BracketListDialog(std::span<BRACKSPEC> brackets)
        : KCTamsorDialog(431),
          brackets_(brackets),
          count_(int(std::ranges::find(brackets, kNoBracket, &BRACKSPEC::kind) - brackets.begin())) {}

    bool OnInitDialog() override {
        if (count_ == 0) add();
        show(0);
        return true;
    }

    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override {
        if (notify != kItemHit) return 0;
        if (item == kNumber) {
            const int typed = GetDlgItemSignedShort(kNumber) - 1;
            if (typed >= 0 && typed < count_) turn_to(typed);
        } else if (item == kAdd) {
            store(), add(), show(shown_);
        } else if (item == kDelete && count_ > 0) {
            std::shift_left(brackets_.begin() + shown_, brackets_.begin() + count_, 1);
            brackets_[size_t(--count_)] = {};
            show(shown_);
        } else {
            return 0;
        }
        return 1;
    }

    intptr_t OnMSG(unsigned message, intptr_t wParam, intptr_t lParam) override {
        if (message != WM_SPIN) return KCTamsorDialog::OnMSG(message, wParam, lParam);
        turn_to(shown_ + (int16_t(lParam) == kSpinDown ? -1 : 1));
        return 1;
    }

    void OnOK() override {
        store();
        KCTamsorDialog::OnOK();
    }

private:
    enum Item : int16_t {
        kFirstKind = 5,
        kLastKind = 9,
        kHorz = 11,
        kTop = 13,
        kBottom = 15,
        kNumber = 18,
        kSpinner = 19,
        kAdd = 20,
        kDelete = 21
    };
    static constexpr BracketType kKinds[] = {kThickLine, kStraightBracket, kPianoBrace, kGroupBracket,
                                             kThinBracket};

    bool has_room() const { return count_ < std::ssize(brackets_); }

    void add() {
        if (has_room()) brackets_[size_t(count_++)] = {.kind = kPianoBrace, .horz = int16_t(DefBracketPos)};
    }

    // A kind that has no button stays until one is chosen.
    void store() {
        if (count_ == 0) return;
        BRACKSPEC& bracket = brackets_[size_t(shown_)];
        if (const int16_t chosen = WhichRadioIsChecked(kFirstKind, kLastKind))
            bracket.kind = kKinds[chosen - kFirstKind];
        bracket.horz = GetDlgItemUserShort(kHorz);
        bracket.top = GetDlgItemUserShort(kTop);
        bracket.bottom = GetDlgItemUserShort(kBottom);
    }

    void turn_to(int index) { store(), show(index); }

    void show(int index) {
        shown_ = std::max(std::min(index, count_ - 1), 0);
        const BRACKSPEC bracket = count_ ? brackets_[size_t(shown_)] : BRACKSPEC();
        const auto* kind = std::ranges::find(kKinds, bracket.kind);
        CheckRadioButton(kFirstKind, kLastKind,
                         kind == std::end(kKinds) ? 0 : int16_t(kFirstKind + (kind - kKinds)));
        SetDlgItemUserShort(kHorz, bracket.horz);
        SetDlgItemUserShort(kTop, bracket.top);
        SetDlgItemUserShort(kBottom, bracket.bottom);
        SetDlgItemText(kNumber, count_ ? std::to_string(shown_ + 1) : "");
        for (int16_t item = kFirstKind; item <= kLastKind; ++item) EnableDlgItem(item, count_ > 0);
        for (const Item item : {kHorz, kTop, kBottom, kNumber, kSpinner, kDelete})
            EnableDlgItem(item, count_ > 0);
        EnableDlgItem(kAdd, has_room());
    }

    std::span<BRACKSPEC> brackets_;
    int count_, shown_ = 0;
};

}  // namespace

bool BracketDialog(platform::Window* over, std::span<BRACKSPEC> brackets) {
    return BracketListDialog(brackets).DoModal(over);
}

void DrawBracketInBox(const EHRECT& box, BracketType kind) {
    constexpr DUNIT kAboveAndBelow = 12;
    constexpr DUNIT kInsets[] = {0, 8, 8, 14, 14, 14, 8, 22, 8, 14};  // by kind
    const GrafGlobals at_origin;
    const DUNIT x = box.left + (size_t(kind) < std::size(kInsets) ? kInsets[kind] : DUNIT());
    const ERECT place =
        GState::CurGState.EHRECTtoERECT({box.top + kAboveAndBelow, x, box.bottom - kAboveAndBelow, x});
    DoDrawBracket(kind, place.top, place.bottom, place.left, kDrawSign);
}
