#pragma once

#include <cstdint>

#include "engine/records/units.h"

class EditedFrame;

// Making room for an entry among those that stand in a frame, so that all behind it keep their time. Only the
// first voice is touched. Lengths are written ones: inside a tuplet those of its notes.

// The entry that sounds at the position; the count of entries when none does.
int16_t FindEntryAt(const EditedFrame& frame, ODU position);

// Where an entry can begin that is entered at the position: inside of another layer's tuplet no other can,
// but on the beat before, or with the entry that sounds there. None leaves a gap unless the settings allow
// that.
ODU PlaceToEnter(const EditedFrame& frame, ODU position);

// Cuts the entry that sounds there in two, so that what sounded before keeps its notes: behind them stands a
// rest, or nothing yet. Answers what stands at the position then. Entries of tuplets stay whole.
int16_t CutEntryAt(EditedFrame& frame, ODU position);

// From the start of an entry to the end of its tuplet, or else of the measure.
ODU RoomFrom(const EditedFrame& frame, int16_t index);

// A tuplet that starts on the entry gives way to that entry alone, which then lasts as long. Whether there
// was one.
bool DissolveTupletAt(EditedFrame& frame, int16_t index);

// Gives the entry another length. What it covers then is deleted or shortened; what it leaves becomes a rest.
// These may get lengths that no note can have.
void Overwrite(EditedFrame& frame, int16_t index, ODU length);

// For how long only rests follow an entry: up to the next note, or to the end of its tuplet or the measure.
ODU RestsBehind(const EditedFrame& frame, int16_t index);

// Shortens the rests at the end of the entry's tuplet, so that a note before them can be so much longer.
// False when there aren't enough.
bool TakeFromRestsAtEnd(EditedFrame& frame, int16_t index, ODU time);

// Cuts such lengths into pieces, notes tied.
void MakeDurationsLegal(EditedFrame& frame);
