// Says where the score's one audio clip begins, and changes nothing.
#include "app/dialogs/dialog_class.h"
#include "app/shell/commands/commands.h"
#include "engine/score/performance/audio_clips.h"

namespace {

class AudioClipDialog : public KCTamsorDialog {
public:
    explicit AudioClipDialog(int16_t measure) : KCTamsorDialog(9600), measure_(measure) {}

private:
    static constexpr int16_t kMeasure = 3;

    bool OnInitDialog() override {
        SetDlgItemMeasureNumber(kMeasure, measure_, kSingleMeasureField);
        return true;
    }

    const int16_t measure_;
};

void AudioClipAttributes() {
    AudioClipOduAttacher::Key clip;
    if (AudioClipOduAttacher::Sweep(clip)) AudioClipDialog(clip.measure).DoModal();
}

const Commands kAudioClipCommand{{.code = command("AuAt"), .run = AudioClipAttributes, .enabled = [] {
                                      return CountAudioClipAttachers(0, 2, true) == 1;
                                  }}};

}  // namespace
