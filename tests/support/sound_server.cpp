#include "support/sound_server.h"

#include <fcntl.h>
#include <signal.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cmath>
#include <filesystem>
#include <fstream>
#include <functional>
#include <numbers>
#include <stdexcept>

#include "platform/files/files.h"
#include "support/no_devices.h"

namespace support {

namespace {

// Apart, because an echo swells a little while it dies.
constexpr float kAudible = 0.002f, kFaint = 0.001f;
constexpr size_t kFadeSamples = kRecordingRate / 10;

// It ends with this process at the latest.
pid_t start_child(std::vector<std::string> words, int output = -1) {
    std::vector<char*> arguments;
    for (std::string& word : words) arguments.push_back(word.data());
    arguments.push_back(nullptr);
    const pid_t child = fork();
    if (child < 0) throw std::runtime_error("No process for " + words[0]);
    if (child) return child;
    prctl(PR_SET_PDEATHSIG, SIGKILL);
    const int nowhere = open("/dev/null", O_WRONLY);
    dup2(output < 0 ? nowhere : output, STDOUT_FILENO);
    dup2(nowhere, STDERR_FILENO);
    execvp(arguments[0], arguments.data());
    _exit(EXIT_FAILURE);
}

void end_child(pid_t& child) {
    if (!child) return;
    ::kill(child, SIGKILL);
    waitpid(child, nullptr, 0);
    child = 0;
}

bool comes_true(const std::function<bool()>& condition, int patience_ms = 10000) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(patience_ms);
    while (!condition()) {
        if (std::chrono::steady_clock::now() > end) return false;
        std::this_thread::sleep_for(std::chrono::milliseconds(2));
    }
    return true;
}

}  // namespace

SoundServer::SoundServer() : folder_(platform::temporary_folder() / "sound") {
    start();
    setenv("PULSE_SERVER", ("unix:" + folder_ + "/socket").c_str(), 1);
}

SoundServer::~SoundServer() {
    kill();
    hide_devices();
}

void SoundServer::start() {
    std::filesystem::create_directories(folder_);
    process_ = start_child({"env", "HOME=" + folder_, "XDG_RUNTIME_DIR=" + folder_,
                            "DBUS_SESSION_BUS_ADDRESS=disabled:", "pulseaudio", "-n", "--exit-idle-time=-1",
                            "--use-pid-file=no", "--disable-shm=yes", "--realtime=no", "--high-priority=no",
                            "-L", "module-null-sink norewinds=1 format=float32le rate=44100", "-L",
                            "module-native-protocol-unix auth-anonymous=1 socket=" + folder_ + "/socket"});
    if (!comes_true([this] { return std::filesystem::exists(folder_ + "/socket"); }))
        throw std::runtime_error("The sound server didn't start");
}

void SoundServer::kill() {
    end_child(process_);
    std::filesystem::remove_all(folder_);
}

void SoundServer::play(std::span<const float> samples) {
    const std::string file = folder_ + "/played";
    std::ofstream(file, std::ios::binary)
        .write(reinterpret_cast<const char*>(samples.data()), std::streamsize(samples.size_bytes()));
    waitpid(start_child({"pacat", "--format=float32le", "--channels=1", "--rate=44100",
                         "--latency-msec=10000", file}),
            nullptr, 0);
}

Recording::Recording() {
    int ends[2];
    if (pipe2(ends, O_CLOEXEC) != 0) throw std::runtime_error("No pipe for the recording");
    process_ = start_child(
        {"parec", "--format=float32le", "--channels=1", "--rate=44100", "--latency-msec=5"}, ends[1]);
    close(ends[1]);
    reader_ = std::thread([this, pipe = ends[0]] { read_from(pipe); });
    comes_true([this] { return std::unique_lock(mutex_) && !samples_.empty(); });
}

Recording::~Recording() {
    end_child(process_);
    reader_.join();
}

void Recording::read_from(int pipe) {
    float block[256];
    for (ssize_t bytes; (bytes = read(pipe, block, sizeof block)) > 0;) {
        const std::lock_guard lock(mutex_);
        for (const float sample : std::span(block, size_t(bytes) / sizeof(float))) {
            const bool audible = std::abs(sample) > kAudible;
            if (audible && !onset_) onset_ = samples_.size(), arrived_ = std::chrono::steady_clock::now();
            samples_.push_back(sample);
            if (sample == 0) continue;
            if (onset_) unbroken_.push_back(sample);
            fading_ = std::abs(sample) > kFaint ? kFadeSamples : fading_ - (fading_ > 0);
        }
    }
    close(pipe);
}

Recording::Sound Recording::next_sound(int ms, int patience_ms) {
    const size_t length = size_t(ms) * kRecordingRate / 1000;
    if (!comes_true([&] { return std::unique_lock(mutex_) && onset_ && samples_.size() >= *onset_ + length; },
                    patience_ms + ms))
        return {};
    const std::lock_guard lock(mutex_);
    return {{samples_.begin() + *onset_, samples_.begin() + *onset_ + length}, arrived_};
}

int Recording::next_key(int ms) {
    const size_t length = size_t(ms) * kRecordingRate / 1000;
    int before = 0;
    for (size_t end = length;; end += length) {
        if (!comes_true([&] { return std::unique_lock(mutex_) && unbroken_.size() >= end; })) return 0;
        const std::lock_guard lock(mutex_);
        const double pitch = pitch_of(std::span(unbroken_).subspan(end - length, length));
        const int key = int(std::lround(69 + 12 * std::log2(pitch / 440)));
        if (key == before) return key;
        before = key;
    }
}

bool Recording::falls_silent() {
    return comes_true([this] {
        const std::lock_guard lock(mutex_);
        if (fading_ > 0) return false;
        samples_.clear(), unbroken_.clear(), onset_.reset();
        return true;
    });
}

float peak_of(std::span<const float> samples) {
    float peak = 0;
    for (const float sample : samples) peak = std::max(peak, std::abs(sample));
    return peak;
}

double pitch_of(std::span<const float> samples) {
    constexpr double kStep = 0.005;  // of the pitch
    double pitch = 0, strongest = 0;
    for (double hz = 100; hz < 2000; hz *= 1 + kStep) {
        const double turn = 2 * std::cos(2 * std::numbers::pi * hz / kRecordingRate);
        double last = 0, before = 0;
        for (const float *sample = samples.data(), *end = sample + samples.size(); sample != end; ++sample) {
            const double next = *sample + turn * last - before;
            before = last, last = next;
        }
        const double power = last * last + before * before - turn * last * before;
        if (power > strongest) strongest = power, pitch = hz;
    }
    return pitch;
}

}  // namespace support
