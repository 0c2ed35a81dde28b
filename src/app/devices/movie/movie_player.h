#pragma once

#include <optional>

#include "app/devices/movie/movie_sound.h"
#include "platform/movies/movie_pictures.h"

// A film that stands at a time or plays from there on, by the clock that the music plays by. Times are ms
// from its beginning.
class MoviePlayer {
public:
    // False, and empty, when it is none.
    bool Load(const platform::FilePath& path);
    void Empty();
    const std::optional<platform::MovieFile>& file() const { return file_; }

    void GoTo(int32_t time);
    // As if it had begun at that platform::monotonic_ms.
    void Play(int64_t since);
    void Stop();
    bool IsPlaying() const { return since_.has_value(); }
    int32_t time() const;

    // 0 to 256, which is its own loudness.
    void SetVolume(int16_t volume);
    int16_t volume() const { return volume_; }

    // Brings the picture up to date, and stops at the end. Whether there is another picture.
    bool Refresh();
    // Of this moment or, while that is being read, the one before.
    const platform::Image& picture() const { return picture_; }
    bool AwaitsPicture() const { return awaits_picture_; }

private:
    std::optional<platform::MovieFile> file_;
    int32_t from_ = 0;
    std::optional<int64_t> since_;  // while it plays
    int16_t volume_ = 256;

    std::optional<platform::MoviePictures> pictures_;
    platform::Image picture_;
    bool awaits_picture_ = false;
    MovieSound sound_;
};
