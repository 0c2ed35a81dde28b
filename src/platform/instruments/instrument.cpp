#include "platform/instruments/instrument.h"

#include <lv2/atom/atom.h>
#include <lv2/core/lv2.h>
#include <lv2/midi/midi.h>

#include <algorithm>
#include <cmath>
#include <cstring>

#include "platform/instruments/catalogue.h"
#include "platform/instruments/instrument_inside.h"

namespace platform {

namespace {

LV2_Atom& sequence_of(PlugInPort& port) { return *reinterpret_cast<LV2_Atom*>(port.sequence.data()); }
size_t room_of(const PlugInPort& port) { return port.sequence.size() * sizeof(uint64_t) - sizeof(LV2_Atom); }

PlugInPort* port_for(Instrument::Inside& inside, const char* direction, const char* designation) {
    const PlugInWorld& world = PlugInWorld::the();
    const LilvPort* port = lilv_plugin_get_port_by_designation(&inside.plug_in, world.uri(direction).get(),
                                                               world.uri(designation).get());
    return port ? &inside.ports[lilv_port_get_index(&inside.plug_in, port)] : nullptr;
}

}  // namespace

Instrument::Inside::Inside(const LilvPlugin& of, int rate)
    : plug_in(of),
      name(text_of(PlugInNode(lilv_plugin_get_name(&of)).get())),
      features(rate, kMostFrames),
      ports(lilv_plugin_get_num_ports(&of)),
      midi_message(PlugInWorld::the().number_of(LV2_MIDI__MidiEvent)),
      sequence(PlugInWorld::the().number_of(LV2_ATOM__Sequence)),
      chunk(PlugInWorld::the().number_of(LV2_ATOM__Chunk)) {
    for (uint32_t index = 0; index < ports.size(); ++index) describe_port(index, rate);
    if (lilv_plugin_has_latency(&plug_in)) latency = &ports[lilv_plugin_get_latency_port_index(&plug_in)];
    offline = port_for(*this, LV2_CORE__InputPort, LV2_CORE__freeWheeling);
    std::erase_if(controls,
                  [&](const InstrumentControl& control) { return &ports[control.port] == offline; });
}

bool Instrument::Inside::start(int rate) {
    if (!messages || !left) return false;
    instance.reset(lilv_plugin_instantiate(&plug_in, rate, features.list().data()));
    if (!instance) return false;
    for (uint32_t index = 0; index < ports.size(); ++index) {
        PlugInPort& port = ports[index];
        void* const places[] = {&port.number, port.samples.data(), port.sequence.data()};
        lilv_instance_connect_port(instance.get(), index, places[port.kind]);
    }
    sequence_of(*messages) = {sizeof(LV2_Atom_Sequence_Body), sequence};
    lilv_instance_activate(instance.get());
    return true;
}

void Instrument::Inside::set(uint32_t index, float value) {
    PlugInPort& port = ports[index];
    if (std::isfinite(value)) port.shared = std::clamp(value, port.least, port.most);
}

Instrument::Instrument(std::unique_ptr<Inside> inside) : inside_(std::move(inside)) {}

Instrument::~Instrument() { lilv_instance_deactivate(inside_->instance.get()); }

std::unique_ptr<Instrument> Instrument::start(uint32_t id, int rate) {
    constexpr int kUntilLatencyIsKnown = 16;  // frames
    const LilvPlugin* plug_in = find_instrument(id);
    if (!plug_in) return nullptr;
    auto inside = std::make_unique<Inside>(*plug_in, rate);
    if (!inside->start(rate)) return nullptr;
    std::unique_ptr<Instrument> instrument(new Instrument(std::move(inside)));
    instrument->run(kUntilLatencyIsKnown);
    return instrument;
}

uint32_t Instrument::id() const { return id_of(inside_->plug_in); }
const std::string& Instrument::name() const { return inside_->name; }
int Instrument::latency() const { return inside_->latency ? int(inside_->latency->shared) : 0; }

bool Instrument::set_offline(bool offline) {
    if (inside_->offline) inside_->offline->shared = offline;
    return inside_->offline != nullptr;
}

const std::vector<InstrumentControl>& Instrument::controls() const { return inside_->controls; }
float Instrument::value(uint32_t port) const { return inside_->ports[port].shared; }

void Instrument::edit(uint32_t port, float value) {
    inside_->set(port, value);
    if (on_edit) on_edit();
}

// ---- the audio thread

bool Instrument::add_message(int frame, std::span<const uint8_t> message) {
    LV2_Atom& sequence = sequence_of(*inside_->messages);
    const size_t end = (sequence.size + 7) / 8 * 8;  // each event begins at such a place
    if (end + sizeof(LV2_Atom_Event) + message.size() > room_of(*inside_->messages)) return false;
    uint8_t* const place = reinterpret_cast<uint8_t*>(&sequence + 1) + end;
    const LV2_Atom_Event event{{frame}, {uint32_t(message.size()), inside_->midi_message}};
    std::memcpy(place, &event, sizeof event);
    std::memcpy(place + sizeof event, message.data(), message.size());
    sequence.size = uint32_t(end + sizeof event + message.size());
    return true;
}

void Instrument::run(int frames) {
    for (PlugInPort& port : inside_->ports)
        if (port.kind == PlugInPort::kControl && port.is_input)
            port.number = port.shared;
        else if (port.kind == PlugInPort::kMessages && !port.is_input)
            sequence_of(port) = {uint32_t(room_of(port)), inside_->chunk};
    lilv_instance_run(inside_->instance.get(), uint32_t(frames));
    inside_->frames = frames;
    sequence_of(*inside_->messages).size = sizeof(LV2_Atom_Sequence_Body);
    for (PlugInPort& port : inside_->ports)
        if (port.kind == PlugInPort::kControl && !port.is_input) port.shared = port.number;
}

std::span<const float> Instrument::left() const {
    return std::span(inside_->left->samples).first(size_t(inside_->frames));
}

std::span<const float> Instrument::right() const {
    const PlugInPort& port = inside_->right ? *inside_->right : *inside_->left;
    return std::span(port.samples).first(size_t(inside_->frames));
}

}  // namespace platform
