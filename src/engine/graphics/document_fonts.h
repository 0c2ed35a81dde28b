#pragma once

#include <cstdint>

#include "engine/records/fonts.h"

class CFontMetrics;
class CharacterSet;

// What the document's font table says of a font: the machine's font, and what its codes mean. An id without
// a record gets the fonts of the program.
const CFontMetrics& MetricsOf(const ORVENAFONT& font);
const CharacterSet& CharacterSetOf(int16_t font_id);
