#include "app/settings/staves/staff_attributes_dialog.h"

#include <array>

#include "app/dialogs/dialog.h"
#include "app/dialogs/dialog_class.h"
#include "app/dialogs/items/popup_classes.h"
#include "app/editing/staves/staff_changes.h"
#include "app/settings/alternate_notation_dialog.h"
#include "app/settings/choosers/font_dialog.h"
#include "app/settings/staves/stem_settings_dialog.h"
#include "engine/graphics/fonts/default_fonts.h"
#include "engine/score/staves/staff.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/store/options/option_variables.h"
#include "engine/text/staff_names.h"

namespace {

enum StaffItem : int16_t {
    kStaffPopup = 3,
    kFullName = 7,
    kShortName = 12,
    kTransposes = 19,
    kIsHidden = 28,
    kOwnFont = 32,
    kFontButton = 33,
    kStems = 45,
    kStemsButton = 46,
    kOtherNotation = 51,
    kNotationButton = 52,
};

// A check box for one bit of the staff's record; `inverse` ones are ticked while it is off.
struct StaffBox {
    int16_t item;
    uint16_t STAFFSPEC_BASE::*word;
    uint16_t bit;
    bool inverse = false;
};
constexpr StaffBox kStaffBoxes[] = {
    {24, &STAFFSPEC_BASE::staffOptions, 0x2000},
    {25, &STAFFSPEC_BASE::staffOptions, 0x1000},
    {26, &STAFFSPEC_BASE::staffFlags, kStaffTabDefaults, true},
    {27, &STAFFSPEC_BASE::staffOptions, kStaffIgnoresKeys},
    {kIsHidden, &STAFFSPEC_BASE::staffOptions, kStaffIsHidden},
    {29, &STAFFSPEC_BASE::staffFlags, kStaffFlatBeams},
    {kOwnFont, &STAFFSPEC_BASE::staffFlags, kStaffHasNoteheadFont},
    {37, &STAFFSPEC_BASE::staffOptions, kStaffHidesClefs, true},
    {38, &STAFFSPEC_BASE::staffOptions, kStaffRepeatsOnlyForced, true},
    {39, &STAFFSPEC_BASE::staffOptions, kStaffHidesKeys, true},
    {40, &STAFFSPEC_BASE::staffOptions, kStaffExpressionsOnlyForced, true},
    {41, &STAFFSPEC_BASE::staffOptions, kStaffHidesMeasureNumbers, true},
    {44, &STAFFSPEC_BASE::staffOptions, kStaffNoNameInScore, true},
    {kStems, &STAFFSPEC_BASE::stemSettings, kStaffShowsStems},
    {48, &STAFFSPEC_BASE::staffOptions, kStaffHidesMetres, true},
};

// What a tablature needs beside its stems, to be read without another staff. It has no boxes of its own.
constexpr uint16_t kRhythmOfTablature =
    kStaffShowsRests | kStaffShowsTies | kStaffShowsDots | kStaffShowsTuplets;

class StaffAttributes : public KCTamsorDialog {
public:
    StaffAttributes(uint16_t list, int16_t slot) : KCTamsorDialog(430), list_(list), slot_(slot) {}

    bool changed() const { return changed_; }

private:
    bool OnInitDialog() override {
        staves_.Init(dialog(), kStaffPopup, list_, false);
        Load(GetInstFromIUSlot(list_, slot_, kStaffTrack));
        return true;
    }

    intptr_t OnMSG(unsigned message, intptr_t wParam, intptr_t lParam) override {
        if (message != WM_SPIN) return KCTamsorDialog::OnMSG(message, wParam, lParam);
        // The upper arrow leads to the staff above.
        SwitchStaff(int16_t(staves_.GetData(staves_.GetIndex() + (low_word(lParam) == kSpinUp ? -1 : 1))));
        return 1;
    }

    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override {
        if (notify != kItemHit) return 0;
        switch (item) {
            case kStaffPopup:
                return SwitchStaff(int16_t(staves_.GetValue())), 1;
            case kIsHidden:
                return UpdateStaffPopupItem(), 1;
            case kFontButton:
                return ChooseFont(), 1;
            case kStemsButton:
                return ChooseStems(), 1;
            case kOtherNotation:
                if (IsCheckboxChecked(item) && !has_other_notation()) ChooseNotation();
                return 1;
            case kNotationButton:
                return ChooseNotation(), 1;
        }
        return 0;
    }

    void OnOK() override {
        Store();
        KCTamsorDialog::OnOK();
    }

    void Load(int16_t staff) {
        staff_.LoadStaffSpec(staff);
        staves_.SetValue(staff);
        STAFFSPEC shown = staff_;
        set_bits(shown.staffOptions, kStaffIsHidden, false);  // its name would say so
        for (const bool full : {true, false}) {
            SetDlgItemText(full ? kFullName : kShortName,
                           GetStaffName(shown, kStaffTrack, {.full = full, .or_default = false}));
            names_[full] = GetDlgItemText(full ? kFullName : kShortName);
        }
        for (const StaffBox& box : kStaffBoxes)
            CheckDlgButton(box.item, ((staff_.*box.word & box.bit) != 0) != box.inverse);
        CheckDlgButton(kTransposes, !staff_.transposition.is_none());
        EnableDlgItem(kTransposes, !staff_.transposition.is_none());
        CheckDlgButton(kOtherNotation, has_other_notation());
        // The font of tablature is that of its numbers.
        EnableDlgItem(kOwnFont, !staff_.is_tablature());
        EnableDlgItem(kFontButton, !staff_.is_tablature());
    }

    void Store() {
        STAFFSPEC staff = staff_;
        for (const StaffBox& box : kStaffBoxes)
            set_bits(staff.*box.word, box.bit, IsCheckboxChecked(box.item) != box.inverse);
        if (staff.is_tablature() && staff.has(kStaffShowsStems) != staff_.has(kStaffShowsStems))
            set_bits(staff.stemSettings, kRhythmOfTablature, staff.has(kStaffShowsStems));
        if (!IsCheckboxChecked(kTransposes) && !staff.transposition.is_none()) staff.transposition = {};
        if (!IsCheckboxChecked(kOtherNotation) && has_other_notation()) staff.SetAlternateNotationStuff({});
        StaffNames names;
        if (const std::string name = GetDlgItemText(kFullName); name != names_[true]) names.full = name;
        if (const std::string name = GetDlgItemText(kShortName); name != names_[false])
            names.abbreviated = name;
        changed_ |= ChangeStaff(staff, names);
    }

    void SwitchStaff(int16_t staff) {
        if (!staff || staff == staff_.staffNumber) return;
        Store();
        staves_.SetString(staves_.valueToIndex(staff_.staffNumber),
                          GetStaffName(staff_.staffNumber, 0, kStaffTrack));
        Load(staff);
    }

    void UpdateStaffPopupItem() {
        STAFFSPEC shown = staff_;
        set_bits(shown.staffOptions, kStaffIsHidden, IsCheckboxChecked(kIsHidden));
        staves_.SetString(GetStaffName(shown, kStaffTrack));
    }

    void ChooseFont() {
        ORVENAFONT font = IsCheckboxChecked(kOwnFont) && staff_.has(kStaffHasNoteheadFont)
                              ? staff_.GetOrvenaFont()
                              : OrvenaFonts[kFontNoteheads];
        if (!FontDialog(GetDialogWindow(dialog()), &font)) return;
        staff_.SetOrvenaFont(font);
        set_bits(staff_.staffFlags, kStaffHasNoteheadFont, true);
        SetDlgButton(kOwnFont);
    }

    void ChooseStems() {
        KCStemSettingsDlg stems;
        stems.Init(staff_);
        if (!stems.DoModal(GetDialogWindow(dialog()))) return;
        stems.GetStemSettings(staff_);
        SetDlgButton(kStems);
    }

    bool has_other_notation() const { return staff_.GetAlternateNotationStuff().style != kNormalNotation; }

    void ChooseNotation() {
        ALTNOTSTUFF notation = staff_.GetAlternateNotationStuff();
        if (AlternateNotationDialog(notation, GetDialogWindow(dialog())))
            staff_.SetAlternateNotationStuff(notation);
        CheckDlgButton(kOtherNotation, has_other_notation());
    }

    uint16_t list_;
    int16_t slot_;
    STAFFSPEC staff_;                   // with what the dialogs behind the buttons have changed
    std::array<std::string, 2> names_;  // as they were shown: abbreviated, full
    bool changed_ = false;
    UStaffPopupMenu staves_;
};

}  // namespace

bool StaffAttributesDialog(WindowRef parent, uint16_t list, int16_t slot, bool& changed) {
    StaffAttributes dialog(list, slot);
    const bool ok = dialog.DoModal(parent);
    changed = dialog.changed();
    return ok;
}
