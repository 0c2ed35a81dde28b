#pragma once

#include "engine/records/units.h"

class STGRAF;
struct LayerAttributesList;
struct TENTRY;
struct TIMESIG;

// It has no height of its own, though its layer may have given it one.
bool IsFloatingRest(const TENTRY& entry);

// Floating rests that would cover noteheads of other layers or voices go further out, on their layer's side.
void MoveRestsOffNotes(STGRAF& staff, const LayerAttributesList& layers, const TIMESIG& metre);

// The first height from `y` on, by whole spaces up or down, at which a rest of the staff covers no head that
// starts with it. One that stands for the whole measure minds all heads.
OVPU HeightClearOfNotes(const STGRAF& staff, const TENTRY& rest, OVPU y, bool up, bool whole_measure = false);
