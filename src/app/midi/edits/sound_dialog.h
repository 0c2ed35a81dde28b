#pragma once

#include <cstdint>

struct TMX_PATCH;

// Asks for a sound; the channel tells which output's sounds are listed first.
bool MIDISetToTmxPatchDialog(TMX_PATCH& patch, int16_t virtual_channel);
