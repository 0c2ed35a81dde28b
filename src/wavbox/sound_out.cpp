#include "wavbox/sound_out.h"

#include <utility>

namespace wavbox {

namespace {

constexpr double kQuietBeforeRestMs = 3000, kQuietBeforeClosingMs = 100;
constexpr double kLongestRingOutMs = 5000;
constexpr double kRetryMs = 1000;
constexpr std::chrono::milliseconds kKeeperRound{100};

}  // namespace

SoundOut::SoundOut(SoundSource& source, int rate)
    : source_(source),
      block_(AudioStream::kBlockFrames, 2, float(rate)),
      limiter_(rate),
      clock_(rate),
      keeper_([this] { keep(); }) {}

SoundOut::~SoundOut() {
    {
        const std::lock_guard lock(mutex_);
        wishes_.ending = true;
    }
    changed_.notify_one();
    keeper_.join();
}

void SoundOut::set_device(const std::string& name) {
    const std::lock_guard lock(mutex_);
    wishes_.device = name;
}

void SoundOut::set_on(bool on) {
    {
        const std::lock_guard lock(mutex_);
        wishes_.on = on;
    }
    wake();
}

void SoundOut::wake() {
    const std::lock_guard lock(mutex_);
    wishes_.woken_while_on |= wishes_.on;
    if (!std::exchange(wishes_.woken, true)) changed_.notify_one();
}

void SoundOut::keep() {
    for (Wishes wishes; !(wishes = wait_for_wishes()).ending;) follow(wishes);
    stream_.reset();
}

SoundOut::Wishes SoundOut::wait_for_wishes() {
    std::unique_lock lock(mutex_);
    if (running_)
        changed_.wait_for(lock, kKeeperRound, [this] { return wishes_.ending || wishes_.device != device_; });
    else
        changed_.wait(lock, [this] { return wishes_.ending || wishes_.woken; });
    const Wishes wishes = wishes_;
    wishes_.woken = wishes_.woken_while_on = false;
    return wishes;
}

void SoundOut::follow(const Wishes& wishes) {
    const double now = moment_now();
    const bool must_reopen = stream_ && (stream_->broken() || wishes.device != device_);
    if (must_reopen) stream_.reset(), running_ = false;
    if (wishes.woken) last_sound_ = now;
    // An audio thread that is kept waiting has not fallen silent. Read in this order, against fill's.
    const double filled = last_filled_;
    const double quiet = filled - last_sound_;

    if (!wishes.on && !wishes.woken_while_on) {
        if (!running_ || quiet > kQuietBeforeClosingMs || now - on_until_ > kLongestRingOutMs) close();
        return;
    }
    on_until_ = now;
    if (!running_)
        play(wishes.device);
    else if (quiet > kQuietBeforeRestMs)
        stream_->stop(), running_ = false;
}

void SoundOut::play(const std::string& device) {
    if (!stream_ && moment_now() >= no_retry_before_) {
        device_ = device;
        stream_ = AudioStream::open(Direction::kOut, device, int(block_.rate()),
                                    [this](float* samples, int frames) { fill(samples, frames); });
        if (!stream_) no_retry_before_ = moment_now() + kRetryMs;
    }
    if (!stream_) return source_.skip();
    restarted_ = running_ = true;
    stream_->start();
}

void SoundOut::close() {
    stream_.reset();
    running_ = false;
    // What came since the wishes were read is for the next round.
    const std::lock_guard lock(mutex_);
    if (!wishes_.woken_while_on) source_.skip();
}

void SoundOut::fill(float* samples, int frames) {
    if (restarted_.exchange(false)) clock_.restart();
    const double now = moment_now();
    double moment = clock_.advance(frames, now);
    for (; frames > 0; frames -= block_.frames()) {
        block_.set_frames(frames);
        block_.silence();
        if (source_.render(block_, moment)) last_sound_ = now;
        moment += block_.frames() * 1000.0 / block_.rate();
        const std::span<float> left = block_[0], right = block_[1];
        limiter_.apply(left, right, 1);
        for (size_t frame = 0; frame < left.size(); ++frame)
            *samples++ = left[frame], *samples++ = right[frame];
    }
    last_filled_ = now;
}

}  // namespace wavbox
