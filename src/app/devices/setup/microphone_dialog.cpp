// Shows what pitch recognition listens to, and changes nothing.
#include "app/devices/microphone/pitch_input.h"
#include "app/devices/midi/midi_system.h"
#include "app/devices/midi/system_choice.h"
#include "app/dialogs/dialog_class.h"
#include "app/dialogs/messages.h"
#include "app/dialogs/timers.h"
#include "app/shell/commands/commands.h"
#include "app/shell/current_tool.h"
#include "engine/playback/midi/audition.h"
#include "platform/texts.h"
#include "texts/10257-missing-devices.h"

namespace {

class MicrophoneDialog : public KCTamsorDialog {
public:
    MicrophoneDialog() : KCTamsorDialog(2331) {}

private:
    enum Item : int16_t { kInputName = 3, kLevel = 4 };
    static constexpr uint32_t kMeterMs = 50;

    bool OnInitDialog() override {
        const std::string name = PitchRecInputName();
        if (name.empty()) return SetDlgItemText(kInputName, kNoMicrophone), true;
        SetDlgItemText(kInputName, name);
        SetTimer(dialog(), 1, kMeterMs);
        return true;
    }

    intptr_t OnMSG(unsigned message, intptr_t wParam, intptr_t lParam) override {
        if (message == WM_TIMER) SetDlgControlValue(dialog(), kLevel, int16_t(PitchRecLevel()));
        return KCTamsorDialog::OnMSG(message, wParam, lParam);
    }
};

// MIDI thru rests meanwhile, or the microphone would hear its own notes again.
class StListening {
public:
    StListening() {
        UOrvenaMidiPlayer::DestroyInstance();
        MIDIEchoStop();
        startMIDI(false);
        Use(true);
    }
    ~StListening() {
        Use(gUsePitchRec);
        stopMIDI();
        if (thru_was_on_) MIDIEchoStart();
    }

private:
    static void Use(bool recognition) {
        if (gMIDISystem) gMIDISystem->SetUsePitchRec(recognition);
    }
    const bool thru_was_on_ = IsMidiEchoOn();
};

void PitchToMidiSetup() {
    const StSuspendTool suspended;
    const StListening listening;
    MicrophoneDialog().DoModal();
}

const Commands kMicrophoneCommand{{.code = command("PitM"), .run = PitchToMidiSetup}};

}  // namespace
