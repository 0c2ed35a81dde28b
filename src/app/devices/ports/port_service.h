#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "app/devices/ports/device_prefs.h"
#include "platform/event_loop.h"
#include "platform/midi_ports.h"

// A port that the program can use, in the program's direction.
struct MidiEndpoint {
    int32_t id = 0;  // of its own ports 1 to 4 for outputs, -1 to -4 for inputs; else from the name
    MidiDirection direction = kMidiInput;
    std::string name;
    std::string address = {};  // empty: one of its own
    bool isThrough = false;
    bool operator==(const MidiEndpoint&) const = default;

    bool IsOwn() const { return address.empty(); }
};

// The program's place in the machine's MIDI service. While it is signed in it keeps looking at the ports,
// and sends notices::midi_ports_changed. For the main thread, holding no MidiLock.
class COREMIDI_SERVICE {
public:
    COREMIDI_SERVICE();

    bool SignIn();
    void SignOut();
    bool IsSignedIn() const { return timer_.running(); }

    // Four outputs and four inputs, to which other programs connect.
    void EnableVirtualSourcesAndDestinations(bool on);

    void LookAtPorts();
    // As of the last look.
    const std::vector<MidiEndpoint>& endpoints() const { return endpoints_; }

    // The open port; null while it is missing. One that was unplugged meanwhile is opened anew. It stays open
    // until it is released or missing.
    std::shared_ptr<platform::MidiPort> Connect(int32_t id, MidiDirection direction);
    void Release(int32_t id, MidiDirection direction);

    // Hears what any open input receives, on that port's thread and under the MidiLock.
    using ReadHook = std::function<void(int32_t id, platform::MidiBytes)>;
    void SetMIDIReadHook(ReadHook hook);

private:
    using Key = std::pair<int32_t, MidiDirection>;

    std::shared_ptr<platform::MidiPort> Open(const MidiEndpoint& endpoint);
    void ListPorts();

    ReadHook hook_;
    std::shared_ptr<platform::MidiService> service_;  // null also while a server is away
    bool publishes_ = false;
    std::vector<MidiEndpoint> endpoints_;
    std::map<Key, std::shared_ptr<platform::MidiPort>> own_ports_, connections_;
    platform::Timer timer_;
};

inline std::unique_ptr<COREMIDI_SERVICE> gCoreMIDIService;

// The system with the ports that gCMPref names; null when it can't start.
std::unique_ptr<MIDI_SYS> MakePortSystem();
