#include "platform/movies/movie_pictures.h"

#include <QImage>

#include "platform/drawing/canvas_inside.h"

namespace platform {

MoviePictures::MoviePictures(const MovieFile& movie, int32_t from)
    : movie_(movie), from_(from), thread_([this](const std::stop_token& stop) { read(stop); }) {}

MoviePictures::~MoviePictures() = default;

void MoviePictures::read(const std::stop_token& stop) {
    ChildOutput pictures(movie_.pictures_from(from_), stop);
    for (int64_t number = 0;; ++number) {
        Image image(movie_.width, movie_.height);
        QImage& dots = picture_of(image);
        if (!pictures.read({reinterpret_cast<std::byte*>(dots.bits()), size_t(dots.sizeInBytes())})) return;
        std::unique_lock lock(mutex_);
        if (!taken_.wait(lock, stop, [this] { return ahead_.size() < kMostAhead; })) return;
        ahead_.push_back({from_ + double(number) * 1000 / movie_.pictures_per_second, std::move(image)});
    }
}

std::optional<Image> MoviePictures::take(int32_t time) {
    const std::lock_guard lock(mutex_);
    std::optional<Image> due;
    for (; !ahead_.empty() && ahead_.front().time <= time; ahead_.pop_front())
        due = std::move(ahead_.front().image);
    taken_.notify_one();
    return due;
}

}  // namespace platform
