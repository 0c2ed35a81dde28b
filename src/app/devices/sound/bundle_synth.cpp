#include "app/devices/sound/bundle_synth.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <future>

#include "engine/playback/midi/asks.h"
#include "platform/windows/notice.h"

namespace {

constexpr int16_t kLoadingSoundsDialog = 32501;
constexpr std::chrono::milliseconds kWaitWithoutWords{500};

SynthOrder open_order;
std::future<SynthDelivery> coming_synth;
std::atomic<bool> order_came_to_nothing = false;  // by now a sound card may have been plugged in

SynthDelivery fill_order(const SynthOrder& order) {
    const Brightplay::WAVBOX bundle;
    if (!bundle.Initialize()) return {};
    if (order.onlyIfHeard) {
        const auto* sound = bundle.InitializeSound();
        if (sound && sound->HasSoundOut() != wavbox::kDone) return {};
    }
    SynthDelivery delivery{BundleSynth::Make(order.soundFont)};
    delivery.soundFontFailed = !delivery.synth;
    if (!delivery.synth && order.substitute != order.soundFont)
        delivery.synth = BundleSynth::Make(order.substitute);
    // The first note shall not wait for the sound server.
    if (delivery.synth && order.onlyIfHeard) delivery.synth->Set(wavbox::kSynthOn, true);
    return delivery;
}

}  // namespace

std::unique_ptr<BundleSynth> BundleSynth::Make(const FSSpec& sound_font) {
    std::unique_ptr<BundleSynth> synth(new BundleSynth);
    synth->bundle_ = synth->hold_.Initialize();
    if (synth->bundle_) synth->handle_ = synth->bundle_->InitSoftSynth(sound_font.c_str(), kSoundRate);
    if (!synth->handle_) return nullptr;
    synth->latency_ = synth->Get(wavbox::kSynthLatency);
    return synth;
}

BundleSynth::~BundleSynth() {
    if (handle_) bundle_->FreeSoftSynth(handle_);
}

bool BundleSynth::Set(wavbox::SynthParameter parameter, int32_t value) {
    return bundle_->SetSoftSynthParameter(handle_, parameter, value) == wavbox::kDone;
}

int32_t BundleSynth::Get(wavbox::SynthParameter parameter) const {
    int32_t value = 0;
    return bundle_->GetSoftSynthParameter(handle_, parameter, &value) == wavbox::kDone ? value : 0;
}

std::vector<std::string> BundleSynth::OutputNames() const {
    int32_t count = 0;
    char* block = nullptr;
    bundle_->GetSoftSynthSources(handle_, &count, &block);
    return Brightplay::TakeStringBlock(block, count);
}

std::vector<std::string> BundleSynth::NamesOfBank(int32_t bank) const {
    int32_t count = 0;
    char* block = nullptr;
    bundle_->GetSoftSynthBankInfo(handle_, 0, bank, &count, &block);
    return Brightplay::TakeStringBlock(block, count);
}

bool BundleSynth::Load(const FSSpec& sound_font) {
    return bundle_->LoadSoftSynthBank(handle_, 0, sound_font.c_str()) == wavbox::kDone;
}

bool BundleSynth::Send(const MIDIPACKET& packet, int32_t extra_latency) {
    if (!packet.is_channel_message() || packet.length > 2 || packet.virtChan < 0 ||
        packet.virtChan >= kVirtualChannels)
        return false;
    const wavbox::Message message{uint8_t(packet.virtChan), packet.command(), packet.data1,
                                  packet.length > 1 ? packet.data2 : uint8_t(0)};
    const uint32_t time = bundle_->GetSystemTime() + uint32_t(latency_ + extra_latency - LatenessOf(packet));
    return bundle_->SendSoftSynthMessage(handle_, time, message.packed()) == wavbox::kDone;
}

int32_t LatenessOf(const MIDIPACKET& packet) {
    if (packet.time == kMidiNow || MidiClockCountsODU()) return 0;
    // What is later still can't be made up for.
    return int32_t(std::clamp<int64_t>(int64_t(timeMIDI(false)) - packet.time, 0, wavbox::kUsualLatency));
}

void OrderSynth(const SynthOrder& order) {
    if (coming_synth.valid() && order == open_order && !order_came_to_nothing) return;
    CancelSynthOrder();
    open_order = order;
    order_came_to_nothing = false;
    coming_synth = std::async(std::launch::async, [order] {
        SynthDelivery delivery = fill_order(order);
        order_came_to_nothing = !delivery.synth;
        return delivery;
    });
}

std::optional<SynthDelivery> DeliverSynth(const SynthOrder& order) {
    OrderSynth(order);
    if (coming_synth.wait_for(kWaitWithoutWords) == std::future_status::ready) return coming_synth.get();
    platform::Notice notice(kLoadingSoundsDialog);
    notice.show();
    if (!coming_synth.valid() || open_order != order) return {};
    return coming_synth.get();
}

void CancelSynthOrder() { coming_synth = {}; }
