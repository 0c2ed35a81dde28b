#include "app/devices/sound/read_ahead.h"

#include <chrono>

bool ReadAhead::push(Frame frame, const std::stop_token& stop) {
    constexpr std::chrono::milliseconds kUntilThereIsRoom{50};
    while (!ahead_.push(frame)) {
        is_ready_ = true;
        if (stop.stop_requested()) return false;
        std::this_thread::sleep_for(kUntilThereIsRoom);
    }
    return true;
}

bool ReadAhead::Hear(zuLib::zuAudioBuffer& buffer, int64_t from) {
    buffer.silence();
    for (int i = 0; i < buffer.frames(); ++i) {
        for (; taken_ < from + i && ahead_.front(); ++taken_) ahead_.pop();
        const bool is_all = at_end_;  // asked first: the last frames come before it is
        const Frame* frame = ahead_.front();
        if (!frame) return !is_all;
        if (taken_ > from + i) continue;
        buffer[0][size_t(i)] = frame->left;
        buffer[1][size_t(i)] = frame->right;
    }
    return true;
}
