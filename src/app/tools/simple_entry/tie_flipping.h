#pragma once

#include <cstdint>

#include "engine/records/tie_options.h"

class EditedFrame;
struct ENOTE;
class LTGRAF;

// A tie is a start on one note and an end on the next one of its pitch.

// Ties a note to the next entry (kTieStarts) or from the one before (kTieEnds), or unties it. The other note
// follows; one in a neighbouring measure is saved at once. The frame is one of the current layer, in the
// pitch that is stored, and is saved by the caller.
void FlipTie(LTGRAF& frame, int16_t index, int16_t note, TieSide side, int16_t staff, int16_t measure);

// Before a note is altered by so many semitones: all that are tied to it, on both sides, go along. Other
// measures are saved at once.
void AlterTiedNotes(EditedFrame& frame, int16_t index, int16_t note, int semitones);
// After the only note of an entry got another pitch: those that it is tied to get it too.
void RepitchTiedNotes(EditedFrame& frame, int16_t index, ENOTE before);
// All of them show the other spelling of the same sound.
void RespellWithTiedNotes(EditedFrame& frame, int16_t index, int16_t note);
