#include "app/settings/fretboards/instrument_dialog.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "app/settings/choosers/listen_dialogs.h"
#include "engine/playback/settings/staff_play_spec.h"
#include "engine/score/frames/layers.h"
#include "engine/store/options/option_variables.h"
#include "engine/utility/texts/texts.h"
#include "platform/controls/form.h"
#include "texts/10245-fretted-instruments.h"

namespace {

constexpr int16_t kInstrumentDialog = 205, kDiatonicDialog = 10803;
constexpr size_t kLongestDefinition = 256;

enum InstrumentItem : int16_t {
    kStringCountItem = 9,
    kFretCountItem = 10,
    kListenItem = 11,
    kDiatonicItem = 12,
    kDefineFretsItem = 13,
    kPlayAllItem = 14,
    kMoreStringsItem = 15,
    kStringItem = 18,  // behind these three come those of each string
    kPitchItem = 42,
    kPlayStringItem = 66,
};
constexpr int kStringsOfFirstColumn = 6;
constexpr int16_t kDefinitionItem = 5;

// 0 for an item of another kind.
int string_of_item(int item, InstrumentItem before_first) {
    const int string = item - before_first;
    return string >= 1 && string <= KCFretInst::kMostStrings ? string : 0;
}

std::string text_definition(const KCFretInst& instrument) {
    char text[kLongestDefinition];
    instrument.GetDiatonicTextDefinition(text, sizeof text);
    return text;
}

}  // namespace

KCFretInstDlg::KCFretInstDlg(uint16_t instrument)
    : DefinitionDialog(kInstrumentDialog, {3, 4, 5, 6, 7, 8},
                       {kGuitarName, kUndoFrettedInstruments, kAskToChangeInstrument}, gDefFretInstID) {
    number = instrument;
}

bool KCFretInstDlg::OnInitDialog() {
    open();
    SetStringFocus(1);
    player_.Init();
    return true;
}

intptr_t KCFretInstDlg::OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) {
    const int edited = string_of_item(item, kPitchItem), played = string_of_item(item, kPlayStringItem);
    if (notify == kGotFocus && edited) return SetStringFocus(edited), true;
    if (notify == kLostFocus) {
        if (edited) OnStringEdit(edited);
        if (item == kStringCountItem) OnChangeNumStrings();
        if (item == kFretCountItem) OnChangeNumFrets();
        return edited || item == kStringCountItem || item == kFretCountItem;
    }
    if (notify != kItemHit) return false;
    if (played) return play(played, played), true;
    switch (item) {
        case kListenItem:
            return OnListen(), true;
        case kDiatonicItem:
            return OnCheckDiatonic(), true;
        case kDefineFretsItem:
            return define_frets(), true;
        case kPlayAllItem:
            read_fields();
            return play(instrument_.GetNumStrings(), 1), true;
        default:
            return OnDefinitionCommand(item);
    }
}

std::string KCFretInstDlg::name_of(uint16_t of) const {
    char name[KCFretInst::kNameSize];
    KCFretInst(of).GetName(name, sizeof name);
    return name;
}

std::string KCFretInstDlg::name() const {
    char name[KCFretInst::kNameSize];
    instrument_.GetName(name, sizeof name);
    return name;
}

void KCFretInstDlg::load(uint16_t of) {
    instrument_.LoadFretInst(of);
    SetDlgItemUnsignedShort(kFretCountItem, uint16_t(instrument_.GetNumFrets()));
    SetDlgItemUnsignedShort(kStringCountItem, uint16_t(instrument_.GetNumStrings()));
    CheckDlgButton(kDiatonicItem, !instrument_.is_chromatic());
    ChangeNumStrings(instrument_.GetNumStrings());
}

void KCFretInstDlg::read_fields() {
    for (int string = 1; string <= instrument_.GetNumStrings(); ++string) OnStringEdit(string);
    OnChangeNumStrings();
    OnChangeNumFrets();
}

void KCFretInstDlg::store(uint16_t as) {
    if (!IsCheckboxChecked(kDiatonicItem)) instrument_.SetDiatonicTextDefinition("1");
    instrument_.SaveFretInst(as, true);
}

void KCFretInstDlg::ChangeNumStrings(int count) {
    for (int string = 1; string <= KCFretInst::kMostStrings; ++string) {
        for (const InstrumentItem item : {kStringItem, kPitchItem, kPlayStringItem})
            ShowHideDlgControl(int16_t(item + string), string <= count);
        if (string <= count)
            ::SetDlgItemMidiNote(dialog(), int16_t(kPitchItem + string),
                                 instrument_.GetStringPitch(int16_t(string)));
    }
    ShowHideDlgControl(kMoreStringsItem, count > kStringsOfFirstColumn);
    dialog().form()->fit_window();
    if (count < focused_string_) SetStringFocus(1);
}

void KCFretInstDlg::SetStringFocus(int string) {
    if (string == focused_string_) return;
    focused_string_ = string;
    SetDlgItemText(kListenItem, HardGetString(kListenForString) + std::to_string(string));
}

void KCFretInstDlg::OnStringEdit(int string) {
    const auto item = int16_t(kPitchItem + string);
    const int16_t pitch = std::clamp<int16_t>(::GetDlgItemMidiNote(dialog(), item), 0, 127);
    ::SetDlgItemMidiNote(dialog(), item, pitch);
    instrument_.SetStringPitch(int16_t(string), pitch);
}

void KCFretInstDlg::OnChangeNumStrings() {
    const uint16_t count =
        std::clamp<uint16_t>(GetDlgItemUnsignedShort(kStringCountItem), 1, KCFretInst::kMostStrings);
    SetDlgItemUnsignedShort(kStringCountItem, count);
    if (count == instrument_.GetNumStrings()) return;
    instrument_.SetNumStrings(int16_t(count));
    ChangeNumStrings(count);
}

void KCFretInstDlg::OnChangeNumFrets() {
    const uint16_t count =
        std::min<uint16_t>(GetDlgItemUnsignedShort(kFretCountItem), KCFretInst::kMostFrets);
    SetDlgItemUnsignedShort(kFretCountItem, count);
    instrument_.SetNumFrets(int16_t(count));
}

void KCFretInstDlg::OnListen() {
    player_.StopMidi();
    if (const auto heard = ListenMIDINote(dialog().window())) {
        ::SetDlgItemMidiNote(dialog(), int16_t(kPitchItem + focused_string_), heard->data1);
        OnStringEdit(focused_string_);
    }
    player_.StartMidi();
}

bool KCFretInstDlg::define_frets() {
    KCDiatonicInstDlg frets(text_definition(instrument_));
    if (!frets.DoModal(dialog().window())) return false;
    instrument_.SetDiatonicTextDefinition(frets.definition.c_str());
    CheckDlgButton(kDiatonicItem, !instrument_.is_chromatic());
    return true;
}

void KCFretInstDlg::OnCheckDiatonic() {
    if (IsCheckboxChecked(kDiatonicItem) && !define_frets()) CheckDlgButton(kDiatonicItem, false);
}

// One after the other, up or down.
void KCFretInstDlg::play(int first_string, int last_string) {
    std::vector<MIDI_NOTE> notes;
    const int step = first_string > last_string ? -1 : 1;
    for (int string = first_string; string != last_string + step; string += step)
        notes.push_back({uint8_t(instrument_.GetStringPitch(int16_t(string))), uint8_t(primeAMP)});
    player_.ArpegMidiNotes(GetVirtualChannel(1, GetCurrentLayer()), notes);
}

KCDiatonicInstDlg::KCDiatonicInstDlg(std::string text)
    : KCTamsorDialog(kDiatonicDialog), definition(std::move(text)) {}

bool KCDiatonicInstDlg::OnInitDialog() { return SetDlgItemText(kDefinitionItem, definition), true; }

void KCDiatonicInstDlg::OnOK() {
    definition = GetDlgItemText(kDefinitionItem).substr(0, kLongestDefinition - 1);
    KCTamsorDialog::OnOK();
}
