#pragma once

#include "engine/records/units.h"

class EKeySig;
class STGRAF;
struct LayerAttributesList;
struct TENTRY;
struct TIMESIG;

// It has no height of its own, though its layer may have given it one.
bool IsFloatingRest(const TENTRY& entry);

// Floating rests leave the notes of other layers and voices half a space, and go further out for that, on
// their layer's side. Beside silence they stand in the middle.
void MoveRestsOffNotes(STGRAF& staff, const LayerAttributesList& layers, const TIMESIG& metre,
                       const EKeySig& key);

// The first height from `y` on, by whole spaces up or down, at which a rest of the staff is clear of all
// notes that start with it, and of their accidentals, by so many half spaces. One that stands for the whole
// measure minds all notes.
OVPU HeightClearOfNotes(const STGRAF& staff, const TENTRY& rest, const EKeySig& key, OVPU y, bool up,
                        bool whole_measure = false, int half_spaces = 1);
