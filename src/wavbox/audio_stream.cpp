#include "wavbox/audio_stream.h"

#include <RtAudio.h>
#include <alsa/asoundlib.h>
#include <pulse/pulseaudio.h>

#include <algorithm>
#include <chrono>
#include <exception>
#include <mutex>
#include <numeric>
#include <thread>
#include <utility>

namespace wavbox {

namespace {

constexpr char kClientName[] = "Tamsor Quillet";
constexpr unsigned kBlocksAhead = 4;
constexpr int kFailuresThatBreak = 8;

// RtAudio keeps the sound server's list of devices in one place for all its objects.
std::mutex device_list_mutex;
// Its complaints name no stream, but come on the thread that caused them.
thread_local bool stream_complained = false;
constexpr auto hear_complaint = [](auto, const std::string&) { stream_complained = true; };

// All that differs between release 6 of RtAudio and release 5, which Debian 12 has.
#ifdef RTAUDIO_VERSION_MAJOR
void hush(RtAudio& audio) { audio.setErrorCallback(hear_complaint); }
std::vector<unsigned> device_ids(RtAudio& audio) { return audio.getDeviceIds(); }
void open_stream(RtAudio& audio, auto... how) { audio.openStream(how...); }
#else
void hush(RtAudio& audio) { audio.showWarnings(false); }
std::vector<unsigned> device_ids(RtAudio& audio) {
    std::vector<unsigned> ids(audio.getDeviceCount());
    std::iota(ids.begin(), ids.end(), 0);
    return ids;
}
void open_stream(RtAudio& audio, auto... how) { audio.openStream(how..., hear_complaint); }
#endif

struct Device {
    unsigned id;
    std::string name;
};

struct SoundSystem {
    std::unique_ptr<RtAudio> audio;
    std::vector<Device> devices;
};

std::vector<Device> devices_of(RtAudio& audio, Direction direction) {
    const bool out = direction == Direction::kOut;
    std::vector<Device> devices;
    for (const unsigned id : device_ids(audio)) {
        const RtAudio::DeviceInfo info = audio.getDeviceInfo(id);
        // One that gave no answer has no formats.
        if (!info.nativeFormats || !(out ? info.outputChannels : info.inputChannels)) continue;
        const bool is_default = out ? info.isDefaultOutput : info.isDefaultInput;
        devices.insert(is_default ? devices.begin() : devices.end(), {id, info.name});
    }
    return devices;
}

// RtAudio goes on listing the devices of a server that has gone, and waits long for one that hangs.
bool sound_server_answers() {
    constexpr int kPatienceMicroseconds = 3000000;
    pa_mainloop* const loop = pa_mainloop_new();
    if (!loop) return false;
    pa_context* const context = pa_context_new(pa_mainloop_get_api(loop), kClientName);
    bool hopeful = context && pa_context_connect(context, nullptr, PA_CONTEXT_NOFLAGS, nullptr) >= 0;
    while (hopeful && pa_context_get_state(context) != PA_CONTEXT_READY)
        hopeful = PA_CONTEXT_IS_GOOD(pa_context_get_state(context)) &&
                  pa_mainloop_prepare(loop, kPatienceMicroseconds) >= 0 && pa_mainloop_poll(loop) >= 0 &&
                  pa_mainloop_dispatch(loop) > 0;
    if (context) pa_context_disconnect(context), pa_context_unref(context);
    pa_mainloop_free(loop);
    return hopeful;
}

void ignore_alsa_complaint(const char*, int, const char*, int, const char*, ...) {}

// The first that has a device.
SoundSystem find_sound_system(Direction direction) {
    snd_lib_error_set_handler(ignore_alsa_complaint);
    for (const RtAudio::Api api : {RtAudio::LINUX_PULSE, RtAudio::LINUX_ALSA}) {
        if (api == RtAudio::LINUX_PULSE && !sound_server_answers()) continue;
        try {
            SoundSystem system{std::make_unique<RtAudio>(api), {}};
            hush(*system.audio);
            system.devices = devices_of(*system.audio, direction);
            if (!system.devices.empty()) return system;
        } catch (const std::exception&) {
            continue;
        }
    }
    return {};
}

}  // namespace

std::vector<std::string> device_names(Direction direction) {
    const std::lock_guard lock(device_list_mutex);
    std::vector<std::string> names;
    for (const Device& device : find_sound_system(direction).devices) names.push_back(device.name);
    return names;
}

AudioStream::AudioStream(Exchange exchange) : exchange_(std::move(exchange)) {}

AudioStream::~AudioStream() {
    if (audio_ && audio_->isStreamOpen()) audio_->closeStream();
}

std::unique_ptr<AudioStream> AudioStream::open(Direction direction, const std::string& device, int rate,
                                               Exchange exchange) {
    const std::lock_guard lock(device_list_mutex);
    auto [audio, devices] = find_sound_system(direction);
    if (!audio) return nullptr;
    const auto named = std::ranges::find(devices, device, &Device::name);
    const bool out = direction == Direction::kOut;
    RtAudio::StreamParameters channels{(named == devices.end() ? devices.front() : *named).id, out ? 2u : 1u,
                                       0};
    RtAudio::StreamOptions options{named == devices.end() ? RTAUDIO_ALSA_USE_DEFAULT : 0, kBlocksAhead,
                                   kClientName, 0};

    std::unique_ptr<AudioStream> stream(new AudioStream(std::move(exchange)));
    stream->audio_ = std::move(audio);
    try {
        unsigned frames = kBlockFrames;
        open_stream(*stream->audio_, out ? &channels : nullptr, out ? nullptr : &channels, RTAUDIO_FLOAT32,
                    unsigned(rate), &frames, serve, stream.get(), &options);
    } catch (const std::exception&) {
        return nullptr;
    }
    return stream->audio_->isStreamOpen() ? std::move(stream) : nullptr;
}

void AudioStream::start() {
    stream_complained = false;
    audio_->startStream();
    if (stream_complained) broken_ = true;
}

void AudioStream::stop() {
    if (audio_->isStreamRunning()) audio_->stopStream();
}

int AudioStream::serve(void* out, void* in, unsigned frames, double, unsigned, void* self) {
    AudioStream& stream = *static_cast<AudioStream*>(self);
    stream.failures_ = std::exchange(stream_complained, false) ? stream.failures_ + 1 : 0;
    if (stream.failures_ >= kFailuresThatBreak) stream.broken_ = true;
    if (stream.broken_)
        std::this_thread::sleep_for(
            std::chrono::milliseconds(20));  // nothing else slows this thread down now
    else
        stream.exchange_(static_cast<float*>(out ? out : in), int(frames));
    return 0;
}

}  // namespace wavbox
