#include "app/devices/movie/movie_player.h"

#include <algorithm>

#include "platform/clock_thread.h"

bool MoviePlayer::Load(const platform::FilePath& path) {
    Empty();
    file_ = platform::MovieFile::open(path);
    if (file_) GoTo(0);
    return file_.has_value();
}

void MoviePlayer::Empty() {
    since_.reset();
    pictures_.reset();
    sound_.Close();
    picture_ = {};
    awaits_picture_ = false;
    file_.reset();
    from_ = 0;
}

void MoviePlayer::GoTo(int32_t time) {
    if (!file_) return;
    since_.reset();
    from_ = std::clamp(time, 0, file_->length);
    if (file_->width) pictures_.emplace(*file_, from_);
    awaits_picture_ = file_->width > 0;
    sound_.Open(*file_, from_);
}

void MoviePlayer::Play(int64_t since) {
    if (!file_ || since_) return;
    since_ = since;
    sound_.Play(since);
}

void MoviePlayer::Stop() {
    if (since_) GoTo(time());
}

int32_t MoviePlayer::time() const {
    if (!since_) return from_;
    return int32_t(std::clamp<int64_t>(from_ + platform::monotonic_ms() - *since_, from_, file_->length));
}

void MoviePlayer::SetVolume(int16_t volume) {
    volume_ = std::clamp<int16_t>(volume, 0, 256);
    sound_.SetVolume(float(volume_) / 256);
}

bool MoviePlayer::Refresh() {
    if (!file_) return false;
    const int32_t now = time();
    std::optional<platform::Image> next = pictures_ ? pictures_->take(now) : std::nullopt;
    if (next) picture_ = std::move(*next), awaits_picture_ = false;
    if (since_ && now == file_->length) Stop();
    return next.has_value();
}
