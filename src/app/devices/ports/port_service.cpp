#include "app/devices/ports/port_service.h"

#include <algorithm>

#include "app/devices/notices.h"
#include "engine/playback/midi/lock.h"

namespace {

const std::string kMidiClientName = "Tamsor Quillet";
constexpr int kOwnPortsEachWay = 4;
constexpr int kLookAtPortsMs = 2000;

// Stored in the settings. None is near 0, where the ids of built-in devices and own ports lie.
int32_t id_of_port(const std::string& name) {
    uint32_t hash = 2166136261;  // FNV-1a
    for (const char letter : name) hash = (hash ^ uint8_t(letter)) * 16777619;
    return int32_t(hash >> 2 | 1 << 30);
}

std::string own_port_name(int32_t id) {
    return (id > 0 ? "Output " : "Input ") + std::to_string(std::abs(id));
}

MidiEndpoint own_endpoint(int32_t id) {
    return {id, id > 0 ? kMidiOutput : kMidiInput, kMidiClientName + ' ' + own_port_name(id)};
}

}  // namespace

COREMIDI_SERVICE::COREMIDI_SERVICE() : timer_([this] { LookAtPorts(); }) {}

bool COREMIDI_SERVICE::SignIn() {
    if (!service_) service_ = platform::MidiService::join();
    if (!service_) return false;
    timer_.repeat(kLookAtPortsMs);
    EnableVirtualSourcesAndDestinations(gCMPref.PublishesPorts());
    return true;
}

void COREMIDI_SERVICE::SignOut() {
    timer_.stop();
    connections_.clear();
    own_ports_.clear();
    endpoints_.clear();
    service_.reset();
}

void COREMIDI_SERVICE::EnableVirtualSourcesAndDestinations(bool on) {
    publishes_ = on;
    LookAtPorts();
}

void COREMIDI_SERVICE::LookAtPorts() {
    if (!IsSignedIn()) return;
    const std::vector<MidiEndpoint> before = endpoints_;
    if (service_ && service_->is_lost()) service_.reset();
    if (!service_) service_ = platform::MidiService::join();
    ListPorts();
    CheckMIDIConnections(false);
    if (endpoints_ == before) return;
    notices::midi_ports_changed();
    notices::midi_outputs_changed();
}

void COREMIDI_SERVICE::ListPorts() {
    endpoints_.clear();
    if (!service_ || !publishes_) own_ports_.clear();
    if (!service_) return connections_.clear();

    std::map<Key, std::shared_ptr<platform::MidiPort>> still_connected;
    for (const platform::MidiPortInfo& port : service_->ports(kMidiClientName)) {
        const Key key{id_of_port(port.name), port.is_source ? kMidiInput : kMidiOutput};
        endpoints_.push_back({key.first, key.second, port.name, port.address, port.is_through});
        if (port.is_connected) still_connected.insert(connections_.extract(key));
    }
    connections_.swap(still_connected);

    for (int32_t id = -kOwnPortsEachWay; publishes_ && id <= kOwnPortsEachWay; ++id) {
        if (id == 0) continue;
        const MidiEndpoint own = own_endpoint(id);
        std::shared_ptr<platform::MidiPort>& port = own_ports_[{id, own.direction}];
        if (!port) port = Open(own);
        if (port) endpoints_.push_back(own);
    }
}

std::shared_ptr<platform::MidiPort> COREMIDI_SERVICE::Open(const MidiEndpoint& endpoint) {
    platform::MidiService::Receiver receiver;
    if (endpoint.direction == kMidiInput)
        receiver = [this, id = endpoint.id](platform::MidiBytes bytes) {
            const MidiLock lock;
            if (hook_) hook_(id, bytes);
        };
    const std::string name = endpoint.IsOwn() ? own_port_name(endpoint.id)
                             : receiver       ? "Input port"
                                              : "Output port";
    return service_->open(kMidiClientName, name, endpoint.address, receiver);
}

std::shared_ptr<platform::MidiPort> COREMIDI_SERVICE::Connect(int32_t id, MidiDirection direction) {
    const auto endpoint = std::ranges::find_if(
        endpoints_, [&](const MidiEndpoint& port) { return port.id == id && port.direction == direction; });
    if (endpoint == endpoints_.end() || !service_) return nullptr;
    std::shared_ptr<platform::MidiPort>& port =
        (endpoint->IsOwn() ? own_ports_ : connections_)[{id, direction}];
    if (!port) port = Open(*endpoint);
    return port;
}

void COREMIDI_SERVICE::Release(int32_t id, MidiDirection direction) { connections_.erase({id, direction}); }

void COREMIDI_SERVICE::SetMIDIReadHook(ReadHook hook) {
    const MidiLock lock;
    hook_ = std::move(hook);
}
