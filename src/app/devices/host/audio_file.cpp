#include "app/devices/host/audio_file.h"

#include <algorithm>
#include <cmath>

#include "app/devices/sound/bundle.h"

namespace {

class AudioFile {
public:
    explicit AudioFile(const FSSpec& path)
        : file_(sound_ ? sound_->OpenAudioFile(path.c_str(), &format_) : nullptr) {}
    ~AudioFile() {
        if (file_) sound_->CloseAudioFile(file_);
    }
    AudioFile(const AudioFile&) = delete;
    AudioFile& operator=(const AudioFile&) = delete;

    bool is_open() const { return file_ && format_.rate > 0; }

    // Between two frames of the file the sound goes straight from one to the other.
    template <class Push>
    void read(const Push& push) const {
        constexpr int kFramesAtOnce = 4096;
        const double step = double(format_.rate) / kSoundRate;
        zuLib::zuAudioBuffer read(kFramesAtOnce, 2, float(format_.rate));
        double place = 0;  // in frames of the file
        for (int64_t first = 0; sound_->ReadAudioFile(file_, first, &read) > 0;) {
            const bool is_last = read.frames() < kFramesAtOnce;
            const int whole = is_last ? read.frames() : read.frames() - 1;
            for (; place < double(first + whole); place += step) {
                const int at = int(place - double(first)), next = std::min(at + 1, read.frames() - 1);
                const float part = float(place - std::floor(place));
                if (!push({std::lerp(read[0][at], read[0][next], part),
                           std::lerp(read[1][at], read[1][next], part)}))
                    return;
            }
            first += whole;
            if (is_last) return;
        }
    }

private:
    const Brightplay::WAVBOX hold_;
    const Brightplay::WAVBOX::SoundFunctions* const sound_ = hold_.InitializeSound();
    wavbox::AudioFileFormat format_;
    void* const file_;
};

}  // namespace

std::unique_ptr<ReadAhead> ReadAudioFile(const FSSpec& path) {
    auto file = std::make_unique<AudioFile>(path);
    if (!file->is_open()) return nullptr;
    return std::make_unique<ReadAhead>(
        [file = std::move(file)](const auto& push, const std::stop_token&) { file->read(push); });
}
