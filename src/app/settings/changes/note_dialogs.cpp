// Other durations and other noteheads.

#include "app/dialogs/dialog_class.h"
#include "app/dialogs/items/popups.h"
#include "app/settings/changes/change_dialogs.h"
#include "app/settings/choosers/font_dialog.h"
#include "app/settings/duration_palette.h"
#include "engine/graphics/fonts/typed_text.h"
#include "engine/store/options/option_variables.h"

namespace {

class DurationsDialog : public KCTamsorDialog {
public:
    explicit DurationsDialog(NOTEDUR_STUFF& change) : KCTamsorDialog(29291), change_(change) {}

private:
    enum Item : int16_t { kAll = 5, kPercent, kOne, kFrom = 9, kTo = 11, kTuplets = 14, kRebar };

    bool OnInitDialog() override {
        const DurationPaletteOptions row{.range = {2 * kWholeNote, kQuarterNote / 16}, .one_row = true};
        from_.Init(dialog(), kFrom, row), to_.Init(dialog(), kTo, row);
        from_.SetOdus(kQuarterNote / 2), to_.SetOdus(kQuarterNote / 2);
        SetTamsorPopupByValue(dialog(), kPercent, 100);
        choose(true);
        return true;
    }

    void choose(bool all) {
        CheckDlgButton(kAll, all), CheckDlgButton(kOne, !all);
        EnableDlgItem(kTuplets, all);
    }

    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override {
        if (notify == kItemHit && item >= kAll && item <= kTo) choose(item == kAll || item == kPercent);
        return 0;
    }

    void OnOK() override {
        const NOTEDUR_STUFF change{IsRadioButtonChecked(kAll),
                                   int16_t(GetTamsorPopupValue(dialog(), kPercent)),
                                   from_.GetOdus(),
                                   to_.GetOdus(),
                                   IsCheckboxChecked(kTuplets),
                                   IsCheckboxChecked(kRebar)};
        if (change.byPercent && (change.percent == 0 || change.percent == 100)) return OnCancel();
        change_ = change;
        KCTamsorDialog::OnOK();
    }

    NOTEDUR_STUFF& change_;
    UDurationPalette from_, to_;
};

class NoteheadsDialog : public KCTamsorDialog {
public:
    explicit NoteheadsDialog(NoteheadChange& change) : KCTamsorDialog(29292), change_(change) {}

private:
    enum Item : int16_t {
        kFindAll = 5,
        kFindCharacter = 7,
        kFrom,
        kChooseFrom,
        kToNormal = 11,
        kToCharacter,
        kTo,
        kChooseTo
    };

    bool OnInitDialog() override {
        CheckRadioButton(kFindAll, kFindCharacter, int16_t(kFindAll + int(change_.find)));
        CheckRadioButton(kToNormal, kToCharacter, change_.toCharacter ? kToCharacter : kToNormal);
        if (change_.from) SetDlgItemChar(dialog(), kFrom, change_.from);
        if (change_.to) SetDlgItemChar(dialog(), kTo, change_.to);
        enable_fields();
        return true;
    }

    void enable_fields() {
        for (const Item item : {kFrom, kChooseFrom})
            EnableDlgItem(item, IsRadioButtonChecked(kFindCharacter));
        for (const Item item : {kTo, kChooseTo}) EnableDlgItem(item, IsRadioButtonChecked(kToCharacter));
    }

    uint8_t character_in(int16_t field) const { return uint8_t(ToDocumentText(GetDlgItemText(field))[0]); }

    intptr_t OnWM_COMMAND(int item, int, intptr_t, intptr_t) override {
        if (item == kChooseFrom || item == kChooseTo) {
            const int16_t field = item == kChooseFrom ? kFrom : kTo;
            if (uint8_t chosen = character_in(field);
                SYMBOL_dialog(dialog().window(), &chosen, OrvenaFonts[kFontNoteheads]))
                SetDlgItemChar(dialog(), field, chosen);
        }
        enable_fields();
        return 0;
    }

    void OnOK() override {
        change_.find = NoteheadChange::Find(WhichRadioIsChecked(kFindAll, kFindCharacter) - kFindAll);
        change_.toCharacter = IsRadioButtonChecked(kToCharacter);
        change_.from = change_.find == NoteheadChange::kCharacter ? character_in(kFrom) : uint8_t(0);
        change_.to = change_.toCharacter ? character_in(kTo) : uint8_t(0);
        KCTamsorDialog::OnOK();
    }

    NoteheadChange& change_;
};

}  // namespace

bool ChangeNoteDurDialog(WindowRef parent, NOTEDUR_STUFF& change) {
    return DurationsDialog(change).DoModal(parent);
}

bool ChgNoteheadDialog(WindowRef parent, NoteheadChange& change) {
    return NoteheadsDialog(change).DoModal(parent);
}
