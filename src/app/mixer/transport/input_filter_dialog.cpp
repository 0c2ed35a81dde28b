#include "app/dialogs/dialog_class.h"
#include "app/dialogs/items/controller_popup.h"
#include "app/mixer/transport/option_dialogs.h"
#include "app/settings/choosers/listen_dialogs.h"
#include "app/shell/life/preferences.h"
#include "engine/playback/midi/queues.h"

namespace {

class InputFilter : public KCTamsorDialog {
public:
    InputFilter() : KCTamsorDialog(29531) {}

private:
    enum : int16_t {
        kNotes = 4,
        kControllers = 5,
        kPrograms = 6,
        kWheel = 7,
        kAll = 8,
        kListed = 9,
        kFirstField = 10,
        kListen = 14,
        kFirstPopup = 17,
        kSlots = std::size(theseMCNTLRS),
    };

    bool OnInitDialog() override {
        CheckDlgButton(kNotes, MINfilter.notes);
        CheckDlgButton(kControllers, MINfilter.controllers != MidiInputFilter::kNoControllers);
        CheckDlgButton(kPrograms, MINfilter.programs);
        CheckDlgButton(kWheel, MINfilter.wheel);
        CheckRadioButton(kAll, kListed,
                         MINfilter.controllers == MidiInputFilter::kListedControllers ? kListed : kAll);
        for (int16_t slot = 0; slot < kSlots; ++slot) {
            popups_[slot].Init(dialog(), kFirstPopup + slot, kFirstField + slot);
            show_controller(slot, theseMCNTLRS[slot]);
        }
        enable_controllers();
        return true;
    }

    void enable_controllers() {
        const bool on = IsCheckboxChecked(kControllers);
        for (int16_t item = kAll; item < kFirstField + kSlots; ++item) EnableDlgItem(item, on);
        for (int16_t slot = 0; slot < kSlots; ++slot) EnableDlgItem(kFirstPopup + slot, on);
    }

    void show_controller(int16_t slot, uint8_t controller) {
        SetDlgItemMidiController(dialog(), kFirstField + slot, controller);
        popups_[slot].SetPopup(controller);
    }

    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override {
        if (notify != kItemHit) return 0;
        if (item == kControllers) enable_controllers();
        if (item == kListen) listen();
        if (const int slot = item - kFirstField; slot >= 0 && slot < kSlots) popups_[slot].SetFromEdit();
        if (const int slot = item - kFirstPopup; slot >= 0 && slot < kSlots) popups_[slot].SetFromPopup();
        return 1;
    }

    void listen() {
        for (int16_t item = kNotes; item <= kListed; ++item) ResetDlgButton(item);
        for (int16_t slot = 0; slot < kSlots; ++slot) SetDlgItemBlank(kFirstField + slot);
        enable_controllers();
        ListenDialog(dialog().window(), kListenForInputFilter, [this] {
            for (MIDIPACKET packet; Rcv(packet);) note(packet);
            return false;
        });
    }

    void note(const MIDIPACKET& packet) {
        const auto kind = packet.command();
        if (kind == kMidiController) note_controller(packet.data1);
        if (kind == kMidiNoteOn || kind == kMidiNoteOff) SetDlgButton(kNotes);
        if (kind == kMidiProgram) SetDlgButton(kPrograms);
        if (kind == kMidiPitchWheel) SetDlgButton(kWheel);
    }

    // Into the first free slot; with more than there are slots, all controllers count.
    void note_controller(uint8_t controller) {
        if (!IsCheckboxChecked(kControllers)) {
            SetDlgButton(kControllers);
            CheckRadioButton(kAll, kListed, kListed);
            enable_controllers();
        }
        for (int16_t slot = 0; slot < kSlots; ++slot) {
            if (IsDlgItemBlank(kFirstField + slot)) return show_controller(slot, controller);
            if (GetDlgItemMidiController(dialog(), kFirstField + slot) == controller) return;
        }
        CheckRadioButton(kAll, kListed, kAll);
    }

    void OnOK() override {
        MINfilter = {IsCheckboxChecked(kNotes), IsCheckboxChecked(kPrograms), IsCheckboxChecked(kWheel),
                     MidiInputFilter::kNoControllers};
        if (IsCheckboxChecked(kControllers)) {
            MINfilter.controllers = IsRadioButtonChecked(kAll) ? MidiInputFilter::kAllControllers
                                                               : MidiInputFilter::kListedControllers;
            for (int16_t slot = 0; slot < kSlots; ++slot)
                theseMCNTLRS[slot] = GetDlgItemMidiController(dialog(), kFirstField + slot);
        }
        KCTamsorDialog::OnOK();
    }

    UMidiControllerPopup popups_[kSlots];
};

const Preferences kRecordingInputSettings{
    Preference(38, MINfilter.notes),
    Preference(44, MINfilter.controllers).within(0, MidiInputFilter::kListedControllers),
    Preference(46, MINfilter.programs),
    Preference(50, MINfilter.wheel),
    Preference(54, theseMCNTLRS[0]).within(0, 127),
    Preference(56, theseMCNTLRS[1]).within(0, 127),
    Preference(58, theseMCNTLRS[2]).within(0, 127),
    Preference(60, theseMCNTLRS[3]).within(0, 127),
    Preference(274, MIDIclick),
};

}  // namespace

bool InputFilterDialog(WindowRef parent) { return InputFilter().DoModal(parent); }
