#pragma once

#include <atomic>
#include <memory>

#include "app/devices/sound/bundle.h"
#include "app/devices/sound/read_ahead.h"
#include "platform/movies/movie_file.h"

// The sound of a film, through an output of its own.
class MovieSound final : private wavbox::SoundSource {
public:
    MovieSound();
    ~MovieSound();

    // From that time of the film on; it is read ahead, and silent until it plays.
    void Open(const platform::MovieFile& movie, int32_t from);
    void Close();
    // As if it had begun at that platform::monotonic_ms, which may be a little while ago or ahead.
    void Play(int64_t since);
    void SetVolume(float volume) { volume_ = volume; }

private:
    bool render(zuLib::zuAudioBuffer& buffer, double moment) override;
    void skip() override {}

    Brightplay::WAVBOX hold_;
    const Brightplay::WAVBOX::SoundFunctions* sound_ = nullptr;
    void* output_ = nullptr;
    std::atomic<float> volume_ = 1;

    std::atomic_flag in_use_;  // whoever has set it may use these
    std::unique_ptr<ReadAhead> stream_;
    double begins_ = 0;
    bool plays_ = false;
};
