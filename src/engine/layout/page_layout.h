#pragma once

#include <cstdint>

#include "engine/records/units.h"

struct SSYSINFO;

// Lays music out into systems and pages of the current part, as far as this page, where it has no pages yet.
void EnsureLayout(uint16_t list, int16_t page);

// The height of a system's top staff line on its page, before the system is scaled.
OVPU GetSystemTop(int16_t page, int16_t system);

// The staves of the system's list, as they are at its first measure.
void LoadStaves(SSYSINFO& system);
