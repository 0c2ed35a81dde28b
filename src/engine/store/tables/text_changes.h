#pragma once

#include <cstdint>

// Tells a text of the current document from any other, and from itself before its last change; 0: there is
// none. Who keeps what follows from a text remembers this number with it.
uint64_t GetTextChange(int16_t kind, uint16_t number);
