#pragma once

#include <cstdint>

struct TENTRY;

// ---- app/devices

// Lets one note of an entry sound for a moment, or with -1 all of them, as the staff sounds in the current
// layer.
void AuditionEntry(const TENTRY& entry, int16_t note, int16_t staff, int16_t measure);
