#pragma once

#include <cstdint>

// Makes another layer, 0 to 3, that of the current window. The tool is told, and the music is drawn anew
// where that changes which layers show.
void LayerSwitch(int16_t layer);
