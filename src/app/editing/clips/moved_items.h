#pragma once

#include <span>

#include "app/editing/clips/timeline.h"

// When music comes to lie at other times, what hangs on measures instead of notes goes with it. What lies
// outside of `time.from` stays; a smart shape with one end there grows or shrinks.
namespace clips {

// Smart shapes, texts, MIDI data, pictures and ossias.
void MoveStaffItems(int16_t staff, const TimeMapping& time);
// One of several staves moves on those that are named, and stays on the others.
void MoveExpressions(std::span<const int16_t> staves, const TimeMapping& time);

}  // namespace clips
