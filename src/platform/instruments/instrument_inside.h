#pragma once

// For this folder alone: the plug-in behind an instrument.

#include <atomic>

#include "platform/instruments/instrument.h"
#include "platform/instruments/plug_in_world.h"

namespace platform {

// What one port of a plug-in reads or writes while it runs.
struct PlugInPort {
    enum Kind : uint8_t { kControl, kSound, kMessages };

    Kind kind = kControl;
    bool is_input = false;
    // A control. The plug-in sees `number` alone, all others `shared`: a run takes it over, or fills it.
    float number = 0, least = 0, most = 0;
    std::atomic<float> shared = 0;

    std::vector<float> samples;
    std::vector<uint64_t> sequence;  // an LV2_Atom_Sequence, which begins at multiples of 8
};

struct Instrument::Inside {
    Inside(const LilvPlugin& plug_in, int rate);

    // What the plug-in's description says of its ports.
    void describe_port(uint32_t index, int rate);
    void describe_control(uint32_t index, int rate);
    bool start(int rate);
    void set(uint32_t port, float value);

    const LilvPlugin& plug_in;
    std::string name;
    HostFeatures features;
    std::vector<PlugInPort> ports;
    std::vector<InstrumentControl> controls;
    PlugInPort *messages = nullptr, *left = nullptr, *right = nullptr, *latency = nullptr, *offline = nullptr;
    int frames = 0;        // of the last run
    float told_value = 0;  // to whoever makes a state
    LV2_URID midi_message, sequence, chunk;
    std::unique_ptr<LilvInstance, FreeBy<lilv_instance_free>> instance;  // goes before what it points to
};

}  // namespace platform
