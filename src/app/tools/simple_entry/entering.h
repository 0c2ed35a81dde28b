#pragma once

#include <cstdint>
#include <vector>

#include "app/tools/simple_entry/midi_capture.h"
#include "app/tools/simple_entry/typed_pieces.h"
#include "engine/records/units.h"

// Enters what the palettes say at the caret, as one step; with `rest` a rest of that duration. It takes the
// place of what stands there, and what doesn't fit goes on, tied, in the next measure. The caret goes behind
// it and comes into sight, hidden or not. In repitch mode the entry at the caret only gets its pitch. False
// when nothing could be entered.
bool CreateSimpleEntry(bool rest = false);
// The same with the notes of a chord from the MIDI keyboard, which was heard already.
bool CreateSimpleEntry(const PlayedChord& chord);

// The selected note, which was typed in these pieces, gets another length, as if it had been typed so.
bool RewriteTypedNote(const std::vector<TypedPiece>& pieces, ODU duration);

// Completes a measure that is partly filled, as one step, if the settings ask for it. Whether it did.
bool SimpleFillWithRests(int16_t staff, int16_t measure);
