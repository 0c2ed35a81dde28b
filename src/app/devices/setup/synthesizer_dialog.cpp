// SoundFont, output, volume and latency of the internal sound.
#include "app/devices/sound/bundle_synth.h"
#include "app/devices/sound/soft_synth.h"
#include "app/devices/sound/sound_font.h"
#include "app/dialogs/dialog_class.h"
#include "app/dialogs/items/popups.h"
#include "app/dialogs/messages.h"
#include "app/shell/commands/commands.h"
#include "engine/playback/midi/audition.h"
#include "engine/utility/message_box.h"
#include "texts/10254-sound-fonts.h"

namespace {

// The synthesizer follows at once; the settings only at OK.
class SynthesizerDialog : public KCTamsorDialog {
public:
    explicit SynthesizerDialog(SOFTSYNTH_DEV& synth) : KCTamsorDialog(2332), synth_(synth) {}

    void Run() {
        ApplySoftSynthSettings(*synth_.synth());
        const FSSpec before = SoundFontSelect::GetSoundFontFileRep();
        if (DoModal()) {
            gSoftSynthSettings = settings_;
            if (picked_) SaveSoundFontPrefAlias(SoundFontSelect::GetSoundFontFileRep());
        } else if (picked_) {
            SoundFontSelect::SetSoundFontFileRep(before);
            synth_.SetSoundFont();
        }
        ApplySoftSynthSettings(*synth_.synth());
    }

private:
    enum Item : int16_t { kVolume = 4, kOutput = 6, kLatency = 9, kSoundFont = 12, kChooseSoundFont = 13 };
    static constexpr int kLeastVolume = 64, kVolumeRange = 128, kSliderRange = 100;

    bool OnInitDialog() override {
        ShowSoundFont();
        for (const std::string& name : outputs_) TamsorPopupAppendString(dialog(), kOutput, name);
        if (outputs_.empty()) TamsorPopupAppendString(dialog(), kOutput, platform::text(10258, 8));
        SetTamsorPopupByIndex(dialog(), kOutput, synth_.GetOutputSource() + 1);
        EnableDlgItem(kOutput, !outputs_.empty());
        SetDlgControlValue(dialog(), kVolume,
                           int16_t((settings_.volume - kLeastVolume) * kSliderRange / kVolumeRange));
        SetDlgItemSignedShort(kLatency, settings_.extraLatency);
        return true;
    }

    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override {
        if (notify != kItemHit) return 0;
        if (item == kVolume) FollowSlider();
        if (item == kOutput) ChooseOutput(GetTamsorPopupIndex(dialog(), kOutput) - 1);
        if (item == kChooseSoundFont) ChooseSoundFont();
        return 1;
    }

    void OnOK() override {
        settings_.extraLatency =
            std::clamp<int16_t>(GetDlgItemSignedShort(kLatency), 0, SoftSynthSettings::kMostExtraLatency);
        KCTamsorDialog::OnOK();
    }

    void FollowSlider() {
        settings_.volume =
            int16_t(GetDlgControlValue(dialog(), kVolume) * kVolumeRange / kSliderRange + kLeastVolume);
        synth_.SetSourceVolume(settings_.volume);
    }

    // The first is the system's default, whichever that will be.
    void ChooseOutput(int32_t index) {
        if (index < 0 || index >= std::ssize(outputs_)) return;
        settings_.outputName = index > 0 ? outputs_[size_t(index)] : "";
        synth_.SetOutputSource(index);
    }

    void ChooseSoundFont() {
        const FSSpec before = SoundFontSelect::GetSoundFontFileRep();
        if (!SoundFontSelect::SetSoundFontFileRep()) return;
        if (synth_.SetSoundFont()) {
            picked_ = true;
            return ShowSoundFont();
        }
        const std::string name = SoundFontSelect::GetSoundFontFileRep().filename();
        SoundFontSelect::SetSoundFontFileRep(before);
        TmxMessageBox(dialog().window(), kStopSign, kNotASoundFont, name);
    }

    void ShowSoundFont() { SetDlgItemFullPath(dialog(), kSoundFont, SoundFontSelect::GetSoundFontFileRep()); }

    SOFTSYNTH_DEV& synth_;
    const std::vector<std::string> outputs_ = synth_.GetOutputSources();
    SoftSynthSettings settings_ = gSoftSynthSettings;
    bool picked_ = false;
};

void SoftSynthSetupDialog() {
    // The next player chooses its sounds anew.
    UOrvenaMidiPlayer::DestroyInstance();
    if (SOFTSYNTH_DEV synth; synth.ISOFTSYNTH_DEV())
        SynthesizerDialog(synth).Run();
    else
        TmxMessageBox(nullptr, kStopSign, kSynthesizerNotStarted);
}

const Commands kSynthesizerCommands{
    {.code = command("ISPb"), .run = SoftSynthSetupDialog},
    {.code = command("ISsS"), .run = SoftSynthSetupDialog},
};

}  // namespace
