// What a plug-in's description says of its ports.
#include <lv2/atom/atom.h>
#include <lv2/core/lv2.h>
#include <lv2/midi/midi.h>
#include <lv2/port-props/port-props.h>

#include <algorithm>
#include <cmath>

#include "platform/instruments/instrument_inside.h"

namespace platform {

namespace {

constexpr size_t kSequenceBytes = 32768;

class PortDescription {
public:
    PortDescription(const LilvPlugin& plug_in, uint32_t index)
        : plug_in_(plug_in), port_(*lilv_plugin_get_port_by_index(&plug_in, index)) {}

    bool is(const char* kind) const { return lilv_port_is_a(&plug_in_, &port_, uri(kind).get()); }
    bool has(const char* property) const {
        return lilv_port_has_property(&plug_in_, &port_, uri(property).get());
    }
    bool takes(const char* message) const {
        return lilv_port_supports_event(&plug_in_, &port_, uri(message).get());
    }
    std::string name() const { return text_of(PlugInNode(lilv_port_get_name(&plug_in_, &port_)).get()); }

    struct Range {
        float usual, least, most;
    };
    Range range(int rate) const {
        LilvNode *usual = nullptr, *least = nullptr, *most = nullptr;
        lilv_port_get_range(&plug_in_, &port_, &usual, &least, &most);
        const float unit = has(LV2_CORE__sampleRate) ? float(rate) : 1;
        const float from = number_in(least, 0) * unit, to = std::max(number_in(most, 1) * unit, from);
        return {std::clamp(number_in(usual, from / unit) * unit, from, to), from, to};
    }

    std::vector<std::pair<std::string, float>> choices() const {
        std::vector<std::pair<std::string, float>> found;
        const std::unique_ptr<LilvScalePoints, FreeBy<lilv_scale_points_free>> points(
            lilv_port_get_scale_points(&plug_in_, &port_));
        LILV_FOREACH(scale_points, at, points.get()) {
            const LilvScalePoint* point = lilv_scale_points_get(points.get(), at);
            found.emplace_back(text_of(lilv_scale_point_get_label(point)),
                               lilv_node_as_float(lilv_scale_point_get_value(point)));
        }
        std::ranges::sort(found, {}, &std::pair<std::string, float>::second);
        return found;
    }

private:
    static PlugInNode uri(const char* text) { return PlugInWorld::the().uri(text); }

    // Frees the node.
    static float number_in(LilvNode* node, float otherwise) {
        const PlugInNode owned(node);
        const bool is_number = node && (lilv_node_is_float(node) || lilv_node_is_int(node));
        const float number = is_number ? lilv_node_as_float(node) : otherwise;
        return std::isfinite(number) ? number : otherwise;
    }

    const LilvPlugin& plug_in_;
    const LilvPort& port_;
};

}  // namespace

void Instrument::Inside::describe_port(uint32_t index, int rate) {
    const PortDescription described(plug_in, index);
    PlugInPort& port = ports[index];
    port.is_input = described.is(LV2_CORE__InputPort);
    if (described.is(LV2_CORE__ControlPort)) return describe_control(index, rate);
    if (described.is(LV2_ATOM__AtomPort)) {
        port.kind = PlugInPort::kMessages;
        port.sequence.resize(kSequenceBytes / sizeof(uint64_t));
        if (port.is_input && !messages && described.takes(LV2_MIDI__MidiEvent)) messages = &port;
        return;
    }
    port.kind = PlugInPort::kSound;
    port.samples.resize(kMostFrames);
    if (port.is_input || !described.is(LV2_CORE__AudioPort)) return;
    if (!left)
        left = &port;
    else if (!right)
        right = &port;
}

void Instrument::Inside::describe_control(uint32_t index, int rate) {
    const PortDescription described(plug_in, index);
    PlugInPort& port = ports[index];
    const auto [usual, least, most] = described.range(rate);
    port.least = least, port.most = most;
    port.number = port.shared = usual;
    if (!port.is_input || described.has(LV2_PORT_PROPS__notOnGUI)) return;

    InstrumentControl control;
    control.port = index, control.name = described.name();
    control.least = least, control.most = most;
    control.logarithmic = least > 0 && described.has(LV2_PORT_PROPS__logarithmic);
    control.choices = described.choices();
    if (described.has(LV2_CORE__toggled))
        control.kind = InstrumentControl::kSwitch;
    else if (described.has(LV2_CORE__enumeration) && !control.choices.empty())
        control.kind = InstrumentControl::kChoice;
    else if (described.has(LV2_CORE__integer))
        control.kind = InstrumentControl::kWholeNumber;
    controls.push_back(std::move(control));
}

}  // namespace platform
