#pragma once

#include <cstdint>

struct TM_MOUSECLICK_DATA;

// Makes a shape where a double click is, and follows the mouse with its end. Its kind is that of the preset
// under `metatool`, or else of the held key or the palette. Whether one was stored.
bool CreateShape(const TM_MOUSECLICK_DATA& press, uint16_t metatool);

// The palette's choice becomes the preset under this key, and under no other.
void RecordShapeMetaTool(uint16_t key);
