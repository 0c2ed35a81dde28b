#include "app/dialogs/dialog_class.h"
#include "app/dialogs/items/popups.h"
#include "app/mixer/transport/asks.h"
#include "app/mixer/transport/option_dialogs.h"
#include "app/shell/life/preferences.h"
#include "engine/playback/midi/queues.h"

namespace {

class InputFilter : public KCTamsorDialog {
public:
    InputFilter() : KCTamsorDialog(29531) {}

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

    static void enable_controllers(EDLG dialog) {
        const bool on = ::IsCheckboxChecked(dialog, kControllers);
        for (int16_t item = kAll; item < kFirstField + kSlots; ++item) ::EnableDlgItem(dialog, item, on);
        for (int16_t slot = 0; slot < kSlots; ++slot) ::EnableDlgItem(dialog, kFirstPopup + slot, on);
    }

    static void show_controller(EDLG dialog, int16_t slot, uint8_t controller) {
        SetDlgItemMidiController(dialog, kFirstField + slot, controller);
        SetTamsorPopupByIndex(dialog, kFirstPopup + slot, controller + 1, false);
    }

    // Into the first free slot; with more than there are slots, all controllers count.
    static void note_controller(EDLG dialog, uint8_t controller) {
        if (!::IsCheckboxChecked(dialog, kControllers)) {
            ::SetDlgButton(dialog, kControllers);
            ::CheckRadioButton(dialog, kAll, kListed, kListed);
            enable_controllers(dialog);
        }
        for (int16_t slot = 0; slot < kSlots; ++slot) {
            if (::IsDlgItemBlank(dialog, kFirstField + slot))
                return show_controller(dialog, slot, controller);
            if (GetDlgItemMidiController(dialog, kFirstField + slot) == controller) return;
        }
        ::CheckRadioButton(dialog, kAll, kListed, kAll);
    }

private:
    bool OnInitDialog() override {
        CheckDlgButton(kNotes, MINfilter.notes);
        CheckDlgButton(kControllers, MINfilter.controllers != MidiInputFilter::kNoControllers);
        CheckDlgButton(kPrograms, MINfilter.programs);
        CheckDlgButton(kWheel, MINfilter.wheel);
        CheckRadioButton(kAll, kListed,
                         MINfilter.controllers == MidiInputFilter::kListedControllers ? kListed : kAll);
        for (int16_t slot = 0; slot < kSlots; ++slot) {
            for (int controller = 0; controller <= 127; ++controller)
                TamsorPopupAppendString(dialog(), kFirstPopup + slot, std::to_string(controller));
            show_controller(dialog(), slot, theseMCNTLRS[slot]);
        }
        enable_controllers(dialog());
        EnableDlgItem(kListen, CanListenToMidi());
        return true;
    }

    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override {
        if (notify != kItemHit) return 0;
        if (item == kControllers) enable_controllers(dialog());
        if (item == kListen) listen();
        if (const int slot = item - kFirstField; slot >= 0 && slot < kSlots)
            SetTamsorPopupByIndex(dialog(), kFirstPopup + slot, GetDlgItemMidiController(dialog(), item) + 1,
                                  false);
        if (const int slot = item - kFirstPopup; slot >= 0 && slot < kSlots)
            show_controller(dialog(), slot, uint8_t(GetTamsorPopupValue(dialog(), item)));
        return 1;
    }

    void listen() {
        constexpr int16_t kListenForAnything = 2215;
        for (int16_t item = kNotes; item <= kListed; ++item) ResetDlgButton(item);
        for (int16_t slot = 0; slot < kSlots; ++slot) SetDlgItemBlank(kFirstField + slot);
        enable_controllers(dialog());
        ListenDialog(dialog().window(), kListenForAnything,
                     [this] { return InputFilterListenProc(dialog()), false; });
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

void InputFilterListenProc(EDLG dialog) {
    for (MIDIPACKET packet; Rcv(packet);) {
        const auto kind = packet.command();
        if (kind == kMidiController) InputFilter::note_controller(dialog, packet.data1);
        if (kind == kMidiNoteOn || kind == kMidiNoteOff) SetDlgButton(dialog, InputFilter::kNotes);
        if (kind == kMidiProgram) SetDlgButton(dialog, InputFilter::kPrograms);
        if (kind == kMidiPitchWheel) SetDlgButton(dialog, InputFilter::kWheel);
    }
}
