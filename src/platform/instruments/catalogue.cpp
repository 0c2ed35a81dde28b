#include "platform/instruments/catalogue.h"

#include <lv2/atom/atom.h>
#include <lv2/core/lv2.h>

#include <algorithm>

#include "platform/instruments/instrument.h"

namespace platform {

namespace {

using Nodes = std::unique_ptr<LilvNodes, FreeBy<lilv_nodes_free>>;

bool is_instrument(const LilvPlugin& plug_in) {
    const PlugInWorld& world = PlugInWorld::the();
    const Nodes types(lilv_plugin_get_value(&plug_in, world.uri(LILV_NS_RDF "type").get()));
    return lilv_nodes_contains(types.get(), world.uri(LV2_CORE__InstrumentPlugin).get());
}

bool needs_only_what_we_offer(const LilvPlugin& plug_in) {
    const Nodes needed(lilv_plugin_get_required_features(&plug_in));
    LILV_FOREACH(nodes, at, needed.get())
    if (!HostFeatures::offers(lilv_node_as_uri(lilv_nodes_get(needed.get(), at)))) return false;
    const PlugInWorld& world = PlugInWorld::the();
    for (uint32_t index = 0; index < lilv_plugin_get_num_ports(&plug_in); ++index) {
        const LilvPort* port = lilv_plugin_get_port_by_index(&plug_in, index);
        const auto is_one_of = [&](std::initializer_list<const char*> classes) {
            return std::ranges::any_of(
                classes, [&](const char* of) { return lilv_port_is_a(&plug_in, port, world.uri(of).get()); });
        };
        if (!is_one_of({LV2_CORE__AudioPort, LV2_CORE__ControlPort, LV2_CORE__CVPort, LV2_ATOM__AtomPort}) &&
            !lilv_port_has_property(&plug_in, port, world.uri(LV2_CORE__connectionOptional).get()))
            return false;
    }
    return true;
}

std::vector<InstalledInstrument> list_instruments() {
    std::vector<InstalledInstrument> found;
    const LilvPlugins* all = PlugInWorld::the().plug_ins();
    LILV_FOREACH(plugins, at, all) {
        const LilvPlugin& plug_in = *lilv_plugins_get(all, at);
        const PlugInNode name(lilv_plugin_get_name(&plug_in));
        if (name && is_instrument(plug_in) && needs_only_what_we_offer(plug_in))
            found.push_back({id_of(plug_in), text_of(name.get())});
    }
    std::ranges::sort(found, {}, &InstalledInstrument::name);
    return found;
}

}  // namespace

// FNV-1a.
uint32_t id_of_uri(std::string_view uri) {
    uint32_t hash = 2166136261;
    for (const char letter : uri) hash = (hash ^ uint8_t(letter)) * 16777619;
    return std::max(hash, 1u);
}

const std::vector<InstalledInstrument>& installed_instruments() {
    static const std::vector<InstalledInstrument> instruments = list_instruments();
    return instruments;
}

const LilvPlugin* find_instrument(uint32_t id) {
    const auto& known = installed_instruments();
    if (std::ranges::find(known, id, &InstalledInstrument::id) == known.end()) return nullptr;
    const LilvPlugins* all = PlugInWorld::the().plug_ins();
    LILV_FOREACH(plugins, at, all)
    if (const LilvPlugin* plug_in = lilv_plugins_get(all, at); id_of(*plug_in) == id) return plug_in;
    return nullptr;
}

}  // namespace platform
