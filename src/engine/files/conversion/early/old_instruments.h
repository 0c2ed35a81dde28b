#pragma once

#include <cstdint>

// Names an instrument that has no name after its number.
void MakeNewInstName(int32_t number);
