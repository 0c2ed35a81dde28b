#pragma once

#include <cstdint>
#include <optional>

#include "engine/score/entries/tuplets.h"

class EditedFrame;
class LTGRAF;

// The default tuplet for an entry of this duration, or with `ask` the one that a person chooses. Nothing when
// that is cancelled, and for one without a length.
std::optional<TUPLETDEF> ChooseSimpleTuplet(ODU duration, bool ask);
// Whether it ends within the measure when it starts there, or nobody cares.
bool TupletFits(const EditedFrame& frame, ODU start, const TUPLETDEF& tuplet);
// Lets it start on an entry. `rests` is the written time of the rests that are put behind the entry with the
// index `last`.
void StartTuplet(EditedFrame& frame, int16_t index, const TUPLETDEF& tuplet, int16_t last, ODU rests);
// Those that hold more than their number says, or lie inside another. An entry that moves up into a tuplet
// can make more of them.
int CountStrainedTuplets(const LTGRAF& frame);

// One of those that start on an entry. Rests at its end make room for the others; where they are too short,
// what follows moves. That there is no room for that is told, and the answer is false.
bool RemoveTuplet(EditedFrame& frame, int16_t index, int16_t inci);

// Starts the default tuplet on an entry, and completes it with rests where the frame ends; or takes away the
// one that starts there. With `ask` a person chooses it first. What doesn't fit isn't done, and told.
// The caller saves the frame.
void SimpleTuplet(EditedFrame& frame, int16_t index, bool ask);
