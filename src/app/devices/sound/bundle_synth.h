#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "app/devices/sound/bundle.h"
#include "engine/playback/midi/packet.h"
#include "platform/files/files.h"

// A synthesizer in the audio bundle.
class BundleSynth {
public:
    // Null without the bundle, and when the file is no SoundFont. Takes its time.
    static std::unique_ptr<BundleSynth> Make(const FSSpec& sound_font);
    ~BundleSynth();

    bool Set(wavbox::SynthParameter parameter, int32_t value);
    // 0 when it can't be read.
    int32_t Get(wavbox::SynthParameter parameter) const;
    std::vector<std::string> OutputNames() const;
    // The SoundFont's name and those of the bank's 128 programs; none for an empty bank.
    std::vector<std::string> NamesOfBank(int32_t bank) const;
    bool Load(const FSSpec& sound_font);

    // Under the MidiLock. False for what is no channel message.
    bool Send(const MIDIPACKET& packet, int32_t extra_latency);

private:
    BundleSynth() = default;

    Brightplay::WAVBOX hold_;
    const Brightplay::WAVBOX::Functions* bundle_ = nullptr;
    void* handle_ = nullptr;
    int32_t latency_ = 0;
};

// How many ms ago a packet was due that is sent now. Sounds are timed from then, so that they keep their
// distances however late the clock thread wakes.
int32_t LatenessOf(const MIDIPACKET& packet);

// ---- Loading, off the main thread

struct SynthOrder {
    FSSpec soundFont, substitute;
    bool onlyIfHeard = false;  // nothing is loaded on a machine without a sound output
    bool operator==(const SynthOrder&) const = default;
};

struct SynthDelivery {
    std::unique_ptr<BundleSynth> synth;
    bool soundFontFailed = false;  // with a synthesizer: it has the substitute
};

// Begins what DeliverSynth will be asked for, and returns.
void OrderSynth(const SynthOrder& order);
// Waits for it, and says so when that takes long. Windows that are painted anew behind the notice may ask
// too: nothing comes when one of them was served, and the asker looks again at what there is.
std::optional<SynthDelivery> DeliverSynth(const SynthOrder& order);
void CancelSynthOrder();
