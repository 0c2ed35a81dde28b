#pragma once

#include <optional>

#include "app/editing/followed_notes.h"
#include "app/tools/simple_entry/caret.h"
#include "engine/records/tie_options.h"
#include "engine/score/frames/frame.h"
#include "engine/score/marks/smart_shape.h"
#include "engine/score/pitch/key.h"
#include "engine/score/staves/staff.h"
#include "engine/score/time/time_signature.h"

// A 128th. What is left of an entry and is shorter than this is dropped.
inline constexpr ODU kShortestEntry = 32;

// The music of one staff and measure in the current layer, loaded to be changed by simple entry. Its pitches
// are the stored ones.
class EditedFrame : public TGRAF {
public:
    EditedFrame(int16_t staff, int16_t measure);

    const int16_t staff, measure;
    const STAFFSPEC definition;  // at the measure's start
    const TIMESIG metre;
    const EKeySig key;          // of the stored pitches
    const EKeySig written_key;  // the one that the staff shows

    // Its music is another measure's, and can't be changed here.
    bool IsMirror() const;
    ODU Length() const { return metre.CalcTotalDuration(); }
    // Of its last entry; without one, where the measure's music starts.
    ODU End() const;
    int16_t LastIndex() const { return int16_t(CountEntries() - 1); }
    int16_t IndexOf(int32_t entnum) const { return entnum ? SearchTGF(entnum) : int16_t(-1); }
    // After entries came, went or got another duration.
    void UpdatePositions() { set_positions(measure, 0, true); }

    // Between the pitches that a transposing staff shows and the stored ones.
    WrittenPitch ToStored(WrittenPitch pitch) const { return Transposed(pitch, false); }
    WrittenPitch ToWritten(WrittenPitch stored) const { return Transposed(stored, true); }
    // The written pitch that a step means at an entry: that of the note that is tied to it over the barline,
    // or of an earlier one of the measure, in any layer, or as the key has it.
    WrittenPitch AsInForce(int16_t index, int16_t step) const;

    // Before the entry with this index, or behind the second voice that stands there. Answers its index.
    int16_t InsertRest(int16_t index, ODU duration);
    // As few rests as can show this written time, the longest last. Answers the last one's index.
    int16_t InsertRestsBehind(int16_t index, ODU time);
    // Gives a new entry its number, which details hang on.
    void Store(int16_t index);
    void PutOnString(int16_t index, int16_t note, int string);
    // Before an entry is deleted or gets other notes: the ties that lead to it go.
    void ReleaseTiesTo(int16_t index);
    void ReleaseTiesFrom(int16_t index);
    // Before an entry is deleted or becomes a rest: a slur that ends there ends at the next note inwards.
    void ReleaseSlurs(int16_t index);
    // Before a note becomes a rest: its slurs, its syllables and what lies at its head or stem go.
    void ReleaseMarks(int16_t index);
    // Where a rest is entered, no tie waits for a note any more.
    void EndWaitingTies(int16_t index);
    // With beams and accidentals decided anew. A tie from the last note waits for its partner. A
    // multimeasure rest that would hide the music makes room for it.
    void Save(CheckTiesParmVals ties = kCheckTieEnds);

private:
    void ReleaseTies(int16_t index, TieSide side);
    std::optional<SS_ENTRY_ENDPT> NoteInwards(int16_t index, const SMARTSHAPE& slur, bool from_start);
    bool Transpose(LTGRAF& music, bool to_written) const;
    WrittenPitch Transposed(WrittenPitch pitch, bool to_written) const;

    FollowedNotes stored_;  // as of the last time
};

// After the frames of these measures were saved, within the same edit: spaces them, and has the music drawn.
void FinishSimpleEdit(int16_t staff, int16_t first_measure, int16_t last_measure);
