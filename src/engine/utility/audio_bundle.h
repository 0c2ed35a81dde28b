#pragma once

#include <cmath>
#include <cstdint>

// What the audio bundle exports. The program never links against it: it looks these up by name.
//
// Handles are opaque. Unless told otherwise a call answers one of wavbox::Answer. Paths and names are UTF-8.
// A block is a row of texts, each ended by a zero; the caller frees it with free(). Times are ms of
// WAVBOX_GetSystemTime.

namespace zuLib {
class zuAudioBuffer;
}

namespace wavbox {

enum Answer : int32_t { kUnreadableSoundFont = -3, kBadArgument = -1, kRefused = 0, kDone = 1 };

inline constexpr int32_t kUnitGain = 256;
// From the time of a message to its sound entering the output: room for a sender that wakes late.
inline constexpr int32_t kUsualLatency = 14;
inline constexpr int32_t kEverySlot = -255;

enum SynthParameter : int32_t {
    kSynthOn = 0,  // off lets what was sent ring out
    kSynthVolume = 1,
    kSynthMasterVolume = 2,
    kSynthOutput = 3,  // place among the sources; the first is the system's default
    kSynthLatency = 4,
};

enum RecogniserParameter : int32_t {
    kRecogniserOn = 0,  // the microphone is open only meanwhile
    kRecogniserVolume = 1,
    kRecogniserPlaysThrough = 2,
    kRecogniserInput = 3,
    kRecogniserPitchOfA = 4,  // Hz
    kRecogniserHearsVoice = 5,
    kRecogniserSendsBends = 6,
    kRecogniserOffThreshold = 7,  // accepted, without effect
    kRecogniserWaveType = 8,      // the same
    kRecogniserLevel = 9,         // 0 to 127
};

// A MIDI channel message for one of 128 channels, which travels as 32 bits.
struct Message {
    uint8_t channel = 0, command = 0, data1 = 0, data2 = 0;

    constexpr uint32_t packed() const {
        return uint32_t(channel / 16 << 24 | (command | channel % 16) << 16 | data1 << 8 | data2);
    }
    static constexpr Message unpacked(uint32_t bits) {
        const uint32_t channel = (bits >> 24) * 16 + (bits >> 16 & 0x0F);
        return {uint8_t(channel > 255 ? 255 : channel), uint8_t(bits >> 16 & 0xF0), uint8_t(bits >> 8),
                uint8_t(bits)};
    }
};

// The ms from a moment with its fraction, as a SoundSource is told it, to a time, which wraps around.
inline double ms_until(uint32_t time, double moment) {
    const double whole = std::floor(moment);
    return int32_t(time - uint32_t(int64_t(whole))) - (moment - whole);
}

// Whatever makes sound. One thread at a time calls it, and it may neither wait nor allocate.
class SoundSource {
public:
    // Adds to a silent stereo buffer whose first frame is due at `moment`. False when it has nothing to say:
    // after a while of that the output rests until it is woken.
    virtual bool render(zuLib::zuAudioBuffer& buffer, double moment) = 0;
    // Nobody can listen: drop what sounds and waits.
    virtual void skip() = 0;

protected:
    ~SoundSource() = default;
};

// For a caller that fetches a synthesizer's sound itself; WAVBOX_InitSoftSynthCustom fills it in.
struct CustomOutput {
    SoundSource* source = nullptr;
};

struct AudioFileFormat {
    int32_t channels = 0, rate = 0;
    int64_t frames = 0;
};

}  // namespace wavbox

extern "C" {

uint32_t WAVBOX_GetSystemTime();

// ---- The synthesizer. One thread at a time may send; all else belongs to one other.

// Null when the SoundFont can't be read. It needs no sound card.
void* WAVBOX_InitSoftSynth(const char* sound_font, int32_t rate);
void* WAVBOX_InitSoftSynthCustom(const char* sound_font, int32_t rate, wavbox::CustomOutput* output);
int32_t WAVBOX_FreeSoftSynth(void* synth);
int32_t WAVBOX_SetSoftSynthParameter(void* synth, int32_t parameter, int32_t value);
int32_t WAVBOX_GetSoftSynthParameter(void* synth, int32_t parameter, int32_t* value);
int32_t WAVBOX_GetSoftSynthSources(void* synth, int32_t* count, char** block);
// The SoundFont's name, then that of each of 128 programs: "N/A" where there is none. Bank 128 holds the
// drums.
int32_t WAVBOX_GetSoftSynthBankInfo(void* synth, int32_t slot, int32_t bank, int32_t* count, char** block);
// A block of one name.
int32_t WAVBOX_GetSoftSynthPatchInfo(void* synth, int32_t slot, int32_t bank, int32_t program, char** block);
// Messages take effect in the order of their sending, none before its time. Time 0: now, with the latency.
int32_t WAVBOX_SendSoftSynthMessage(void* synth, uint32_t time, uint32_t message);
// Slots 0 to 128; a negative number empties the slot of that amount. A file that fails leaves the slot as it
// was.
int32_t WAVBOX_LoadSoftSynthBank(void* synth, int32_t slot, const char* sound_font);

// ---- Pitch recognition

// Null when there is no input.
void* WAVBOX_InitPitchRec(int32_t rate);
int32_t WAVBOX_FreePitchRec(void* recogniser);
int32_t WAVBOX_SetPRecParameter(void* recogniser, int32_t parameter, int32_t value);
int32_t WAVBOX_GetPRecParameter(void* recogniser, int32_t parameter, int32_t* value);
int32_t WAVBOX_GetPRecSources(void* recogniser, int32_t* count, char** block);
// The oldest message; kRefused when none waits. `time` may be null.
int32_t WAVBOX_GetPRecMessage(void* recogniser, uint32_t* time, uint32_t* message);

// ---- Sound output and audio files, for the program's own sounds

int32_t WAVBOX_HasSoundOut();
// `device`: a name of WAVBOX_GetSoftSynthSources, or empty. The source must outlive the output.
void* WAVBOX_OpenSoundOut(wavbox::SoundSource* source, int32_t rate, const char* device);
// The source has something to say. From any thread.
int32_t WAVBOX_WakeSoundOut(void* output);
int32_t WAVBOX_CloseSoundOut(void* output);

// Null when it is no audio file.
void* WAVBOX_OpenAudioFile(const char* path, wavbox::AudioFileFormat* format);
// Fills the buffer from a frame of the file on, and answers how many frames it now holds. Channels that the
// file lacks repeat its last one.
int32_t WAVBOX_ReadAudioFile(void* file, int64_t frame, zuLib::zuAudioBuffer* buffer);
int32_t WAVBOX_CloseAudioFile(void* file);
}
