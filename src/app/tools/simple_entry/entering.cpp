#include "app/tools/simple_entry/entering.h"

#include <algorithm>

#include "app/editing/measures/measures.h"
#include "app/editing/notes/rests.h"
#include "app/shell/view_positions.h"
#include "app/tools/simple_entry/edited_entry.h"
#include "app/tools/simple_entry/new_entries.h"
#include "app/tools/simple_entry/options.h"
#include "app/tools/simple_entry/overwriting.h"
#include "app/tools/simple_entry/tool_state.h"
#include "app/tools/simple_entry/tuplets.h"
#include "app/tools/simple_entry/view_state.h"
#include "engine/reports/find_cells.h"
#include "engine/score/entries/durations.h"
#include "engine/score/measures/measure.h"
#include "engine/store/undo/edits.h"
#include "engine/utility/scoped_value.h"

namespace {

// What reaches over a barline by less is dropped.
constexpr ODU kShortestContinuation = 15;

using simple_entry::caret;

// With that entry selected. It sounds if it is the last piece of its note.
void SaveAndSelect(EditedFrame& frame, int16_t index, bool sounds) {
    EditedEntry entry(frame, index);
    entry.Save();
    entry.Select(0);
    if (sounds) entry.PlayNotesOnEntry();
}

// Writes one note or rest from a place on, in as many pieces as barlines and tuplets cut it into.
class Writer {
public:
    Writer(std::optional<WrittenPitch> pitch, ODU duration) : pitch_(pitch), left_(duration) {}

    // Answers the last measure that it wrote into; 0 when it can't be done.
    int16_t Write(int16_t staff, int16_t measure, ODU position) {
        for (;; ++measure, position = 0) {
            if (!MMTestMeasure(measure)) return 0;
            EditedFrame frame(staff, measure);
            if (frame.IsMirror()) return 0;
            position = FrontFillWithRests(frame, position);
            int16_t index;
            do {
                index = IsModeOn(kGraceMode) ? WriteGraceNote(frame, position) : WritePiece(frame, position);
                position = frame.entry(index)->end();
            } while (left_ > 0 && position < frame.Length());
            SaveAndSelect(frame, index, left_ == 0);
            if (left_ == 0) return measure;
        }
    }

private:
    // It takes no time, and so nobody's place.
    int16_t WriteGraceNote(EditedFrame& frame, ODU position) {
        return AddEntryToTGF(frame, FindEntryAt(frame, position), std::exchange(left_, ODU()), pitch_);
    }

    // Answers the index of its last entry.
    int16_t WritePiece(EditedFrame& frame, ODU position) {
        int16_t index = FindEntryAt(frame, position);
        const bool appends = index == frame.CountEntries();
        if (appends) index = frame.InsertRest(index, kShortestEntry);
        if (!IsModeOn(kTupletMode)) DissolveTupletAt(frame, index);

        const ODU length = TakePiece(frame, index);
        const std::optional<TUPLETDEF> tuplet = TupletToStart(frame, index, length);
        const ODU taken = tuplet ? tuplet->reference() : length;
        if (appends) frame.entry(index)->duration = taken;
        Overwrite(frame, index, taken);
        frame.entry(index)->duration = length;
        if (tuplet) StartTuplet(frame, index, *tuplet, index, tuplet->total() - length);
        GiveNote(frame, index);

        const ODU end = frame.entry(index)->end();
        MakeDurationsLegal(frame);
        while (frame.entry(index)->end() < end && frame.NextEntryVoice(index) >= 0)
            index = frame.NextEntryVoice(index);
        return index;
    }

    // As much of what is left as fits from the entry on.
    ODU TakePiece(const EditedFrame& frame, int16_t index) {
        ODU length = std::min(left_, std::max(RoomFrom(frame, index), ODU(1)));
        if (ODU legal; frame.EntryIsInTuplet(index) && !legaldur(length, &legal, true) && legal > 0)
            length = legal;
        left_ -= length;
        if (left_ < kShortestContinuation || IsModeOn(kTupletMode)) left_ = 0;
        return length;
    }

    static std::optional<TUPLETDEF> TupletToStart(const EditedFrame& frame, int16_t index, ODU length) {
        if (!IsModeOn(kTupletMode) || frame.EntryIsInTuplet(index)) return {};
        const std::optional<TUPLETDEF> tuplet = ChooseSimpleTuplet(length, false);
        const bool fits =
            tuplet && length <= tuplet->total() && TupletFits(frame, frame.entry(index)->elldur, *tuplet);
        return fits ? tuplet : std::nullopt;
    }

    // All pieces sound the same, whatever key and accidentals are in force where they stand.
    void GiveNote(EditedFrame& frame, int16_t index) {
        ChangePitch(frame, index, pitch_, first_ || IsModeOn(kTieMode));
        frame.UpdatePositions();
        if (!pitch_) return;
        TENTRY& entry = *frame.entry(index);
        ENOTE& note = entry.notes[0];
        if (!first_) {
            first_ = {note.tcd, frame.key};
        } else if (first_->key.key == frame.key.key) {
            note.tcd = first_->code;
        } else {
            const int step = pitch_step(first_->code) + first_->key.tonic_offset() - frame.key.tonic_offset();
            const int sounding = first_->key.ConvertTcdAmtToMIDIKeyNumber(pitch_step(first_->code),
                                                                          pitch_alteration(first_->code));
            note.tcd = pitch_code(step, sounding - frame.key.ConvertTcdAmtToMIDIKeyNumber(step, 0));
        }
        note.set(kTieStart, left_ > 0 || IsModeOn(kTieMode));
        entry.storedNotes[0] = note;
    }

    struct StoredPitch {
        int16_t code;
        EKeySig key;
    };
    const std::optional<WrittenPitch> pitch_;
    ODU left_;
    std::optional<StoredPitch> first_;
};

// Answers the measure, 0 when no entry stands at the caret.
int16_t Repitch(std::optional<WrittenPitch> pitch) {
    EditedFrame frame(caret.inst(), caret.meas());
    const int16_t index = FindEntryAt(frame, caret.odu());
    if (!frame.entry(index)) return 0;
    if (EditedEntry entry(frame, index); pitch)
        entry.Repitch(*pitch, true);
    else
        entry.MakeRest();
    SaveAndSelect(frame, index, true);
    return frame.measure;
}

bool EnterAtCaret(bool rest) {
    const StValue scrolls_later(caret.caretHidden, true);
    const int16_t staff = caret.inst();
    Edit edit(kUndoNameSimpleEntry, TTID_SimpleEntry);
    if (caret.odu() >= TIMESIG(staff, caret.meas()).CalcTotalDuration() &&
        !caret.CaretMoveTo(staff, int16_t(caret.meas() + 1), 0))
        return false;

    const int16_t first = caret.meas();
    const std::optional<WrittenPitch> pitch = rest ? std::nullopt : std::optional(caret.GetCaretPitch());
    const int16_t last =
        gSimpleToolState.repitchMode
            ? Repitch(pitch)
            : Writer(pitch, gSimpleToolState.GetDuration(true)).Write(staff, first, caret.odu());
    if (!last) return false;
    caret.MoveOnOrWait(staff, last, gSimpleToolState.selectionEndPos);
    FinishSimpleEdit(staff, first, last);
    edit.end();
    return true;
}

}  // namespace

bool CreateSimpleEntry(bool rest) {
    if (gSimpleToolState.GetDuration(true) <= 0 && !gSimpleToolState.repitchMode) return false;
    // Nothing is entered where nobody can see it.
    if (find_imt(caret.inst(), caret.meas(), nullptr) < 0 && MoveToMeasure(caret.inst(), caret.meas()) < 0)
        return false;
    if (!EnterAtCaret(rest || IsModeOn(kRestMode))) {
        ValidateSimpleSelection();
        caret.ValidateCaretPosition();
        return false;
    }
    // However fast one types, a button that is chosen before and after a note wasn't double-clicked.
    gSimpleToolState.lastToolId = TTID_None;
    caret.ScrollToCaret();
    caret.Update();
    return true;
}

bool SimpleFillWithRests(int16_t staff, int16_t measure) {
    if (!gSimpleFillWithRests || !staff || !measure) return false;
    Edit edit(kUndoNameSimpleFill, TTID_SimpleEntry);
    const bool filled = FillMeasureWithRests(staff, measure);
    if (filled) FinishSimpleEdit(staff, measure, measure);
    edit.end();
    return filled;
}
