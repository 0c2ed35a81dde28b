#pragma once

#include <string>
#include <vector>

#include "engine/utility/audio_bundle.h"

namespace Brightplay {

// The program's hold on the audio bundle: its functions are bound all together at the first need, and let go
// with the last instance.
class WAVBOX {
public:
    // clang-format off
#define WAVBOX_FUNCTIONS(X)                                                                        \
    X(InitPitchRec) X(FreePitchRec) X(SetPRecParameter) X(GetPRecParameter) X(GetPRecSources)      \
    X(GetPRecMessage) X(InitSoftSynth) X(InitSoftSynthCustom) X(FreeSoftSynth)                     \
    X(SetSoftSynthParameter) X(GetSoftSynthParameter) X(GetSoftSynthSources)                       \
    X(GetSoftSynthBankInfo) X(GetSoftSynthPatchInfo) X(SendSoftSynthMessage) X(GetSystemTime)      \
    X(LoadSoftSynthBank)
#define WAVBOX_SOUND_FUNCTIONS(X)                                                                  \
    X(HasSoundOut) X(OpenSoundOut) X(WakeSoundOut) X(CloseSoundOut)                                \
    X(OpenAudioFile) X(ReadAudioFile) X(CloseAudioFile)
    // clang-format on
#define WAVBOX_POINTER(name) decltype(&WAVBOX_##name) name = nullptr;
    // The synthesizer and pitch recognition.
    struct Functions {
        WAVBOX_FUNCTIONS(WAVBOX_POINTER)
    };
    // The sound output and audio files.
    struct SoundFunctions {
        WAVBOX_SOUND_FUNCTIONS(WAVBOX_POINTER)
    };
#undef WAVBOX_POINTER

    WAVBOX();
    ~WAVBOX();
    WAVBOX(const WAVBOX&) = delete;
    WAVBOX& operator=(const WAVBOX&) = delete;

    // Null when the bundle or one of the names is missing; the next call tries again. Good while this
    // instance lives. Any thread; the first call takes some time.
    const Functions* Initialize() const;
    const SoundFunctions* InitializeSound() const;
};

// The texts of a block that the bundle has handed out, which is freed.
std::vector<std::string> TakeStringBlock(char* block, int32_t count);

}  // namespace Brightplay

inline constexpr int32_t kSoundRate = 44100;
