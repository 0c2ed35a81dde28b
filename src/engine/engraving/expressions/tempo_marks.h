#pragma once

#include <cstdint>
#include <string_view>

#include "engine/records/units.h"

struct MeasExprAssign;

// Tempo marks are expressions of a measure that are both seen and heard. Both calls belong inside an edit.

// Above the top staff. Without a text (UTF-8) it shows the beat and the number. At the very start the tempo
// becomes the document's start tempo, and a text is only seen: the playback controls go on changing what is
// heard. Answers the expression; 0 without such a measure, or for a senseless value.
int16_t SetTempoMark(int16_t measure, ODU position, std::string_view text, ODU beat, int16_t bpm);
// Also those that change the tempo by a ratio.
bool IsTempoMark(const MeasExprAssign& assignment);
// Whether there were any.
bool RemoveTempoMarks(int16_t measure);
