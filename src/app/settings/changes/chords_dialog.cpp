// What is to change in the chord symbols of a region.

#include "app/dialogs/dialog_class.h"
#include "app/dialogs/items/popup_classes.h"
#include "app/settings/changes/change_dialogs.h"
#include "app/settings/fret_style_popup.h"
#include "app/settings/transpose_dialog.h"

namespace {

template <uint16_t ChordAssign::*word, uint16_t bit>
void set_chord_bit(ChordAssign& chord, bool on) {
    set_bits(chord.*word, bit, on);
}

// A box that is neither on nor off leaves its property alone.
constexpr struct {
    int16_t item;
    void (*set)(ChordAssign&, bool);
} kChordBoxes[] = {
    {5, set_chord_bit<&ChordAssign::rootWord, kChordShowsRoot>},
    {6, set_chord_bit<&ChordAssign::rootWord, kChordRootLowercase>},
    {7, set_chord_bit<&ChordAssign::rootWord, kChordShowsSuffix>},
    {8, set_chord_bit<&ChordAssign::rootWord, kChordShowsFretboard>},
    {9, set_chord_bit<&ChordAssign::bassWord, kChordShowsBass>},
    {10, set_chord_bit<&ChordAssign::bassWord, kChordBassLowercase>},
    {13, set_chord_bit<&ChordAssign::rootWord, kChordPlaysRoot>},
    {14, set_chord_bit<&ChordAssign::rootWord, kChordPlaysSuffix>},
    {15, set_chord_bit<&ChordAssign::rootWord, kChordPlaysFretboard>},
    {16, set_chord_bit<&ChordAssign::bassWord, kChordPlaysBass>},
    {19, [](ChordAssign& chord, bool on) { chord.SetUseLocalCapo(on); }},
    {21, [](ChordAssign& chord, bool on) { chord.SetUseFretFont(on); }},
};

class ChordsDialog : public KCTamsorDialog {
public:
    ChordsDialog() : KCTamsorDialog(29293) {}

    CHORD_STUFF change;

private:
    enum Item : int16_t {
        kMovesBass = 11,
        kBassPlace,
        kTranspose = 17,
        kInterval,
        kCapo,
        kFret,
        kRestyle = 22,
        kStyle,
        kPosition,
        kHorz,
        kVert
    };
    enum BassPlaceEntry { kBassAsItIs = 1, kBassAfterRoot, kBassUnderRoot, kBassBehindBar };

    bool OnInitDialog() override {
        for (const auto& box : kChordBoxes)
            SetCheckBoxIs3State(dialog(), box.item, true), SetDlgButton3State(box.item, kStateMixed);
        SetTamsorPopupByIndex(dialog(), kBassPlace, kBassAsItIs),
            SetTamsorPopupByIndex(dialog(), kPosition, 2);
        SetDlgItemSignedShort(kFret, 0), SetDlgItemUserShort(kHorz, 0), SetDlgItemUserShort(kVert, 0);
        styles_.Init(dialog(), kStyle);
        BuildStylePopup(styles_, ChordAssign().fretStyle);
        return true;
    }

    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override {
        if (notify != kItemHit) return 0;
        if (item == kFret) SetDlgButton3State(kCapo, kStateOn);
        if (item == kInterval &&
            TransposeDialog(dialog().window(), change.diatonic, change.chromatic, nullptr) &&
            (change.diatonic || change.chromatic))
            SetDlgButton(kTranspose);
        return 0;
    }

    void OnOK() override {
        ChordAssign &mask = change.mask, &values = change.values;
        for (const auto& box : kChordBoxes)
            if (const TRISTATE state = GetDlgButton3State(box.item); state != kStateMixed)
                box.set(mask, true), box.set(values, state == kStateOn);
        if (!IsCheckboxChecked(kTranspose)) change.diatonic = change.chromatic = 0;
        change.addsOffsets = GetTamsorPopupIndex(dialog(), kPosition) == 2;
        values.chordHorz = values.fretHorz = GetDlgItemUserShort(kHorz);
        values.chordVert = values.fretVert = GetDlgItemUserShort(kVert);
        if (const int place = GetTamsorPopupIndex(dialog(), kBassPlace);
            IsCheckboxChecked(kMovesBass) && place != kBassAsItIs) {
            mask.bassWord |= kBassUnderLine | kBassAfterBar;
            set_bits(values.bassWord, kBassUnderLine, place == kBassUnderRoot);
            set_bits(values.bassWord, kBassAfterBar, place == kBassBehindBar);
        }
        values.SetLocalCapoFretNum(GetDlgItemSignedShort(kFret));
        if (IsCheckboxChecked(kRestyle))
            mask.fretStyle = UINT16_MAX, values.fretStyle = uint16_t(styles_.GetData());
        KCTamsorDialog::OnOK();
    }

    UPopupValueMenu styles_;
};

}  // namespace

CHORD_STUFF::CHORD_STUFF() {
    mask.rootWord = mask.fretStyle = 0;
    mask.chordHorz = mask.chordVert = mask.fretHorz = 0;
    values = mask;
}

bool ChangeChordDialog(WindowRef parent, CHORD_STUFF& change) {
    ChordsDialog dialog;
    if (!dialog.DoModal(parent)) return false;
    change = dialog.change;
    return true;
}
