#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <vector>

namespace platform {

using MidiBytes = std::span<const uint8_t>;

// A port of a device or of another program.
struct MidiPortInfo {
    std::string name;     // stays the same when the device is plugged in again
    std::string address;  // the service's own words for it, until then
    bool is_source = false;
    bool is_through = false;    // the system's own, which leads to no device
    bool is_connected = false;  // to anybody
};

// Open until it goes. Closing waits for its thread.
class MidiPort {
public:
    virtual ~MidiPort() = default;
    // One whole message, to an output. One thread at a time.
    virtual void send(MidiBytes) {}
};

// The machine's MIDI: ALSA's sequencer, else a JACK server that runs already. For the main thread.
class MidiService {
public:
    // Hears each whole message, on a thread of the port.
    using Receiver = std::function<void(MidiBytes)>;

    // All share one. Null when there is none, and while anybody holds one that is lost, or a port of it.
    static std::shared_ptr<MidiService> join();
    virtual ~MidiService() = default;

    // Its server has ended. It has no ports then, and what is sent is dropped.
    virtual bool is_lost() const = 0;
    // Sources first, without the ports of clients whose name begins so.
    virtual std::vector<MidiPortInfo> ports(const std::string& own_client) = 0;

    // With a receiver an input, else an output; null when that fails. Other programs see it under the names
    // of client and port. Without an address it waits for them to connect.
    virtual std::unique_ptr<MidiPort> open(const std::string& client, const std::string& port,
                                           const std::string& address, Receiver receiver = {}) = 0;
};

// "Keys:Keys MIDI 1 24:0" is "Keys MIDI 1".
std::string lasting_port_name(const std::string& address);

}  // namespace platform
