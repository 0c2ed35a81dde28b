#pragma once

#include <quillet_plugin.h>

#include <cstdint>
#include <vector>

// Kinds with a form of their own, and all others in their plainest one.
std::vector<uint32_t> all_tags();
