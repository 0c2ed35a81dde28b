#pragma once

#include <cstdint>

namespace platform {
class Window;
}

// ---- app/settings

// Lets the person choose one of the document's chord suffixes; 0 when cancelled.
uint16_t ChooseChordSuffix(platform::Window* over);
