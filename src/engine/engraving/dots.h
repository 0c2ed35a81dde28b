#pragma once

#include <cstdint>

#include "engine/records/units.h"

struct ENTRYBOUNDRECTS;
struct TENTRY;

// The augmentation dots of a note or chord. `single` ones stand behind their flags.
void DrawDots(const TENTRY& entry, bool single, OVPU notehead_width, ENTRYBOUNDRECTS& drawn);
