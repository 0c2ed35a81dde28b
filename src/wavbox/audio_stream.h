#pragma once

#include <atomic>
#include <functional>
#include <memory>
#include <string>
#include <vector>

class RtAudio;

namespace wavbox {

enum class Direction { kOut, kIn };

// The devices of the sound server, or without one those of the kernel. The system's default stands first.
std::vector<std::string> device_names(Direction direction);

// An open device: stereo going out, mono coming in.
class AudioStream {
public:
    static constexpr int kBlockFrames = 256;
    // Runs on the stream's own thread; the channels are interleaved.
    using Exchange = std::function<void(float* samples, int frames)>;

    // Null when it can't be opened. A device that isn't there means the default.
    static std::unique_ptr<AudioStream> open(Direction direction, const std::string& device, int rate,
                                             Exchange exchange);
    ~AudioStream();

    void start();
    // A last exchange may still be under way; none is after the destructor.
    void stop();
    // The device or its server has gone.
    bool broken() const { return broken_; }

private:
    explicit AudioStream(Exchange exchange);
    static int serve(void* out, void* in, unsigned frames, double, unsigned, void* stream);

    Exchange exchange_;
    std::unique_ptr<RtAudio> audio_;
    std::atomic<bool> broken_ = false;
    int failures_ = 0;  // of blocks in a row
};

}  // namespace wavbox
