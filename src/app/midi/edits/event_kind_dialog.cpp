#include <algorithm>
#include <array>

#include "app/dialogs/dialog_class.h"
#include "app/dialogs/items/controller_popup.h"
#include "app/midi/edits/edit_dialogs.h"
#include "app/settings/choosers/listen_dialogs.h"
#include "engine/playback/midi/queues.h"
#include "engine/score/performance/midi_expressions.h"

namespace {

constexpr std::array<int16_t, 4> kKinds = {MidiExprs::kController, MidiExprs::kProgram, MidiExprs::kPressure,
                                           MidiExprs::kPitchWheel};

class EventKindDialog : public KCTamsorDialog {
public:
    EventKindDialog(int16_t status, int16_t controller, bool only_controllers)
        : KCTamsorDialog(3032),
          status(only_controllers ? int16_t(MidiExprs::kController) : status),
          controller(controller),
          only_controllers_(only_controllers) {}

    int16_t status, controller;

private:
    enum Item : int16_t { kFirstKind = 4, kLastKind = 7, kField = 8, kPopup = 9, kListen = 10 };

    bool OnInitDialog() override {
        popup_.Init(dialog(), kPopup, kField);
        for (int16_t item = kFirstKind + 1; item <= kLastKind; ++item)
            EnableDlgItem(item, !only_controllers_);
        show();
        return true;
    }

    void show() {
        const auto kind = int16_t(std::ranges::find(kKinds, status) - kKinds.begin());
        CheckRadioButton(kFirstKind, kLastKind, kFirstKind + kind);
        SetDlgItemMidiController(dialog(), kField, uint8_t(controller));
        popup_.SetPopup(uint8_t(controller));
    }

    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override {
        if (item == kField) return popup_.SetFromEdit(), 1;
        if (item == kPopup) return popup_.SetFromPopup(), 1;
        if (item != kListen || notify != kItemHit) return 0;
        if (ListenDialog(dialog().window(), kListenForController, [this] { return hear(); })) show();
        return 1;
    }

    bool hear() {
        MIDIPACKET packet;
        if (!Rcv(packet)) return false;
        const int16_t heard = packet.command();
        const bool counts =
            heard == MidiExprs::kController || (!only_controllers_ && std::ranges::count(kKinds, heard));
        if (!counts) return false;
        status = heard;
        controller = heard == MidiExprs::kController ? packet.data1 : int16_t();
        return true;
    }

    void OnOK() override {
        status = kKinds[size_t(WhichRadioIsChecked(kFirstKind, kLastKind) - kFirstKind)];
        if (status == MidiExprs::kController) controller = GetDlgItemMidiController(dialog(), kField);
        KCTamsorDialog::OnOK();
    }

    bool only_controllers_;
    UMidiControllerPopup popup_;
};

}  // namespace

bool MIDIExpressionDialog(int16_t& status, int16_t& controller, bool only_controllers) {
    EventKindDialog dialog(status, controller, only_controllers);
    if (!dialog.DoModal()) return false;
    status = dialog.status, controller = dialog.controller;
    return true;
}
