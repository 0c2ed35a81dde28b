#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

// Software instruments of this machine: LV2 plug-ins that turn MIDI into sound. Main thread, unless told
// otherwise.
namespace platform {

struct InstalledInstrument {
    uint32_t id;  // a hash of the plug-in's URI, never 0
    std::string name;
};
const std::vector<InstalledInstrument>& installed_instruments();  // by name

// Something that a person can set.
struct InstrumentControl {
    enum Kind : uint8_t { kLevel, kWholeNumber, kSwitch, kChoice };

    uint32_t port = 0;
    std::string name;
    Kind kind = kLevel;
    bool logarithmic = false;
    float least = 0, most = 1;
    std::vector<std::pair<std::string, float>> choices;  // by value
};

// An instrument that runs.
class Instrument {
public:
    static constexpr int kMostFrames = 512;

    // Null when it isn't installed or doesn't start.
    static std::unique_ptr<Instrument> start(uint32_t id, int rate);
    ~Instrument();
    Instrument(const Instrument&) = delete;
    Instrument& operator=(const Instrument&) = delete;

    uint32_t id() const;
    const std::string& name() const;
    // By how many frames its sound comes late.
    int latency() const;
    // Tells it whether somebody listens meanwhile. False when it doesn't care.
    bool set_offline(bool offline);

    const std::vector<InstrumentControl>& controls() const;
    float value(uint32_t port) const;
    // By a person, in an editor.
    void edit(uint32_t port, float value);
    std::function<void()> on_edit;

    // All that is set in it, as a text in UTF-8.
    std::string state() const;
    // Only while nobody runs it. False for what is no state of this instrument.
    bool restore(const std::string& state);
    // Which instrument a state belongs to; 0 for any other text.
    static uint32_t of_state(const std::string& state);

    // ---- the audio thread, which neither waits nor allocates in here

    // For the next run, in the order of the frames. False when there is no room for it.
    bool add_message(int frame, std::span<const uint8_t> message);
    // Makes so many frames of sound, at most kMostFrames.
    void run(int frames);
    std::span<const float> left() const;
    std::span<const float> right() const;

    struct Inside;
    Inside& inside() const { return *inside_; }

private:
    explicit Instrument(std::unique_ptr<Inside> inside);
    std::unique_ptr<Inside> inside_;
};

}  // namespace platform
