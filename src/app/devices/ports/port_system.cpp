// The MIDI system whose devices are ports of the machine.
#include <algorithm>

#include "app/devices/midi/midi_system.h"
#include "app/devices/ports/messages.h"
#include "app/devices/ports/port_service.h"
#include "engine/playback/midi/lock.h"
#include "engine/utility/message_box.h"
#include "texts/10257-missing-devices.h"

namespace {

// A device's hold on its port, which may come and go.
class PortLink {
public:
    PortLink(int32_t id, MidiDirection direction) : id_(id), direction_(direction) { Check(); }
    ~PortLink() { gCoreMIDIService->Release(id_, direction_); }

    MIDI_DEV::Connection Check() {
        std::shared_ptr<platform::MidiPort> port = gCoreMIDIService->Connect(id_, direction_);
        state_ = port                             ? MIDI_DEV::kConnected
                 : state_ == MIDI_DEV::kConnected ? MIDI_DEV::kFoundMissing
                                                  : MIDI_DEV::kStillMissing;
        const MidiLock lock;  // the one before closes after it
        port_.swap(port);
        return state_;
    }

    const platform::MidiPort* port() const { return port_.get(); }

    void Send(platform::MidiBytes message) {
        if (port_ && !message.empty()) port_->send(message);
    }

private:
    const int32_t id_;
    const MidiDirection direction_;
    MIDI_DEV::Connection state_ = MIDI_DEV::kConnected;
    std::shared_ptr<platform::MidiPort> port_;
};

class COREMIDI_OUT_DEV final : public MIDI_OUT_DEV {
public:
    explicit COREMIDI_OUT_DEV(const MIDI_PREF_DEV_INFO& stored)
        : MIDI_OUT_DEV(stored.name, stored.id, stored.base), link_(id, kMidiOutput) {
        passesRealTime = gCMPref.SendsClockTo(stored);
        passesTimeCode = gCMPref.SendsTimeCodeTo(stored);
    }
    Connection CheckConnection() override { return link_.Check(); }

private:
    bool TransmitPacketToOS(const MIDIPACKET& packet) override {
        link_.Send(joiner_.BytesOf(packet));
        return true;
    }

    PortLink link_;
    MessageJoiner joiner_;
};

class COREMIDI_IN_DEV final : public MIDI_IN_DEV {
public:
    COREMIDI_IN_DEV(MIDI_SYS& owner, const MIDI_PREF_DEV_INFO& stored)
        : MIDI_IN_DEV(owner, stored.name, stored.id, stored.base), link_(id, kMidiInput) {
        passesRealTime = stored.userFlags & MIDI_PREF_DEV_INFO::kFollowClock;
        passesTimeCode = stored.userFlags & MIDI_PREF_DEV_INFO::kFollowTimeCode;
    }
    Connection CheckConnection() override {
        const platform::MidiPort* const before = link_.port();
        const Connection state = link_.Check();
        if (link_.port() != before) owner_.ReleaseKeysOf(*this);
        return state;
    }

private:
    PortLink link_;
};

class CM_SYS final : public MIDI_SYS {
public:
    CM_SYS() : MIDI_SYS(kMidiPorts) {
        constexpr size_t kMostInputs = 16;
        for (const MIDI_PREF_DEV_INFO& stored : gCMPref.devices) {
            if (stored.system != kMidiPorts) continue;
            if (stored.direction == kMidiOutput)
                AddOutput(std::make_unique<COREMIDI_OUT_DEV>(stored));
            else if (inputs_.size() < kMostInputs)
                AddInput(std::make_unique<COREMIDI_IN_DEV>(*this, stored));
        }
        gCoreMIDIService->SetMIDIReadHook([this](int32_t id, platform::MidiBytes bytes) { Read(id, bytes); });
    }
    ~CM_SYS() override { gCoreMIDIService->SetMIDIReadHook({}); }

    void CheckDeviceConnections(int16_t alert_bits) override {
        int states = 0;
        std::string missing;
        const auto check = [&](MIDI_DEV& device) {
            const MIDI_DEV::Connection state = device.CheckConnection();
            states |= state;
            if (state != MIDI_DEV::kConnected) missing += (missing.empty() ? "" : ", ") + device.name;
        };
        for (const auto& output : outputs_) check(*output);
        for (const auto& input : inputs_) check(*input);
        if (states & alert_bits) TellOfMissing(missing);
    }

private:
    void Read(int32_t id, platform::MidiBytes bytes) {
        const auto input =
            std::ranges::find_if(inputs_, [&](const auto& device) { return device->id == id; });
        if (input == inputs_.end()) return;
        for (const MIDIPACKET& packet : PacketsOfBytes(bytes)) (*input)->ReceivePacket(packet);
    }

    static void TellOfMissing(const std::string& names) {
        constexpr int64_t kQuietMs = 10000;
        static int64_t quiet_until = 0;
        if (platform::monotonic_ms() < quiet_until) return;
        TmxMessageBox(nullptr, kNoteSign, kMidiDevicesMissing, names);
        quiet_until = platform::monotonic_ms() + kQuietMs;
    }
};

}  // namespace

std::unique_ptr<MIDI_SYS> MakePortSystem() {
    return gCoreMIDIService && gCoreMIDIService->IsSignedIn() ? std::make_unique<CM_SYS>() : nullptr;
}
