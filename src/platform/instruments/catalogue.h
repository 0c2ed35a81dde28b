#pragma once

// For this folder alone: which of the machine's plug-ins are instruments that can run here.

#include <cstdint>
#include <string_view>

#include "platform/instruments/plug_in_world.h"

namespace platform {

uint32_t id_of_uri(std::string_view uri);
inline uint32_t id_of(const LilvPlugin& plug_in) { return id_of_uri(text_of(lilv_plugin_get_uri(&plug_in))); }
// Null for an id that none has.
const LilvPlugin* find_instrument(uint32_t id);

}  // namespace platform
