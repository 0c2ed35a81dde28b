// What is set in an instrument, as a text that a document can keep.
#include <lv2/atom/atom.h>
#include <lv2/state/state.h>

#include "platform/instruments/catalogue.h"
#include "platform/instruments/instrument_inside.h"

namespace platform {

namespace {

using State = std::unique_ptr<LilvState, FreeBy<lilv_state_free>>;

constexpr char kStateUri[] = "urn:instrument-state";

// Other texts would be complained about on the terminal.
State read_state(const std::string& text) {
    if (text.find(kStateUri) == text.npos) return nullptr;
    PlugInWorld& world = PlugInWorld::the();
    return State(lilv_state_new_from_string(world.lilv(), &world.map, text.c_str()));
}

const LilvPort* port_named(const Instrument::Inside& inside, const char* symbol) {
    const PlugInNode name(lilv_new_string(PlugInWorld::the().lilv(), symbol));
    return lilv_plugin_get_port_by_symbol(&inside.plug_in, name.get());
}

const void* tell_value(const char* symbol, void* of, uint32_t* size, uint32_t* type) {
    Instrument::Inside& inside = *static_cast<Instrument::Inside*>(of);
    const LilvPort* port = port_named(inside, symbol);
    if (!port) return nullptr;
    *size = sizeof(float), *type = PlugInWorld::the().number_of(LV2_ATOM__Float);
    inside.told_value = inside.ports[lilv_port_get_index(&inside.plug_in, port)].shared;
    return &inside.told_value;
}

void take_value(const char* symbol, void* of, const void* value, uint32_t size, uint32_t type) {
    Instrument::Inside& inside = *static_cast<Instrument::Inside*>(of);
    const LilvPort* port = port_named(inside, symbol);
    if (port && size == sizeof(float) && type == PlugInWorld::the().number_of(LV2_ATOM__Float))
        inside.set(lilv_port_get_index(&inside.plug_in, port), *static_cast<const float*>(value));
}

}  // namespace

std::string Instrument::state() const {
    PlugInWorld& world = PlugInWorld::the();
    const State state(lilv_state_new_from_instance(&inside_->plug_in, inside_->instance.get(), &world.map,
                                                   nullptr, nullptr, nullptr, nullptr, tell_value,
                                                   inside_.get(), LV2_STATE_IS_POD | LV2_STATE_IS_PORTABLE,
                                                   inside_->features.list().data()));
    const std::unique_ptr<char, FreeBy<lilv_free>> text(
        state ? lilv_state_to_string(world.lilv(), &world.map, &world.unmap, state.get(), kStateUri, nullptr)
              : nullptr);
    return text ? text.get() : "";
}

bool Instrument::restore(const std::string& text) {
    const State state = read_state(text);
    if (!state || of_state(text) != id()) return false;
    lilv_state_restore(state.get(), inside_->instance.get(), take_value, inside_.get(), 0,
                       inside_->features.list().data());
    return true;
}

uint32_t Instrument::of_state(const std::string& text) {
    const State state = read_state(text);
    const LilvNode* uri = state ? lilv_state_get_plugin_uri(state.get()) : nullptr;
    return uri ? id_of_uri(text_of(uri)) : 0;
}

}  // namespace platform
