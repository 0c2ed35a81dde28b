#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <vector>

#include "app/tools/simple_entry/caret.h"
#include "app/tools/simple_entry/midi_capture.h"
#include "engine/score/pitch/key.h"

class EditedFrame;

// What entering with keys and with the mouse have in common. The frame holds stored pitches. Positions are
// brought up to date; selecting and saving are the caller's.

// For a new note of the entry, while the staff's percussion state is in force. Without an accidental on the
// palette, that of an earlier note on its line holds.
WrittenPitch PitchToStore(const EditedFrame& frame, int16_t index, WrittenPitch written);

// What makes new entries other than plain ones.
struct EntryModes {
    bool grace = false, tuplet = false, tie = false;

    static EntryModes OfPalette();
};

// A note, or without a pitch a rest, before the entry with this index or behind the second voice that stands
// there. It starts no tuplet. Answers its index.
int16_t AddEntryToTGF(EditedFrame& frame, int16_t index, ODU duration, std::optional<WrittenPitch> pitch,
                      EntryModes modes);

// Behind the notes that the entry has; a rest becomes a note.
void AppendNote(EditedFrame& frame, int16_t index, WrittenPitch stored);

// The entry gets this one note in the place of its own, or becomes a rest.
void ChangePitch(EditedFrame& frame, int16_t index, std::optional<WrittenPitch> pitch, bool keep_ties);
// The same with a chord's keys. Like typed letters they mean what the staff shows; on tablature what sounds.
void MIDIToEntry(EditedFrame& frame, int16_t index, const PlayedChord& chord, bool keep_ties);

// What an entry sounds like; a rest has no pitches. They are the stored ones.
struct CopiedNotes {
    EKeySig key;
    std::vector<WrittenPitch> pitches;

    static CopiedNotes Of(EditedFrame& frame, int16_t index);
    // Whatever key is in force there. Ties that all notes had stay.
    void GiveTo(EditedFrame& frame, int16_t index) const;
};

// For a position behind the layer's end: hidden rests lead up to it. Answers where the next entry starts.
ODU FrontFillWithRests(EditedFrame& frame, ODU position);

// Whether so much more fits into the measure, or nobody cares.
bool CheckSimpleDuration(const EditedFrame& frame, ODU added);
// In the message bar, until the next key or click.
void TellThereIsNoRoom();
// Runs what a key or a click does. That a score is full is told there, too: alerts at each key would disturb.
bool ActUnlessRefused(const std::function<bool()>& act);
