#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "app/tools/simple_entry/edited_frame.h"
#include "app/tools/simple_entry/selection.h"
#include "engine/records/tie_options.h"
#include "engine/score/pitch/percussion.h"

// One entry of a frame that is being edited, and what clicks and keys alike do to it. Pitches are asked and
// given as the staff shows them; notes go by their index. What works on notes takes the selected ones.
// Changes answer whether something changed; those that can't be made beep.
//
// The staff's percussion map is in force as long as this lives.
class EditedEntry {
public:
    EditedEntry(EditedFrame& frame, int16_t index);

    EditedFrame& frame;
    const int16_t index;
    const STAFFSPEC staff;  // at the entry's time

    TENTRY* operator->() const { return frame.entry(index); }
    TENTRY& operator*() const { return *frame.entry(index); }

    // ---- notes

    void Select(int16_t note = kAllNotes) const;
    std::vector<int16_t> SelectedNotes() const;
    void PlayNotesOnEntry() const;  // if the settings ask for it

    WrittenPitch PitchOf(int16_t note) const;
    // The note on the pitch's line or space, or on its string; -1 when there is none.
    int16_t FindNote(WrittenPitch pitch) const;

    // These select the new note. A pitch that the chord has is only selected; a rest becomes a note.
    bool AddPitch(WrittenPitch pitch);
    bool AddInterval(int steps);  // unison and octave with the accidental of the selected note
    // In the place of all its notes. A tie from a note on another line can't be kept.
    void Repitch(WrittenPitch pitch, bool keep_ties);
    void DeleteNote(int16_t note);

    bool Move(int steps);                  // also a rest; on tablature to other strings
    bool ApplyAccidental(uint32_t modes);  // SimpleMode
    void RemoveAccidental(int16_t note);
    void KeepStrings();  // each note stays on the string where it is now
    // With `append` as a further digit.
    bool SetFret(int fret, bool append);
    bool FlipTies(const std::vector<int16_t>& notes, TieSide side);

    // ---- the whole entry

    // In a tuplet it grows into the rests behind it, and leaves a rest where what follows doesn't fit in.
    bool SetDuration(ODU duration);
    // What is behind it keeps its time, as far as it isn't covered.
    void OverwriteFor(ODU duration);
    // The same with a rest, which covers only other rests.
    bool ResizeRest(ODU duration);
    // A rest that is alone and too long stands for an empty measure: it gets that measure's length.
    bool FitMeasureRest();
    bool ToggleGrace();
    // Starts the default tuplet, or with `ask` one that a person chooses; or takes away the one that starts
    // here.
    bool ToggleTuplet(bool ask);
    void MakeRest();
    void MakeNote();  // on the middle line, or the drum that is nearest to it
    // What follows moves up; where that would break a tuplet or overfill the measure, a rest stays. Saves the
    // frame, and answers the index of what stands in its place. Nothing may be asked of it afterwards.
    int16_t Delete();
    // Nothing behind it moves: a rest stays there, or one for a tuplet of nothing but rests. Saves the frame,
    // and answers where it began. Nothing may be asked of it afterwards.
    ODU TakeBack();
    // With its notes in order. The selection follows them.
    void Save();

private:
    void SetPitch(int16_t note, WrittenPitch pitch);
    void AddToChord(WrittenPitch stored);
    void PlaceOnStrings() const;
    void MoveRest(int steps);
    bool MayFollowersMove(const std::function<void(TGRAF&)>& change) const;
    bool MayShortenNext(ODU time) const;
    int16_t LeaveRest();
    bool KeepIfItFits(const TENTRY& before);

    const StPercussion percussion_;
};
