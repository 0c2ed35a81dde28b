#pragma once

#include <string_view>

#include "engine/records/units.h"

struct EntryPass;
struct TENTRY;

// What a fret is written with. Answers where it ends.
enum FretInk { kFretMeasured, kFretDrawn, kFretBoundsOnly };
OVPU DoTabEntryString(std::string_view text, OVPU x, OVPU y, FretInk ink, bool parentheses);

// The fret of a note in the place of its head: centred over x, on its string at height y.
void DrawFret(const TENTRY& entry, int16_t note, OVPU x, OVPU y, bool stands_out);
