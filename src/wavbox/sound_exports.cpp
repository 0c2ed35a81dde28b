// The clock, the sound output and audio files, as the program uses them for sounds of its own.
#include <sndfile.h>

#include "wavbox/answers.h"
#include "wavbox/sound_out.h"

namespace wavbox {
namespace {

struct AudioFile {
    SF_INFO info{};
    std::unique_ptr<SNDFILE, int (*)(SNDFILE*)> file{nullptr, sf_close};
    std::vector<float> interleaved;
};

constexpr int kFramesReadAtOnce = 1024;

}  // namespace

#pragma GCC visibility push(default)
extern "C" {

uint32_t WAVBOX_GetSystemTime() { return time_of(moment_now()); }

int32_t WAVBOX_HasSoundOut() { return answer_of(!device_names(Direction::kOut).empty()); }

void* WAVBOX_OpenSoundOut(SoundSource* source, int32_t rate, const char* device) {
    if (!source || !device || !is_sound_rate(rate)) return nullptr;
    auto* output = new SoundOut(*source, rate);
    output->set_device(device);
    output->wake();
    return output;
}

int32_t WAVBOX_WakeSoundOut(void* output) {
    if (!output) return kBadArgument;
    static_cast<SoundOut*>(output)->wake();
    return kDone;
}

int32_t WAVBOX_CloseSoundOut(void* output) {
    if (!output) return kBadArgument;
    delete static_cast<SoundOut*>(output);
    return kDone;
}

void* WAVBOX_OpenAudioFile(const char* path, AudioFileFormat* format) {
    if (!path || !format) return nullptr;
    auto opened = std::make_unique<AudioFile>();
    opened->file.reset(sf_open(path, SFM_READ, &opened->info));
    if (!opened->file) return nullptr;
    opened->interleaved.resize(size_t(opened->info.channels) * kFramesReadAtOnce);
    *format = {opened->info.channels, opened->info.samplerate, opened->info.frames};
    return opened.release();
}

int32_t WAVBOX_ReadAudioFile(void* handle, int64_t first, zuLib::zuAudioBuffer* buffer) {
    if (!handle || !buffer) return kBadArgument;
    auto& [info, file, interleaved] = *static_cast<AudioFile*>(handle);
    int filled = 0;
    if (first >= 0 && sf_seek(file.get(), first, SEEK_SET) == first) {
        buffer->set_frames(buffer->capacity());
        while (const sf_count_t came = sf_readf_float(
                   file.get(), interleaved.data(), std::min(kFramesReadAtOnce, buffer->frames() - filled))) {
            for (int channel = 0; channel < buffer->channels(); ++channel)
                for (int frame = 0; frame < came; ++frame)
                    (*buffer)[channel][filled + frame] =
                        interleaved[frame * info.channels + std::min(channel, info.channels - 1)];
            filled += int(came);
        }
    }
    buffer->set_frames(filled);
    return filled;
}

int32_t WAVBOX_CloseAudioFile(void* file) {
    if (!file) return kBadArgument;
    delete static_cast<AudioFile*>(file);
    return kDone;
}
}
#pragma GCC visibility pop

}  // namespace wavbox
