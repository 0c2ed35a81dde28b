#pragma once

#include <condition_variable>
#include <cstdint>
#include <deque>
#include <mutex>
#include <optional>
#include <thread>

#include "platform/drawing/images.h"
#include "platform/movies/movie_file.h"

namespace platform {

// The pictures of a film from a time on, read a little ahead on a thread of their own.
class MoviePictures {
public:
    MoviePictures(const MovieFile& movie, int32_t from);
    ~MoviePictures();

    // The one to be shown at a time, which may not go back. Nothing when that isn't another one than before,
    // or hasn't come yet.
    std::optional<Image> take(int32_t time);

private:
    struct Picture {
        double time;
        Image image;
    };
    static constexpr size_t kMostAhead = 8;

    void read(const std::stop_token& stop);

    const MovieFile movie_;
    const int32_t from_;
    std::mutex mutex_;
    std::condition_variable_any taken_;
    std::deque<Picture> ahead_;
    std::jthread thread_;
};

}  // namespace platform
