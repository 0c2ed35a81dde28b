#include "app/devices/host/read_ahead.h"

#include <chrono>
#include <cmath>

std::unique_ptr<ReadAhead> ReadAhead::Open(const FSSpec& path) {
    std::unique_ptr<ReadAhead> opened(new ReadAhead);
    opened->sound_ = opened->hold_.InitializeSound();
    if (opened->sound_) opened->file_ = opened->sound_->OpenAudioFile(path.c_str(), &opened->format_);
    if (!opened->file_ || opened->format_.rate <= 0) return nullptr;
    opened->thread_ =
        std::jthread([reader = opened.get()](const std::stop_token& stop) { reader->Fetch(stop); });
    return opened;
}

ReadAhead::~ReadAhead() {
    thread_ = {};
    if (file_) sound_->CloseAudioFile(file_);
}

// Between two frames of the file the sound goes straight from one to the other.
void ReadAhead::Fetch(const std::stop_token& stop) {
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
            if (!Push({std::lerp(read[0][at], read[0][next], part),
                       std::lerp(read[1][at], read[1][next], part)},
                      stop))
                return;
        }
        first += whole;
        if (is_last) break;
    }
    at_end_ = ready_ = true;
}

bool ReadAhead::Push(Frame frame, const std::stop_token& stop) {
    constexpr std::chrono::milliseconds kUntilThereIsRoom{50};
    while (!ahead_.push(frame)) {
        ready_ = true;
        if (stop.stop_requested()) return false;
        std::this_thread::sleep_for(kUntilThereIsRoom);
    }
    return true;
}

void ReadAhead::Read(zuLib::zuAudioBuffer& buffer) {
    for (; missed_ > 0 && ahead_.front(); --missed_) ahead_.pop();
    buffer.silence();
    for (int frame = 0; frame < buffer.frames(); ++frame) {
        const Frame* next = ahead_.front();
        if (!next) {
            if (!at_end_) missed_ += buffer.frames() - frame;
            return;
        }
        buffer[0][frame] = next->left;
        if (buffer.channels() > 1) buffer[1][frame] = next->right;
        ahead_.pop();
    }
}
