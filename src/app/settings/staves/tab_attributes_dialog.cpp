#include "app/settings/staves/tab_attributes_dialog.h"

#include <algorithm>

#include "app/dialogs/dialog.h"
#include "app/dialogs/dialog_class.h"
#include "app/dialogs/items/popups.h"
#include "app/dialogs/items/typed_items.h"
#include "app/dialogs/items/user_units.h"
#include "app/settings/choosers/font_dialog.h"
#include "app/settings/fretboards/instrument_popup.h"
#include "engine/score/asks.h"
#include "engine/score/staves/staff_record.h"
#include "engine/store/options/option_variables.h"

namespace {

struct TabBox {
    int16_t item;
    StemSetting bit;
};
constexpr TabBox kTabBoxes[] = {
    {13, kTabShowsLetters}, {14, kTabErasesLines}, {15, kTabShowsClef}, {17, kStaffShowsTuplets}};

class TabAttributes : public KCTamsorDialog {
public:
    explicit TabAttributes(const STAFFSPEC_BASE& staff) : KCTamsorDialog(29441), staff(staff) {}

    STAFFSPEC_BASE staff;

private:
    enum Item : int16_t {
        kInstrument = 5,
        kEditInstrument = 6,
        kLowestFret = 7,
        kCapo = 8,
        kOffset = 9,
        kUnit = 10,
        kFontName = 11,
        kChooseFont = 12,
    };

    bool OnInitDialog() override {
        instruments_.Init(dialog(), kInstrument,
                          staff.fretInstrument ? uint16_t(staff.fretInstrument) : gDefFretInstID);
        SetDlgItemSignedShort(kLowestFret, int16_t(staff.tab_default_fret()));
        SetDlgItemSignedShort(kCapo, int16_t(staff.tab_capo()));
        unit_ = std::clamp(UnitsOfMeasurement, kUnitOVPUs, kUnitSpaces);
        SetTamsorPopupByIndex(dialog(), kUnit, unit_);
        SetDlgItemUserOFIX(kOffset, OFIX(staff.tabOffset), unit_);
        for (const TabBox& box : kTabBoxes) CheckDlgButton(box.item, (staff.stemSettings & box.bit) != 0);
        ShowFont();
        return true;
    }

    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override {
        if (notify != kItemHit) return 0;
        if (item == kEditInstrument) return instruments_.OnEditInstButton(), 1;
        if (item == kUnit) {
            const OFIX offset = GetDlgItemUserOFIX(kOffset, unit_);
            unit_ = EUNIT(GetTamsorPopupIndex(dialog(), kUnit));
            return SetDlgItemUserOFIX(kOffset, offset, unit_), 1;
        }
        if (item != kChooseFont) return 0;
        ORVENAFONT font = font_of_numbers();
        if (FontDialog(GetDialogWindow(dialog()), &font)) staff.SetOrvenaFont(font), ShowFont();
        return 1;
    }

    void OnOK() override {
        staff.fretInstrument = int16_t(instruments_.GetCurrInstID());
        staff.tabFretOffsets = uint16_t(byte(kLowestFret) << 8 | byte(kCapo));
        staff.tabOffset = GetDlgItemUserOFIX(kOffset, unit_).value;
        for (const TabBox& box : kTabBoxes)
            set_bits(staff.stemSettings, box.bit, IsCheckboxChecked(box.item));
        KCTamsorDialog::OnOK();
    }

    int byte(int16_t item) const { return std::clamp<int>(GetDlgItemSignedShort(item), 0, 255); }

    ORVENAFONT font_of_numbers() const {
        return staff.GetOrvenaFont().size ? staff.GetOrvenaFont() : OrvenaFonts[kFontTablature];
    }

    void ShowFont() { SetDlgItemEFontDescription(dialog(), kFontName, font_of_numbers()); }

    EUNIT unit_ = kUnitInches;
    KCFretInstPopupManager instruments_;
};

}  // namespace

bool TabAttributesDialog(WindowRef parent, STAFFSPEC_BASE& staff) {
    TabAttributes dialog(staff);
    if (!dialog.DoModal(parent)) return false;
    staff = dialog.staff;
    return true;
}
