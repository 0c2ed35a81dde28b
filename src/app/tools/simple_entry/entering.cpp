#include "app/tools/simple_entry/entering.h"

#include <algorithm>
#include <ranges>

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
#include "texts/1600-simple-entry.h"

namespace {

// What reaches over a barline by less is dropped.
constexpr ODU kShortestContinuation = 15;

using simple_entry::caret;

// What is entered: one of these, or with neither a rest.
struct EnteredNotes {
    std::optional<WrittenPitch> pitch = {};
    const PlayedChord* chord = nullptr;

    void GiveTo(EditedFrame& frame, int16_t index, bool keep_ties) const {
        chord ? MIDIToEntry(frame, index, *chord, keep_ties) : ChangePitch(frame, index, pitch, keep_ties);
    }
};

// What was written, by its first and last piece.
struct WrittenNote {
    int32_t start, last;     // entries
    int16_t staff, measure;  // of the last one

    // The selection stands for the whole note.
    void Select(int16_t note, bool is_heard) const {
        EditedFrame frame(staff, measure);
        const EditedEntry entry(frame, frame.IndexOf(last));
        entry.Select(note);
        gSimpleSelStart = start;
        if (is_heard) entry.PlayNotesOnEntry();
    }
};

// Writes one note, chord or rest from a place on, in as many pieces as barlines and tuplets cut it into.
class Writer {
public:
    Writer(EnteredNotes notes, ODU duration, EntryModes modes)
        : notes_(notes), modes_(modes), left_(duration) {}
    Writer(CopiedNotes notes, ODU duration, EntryModes modes)
        : modes_(modes), left_(duration), copy_(std::move(notes)) {}

    // Nothing when it can't be done.
    std::optional<WrittenNote> Write(int16_t staff, int16_t measure, ODU position) {
        for (;; ++measure, position = 0) {
            if (!MMTestMeasure(measure)) return {};
            EditedFrame frame(staff, measure);
            if (frame.IsMirror()) return {};
            position = FrontFillWithRests(frame, PlaceToEnter(frame, position));
            int16_t index;
            do {
                index = modes_.grace ? WriteGraceNote(frame, position) : WritePiece(frame, position);
                position = frame.entry(index)->end();
            } while (left_ > 0 && position < frame.Length());
            EditedEntry(frame, index).Save();
            if (left_ == 0) return WrittenNote{start_, frame.entry(index)->entnum, staff, measure};
        }
    }

private:
    // It takes no time, and so nobody's place.
    int16_t WriteGraceNote(EditedFrame& frame, ODU position) {
        const int16_t index = AddEntryToTGF(frame, FindEntryAt(frame, position), std::exchange(left_, ODU()),
                                            notes_.pitch, modes_);
        if (notes_.chord) GiveNotes(frame, index);
        return index;
    }

    // Answers the index of its last entry.
    int16_t WritePiece(EditedFrame& frame, ODU position) {
        int16_t index = CutEntryAt(frame, position);
        const bool appends = index == frame.CountEntries();
        if (appends) index = frame.InsertRest(index, kShortestEntry);
        if (!modes_.tuplet) DissolveTupletAt(frame, index);

        const ODU length = TakePiece(frame, index);
        const std::optional<TUPLETDEF> tuplet = TupletToStart(frame, index, length);
        const ODU taken = tuplet ? tuplet->reference() : length;
        if (appends) frame.entry(index)->duration = taken;
        Overwrite(frame, index, taken);
        frame.entry(index)->duration = length;
        if (tuplet) StartTuplet(frame, index, *tuplet, index, tuplet->total() - length);
        GiveNotes(frame, index);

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
        if (left_ < kShortestContinuation || modes_.tuplet) left_ = 0;
        return length;
    }

    std::optional<TUPLETDEF> TupletToStart(const EditedFrame& frame, int16_t index, ODU length) const {
        if (!modes_.tuplet || frame.EntryIsInTuplet(index)) return {};
        const std::optional<TUPLETDEF> tuplet = ChooseSimpleTuplet(length, false);
        const bool fits =
            tuplet && length <= tuplet->total() && TupletFits(frame, frame.entry(index)->elldur, *tuplet);
        return fits ? tuplet : std::nullopt;
    }

    // All pieces sound the same, whatever key and accidentals are in force where they stand.
    void GiveNotes(EditedFrame& frame, int16_t index) {
        if (copy_)
            copy_->GiveTo(frame, index);
        else
            notes_.GiveTo(frame, index, modes_.tie), copy_ = CopiedNotes::Of(frame, index);
        if (!start_ && frame.entry(index)->is_rest()) frame.EndWaitingTies(index);
        if (!start_) frame.Store(index), start_ = frame.entry(index)->entnum;
        frame.UpdatePositions();
        SetTies(frame.entry(index), nullptr, left_ > 0 || modes_.tie);
    }

    const EnteredNotes notes_;
    const EntryModes modes_;
    ODU left_;
    std::optional<CopiedNotes> copy_;  // of the first piece
    int32_t start_ = 0;                // its entry
};

// Answers the measure, 0 when no entry stands at the caret.
int16_t Repitch(const EnteredNotes& notes) {
    EditedFrame frame(caret.inst(), caret.meas());
    const int16_t index = FindEntryAt(frame, caret.odu());
    if (!frame.entry(index)) return 0;
    EditedEntry entry(frame, index);
    if (notes.chord) {
        frame.ReleaseTiesTo(index);
        notes.GiveTo(frame, index, true);
    } else if (notes.pitch) {
        entry.Repitch(*notes.pitch, true);
    } else {
        entry.MakeRest();
    }
    entry.Save();
    entry.Select(notes.chord ? kAllNotes : 0);
    if (!notes.chord) entry.PlayNotesOnEntry();
    return frame.measure;
}

int16_t WriteAtCaret(const EnteredNotes& notes) {
    const auto written = Writer(notes, gSimpleToolState.GetDuration(true), EntryModes::OfPalette())
                             .Write(caret.inst(), caret.meas(), caret.odu());
    if (!written) return 0;
    written->Select(notes.chord ? kAllNotes : 0, !notes.chord);
    return written->measure;
}

bool EnterAtCaret(bool typed_note, const PlayedChord* chord) {
    const StValue scrolls_later(caret.caretHidden, true);
    const int16_t staff = caret.inst();
    Edit edit(kUndoSimpleEntry, TTID_SimpleEntry);
    if (caret.odu() >= TIMESIG(staff, caret.meas()).CalcTotalDuration() &&
        !caret.CaretMoveTo(staff, int16_t(caret.meas() + 1), 0))
        return false;

    const int16_t first = caret.meas();
    const EnteredNotes notes{typed_note ? std::optional(caret.GetCaretPitch()) : std::nullopt, chord};
    const int16_t last = gSimpleToolState.repitchMode ? Repitch(notes) : WriteAtCaret(notes);
    if (!last) return false;
    caret.MoveOnOrWait(staff, last, gSimpleToolState.selectionEndPos);
    FinishSimpleEdit(staff, first, last);
    edit.end();
    return true;
}

bool EnterInSight(bool typed_note, const PlayedChord* chord) {
    if (gSimpleToolState.GetDuration(true) <= 0 && !gSimpleToolState.repitchMode) return false;
    // Nothing is entered where nobody can see it.
    if (find_imt(caret.inst(), caret.meas(), nullptr) < 0 && MoveToMeasure(caret.inst(), caret.meas()) < 0)
        return false;
    if (!EnterAtCaret(typed_note, chord)) {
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

}  // namespace

bool CreateSimpleEntry(bool rest) { return EnterInSight(!rest && !IsModeOn(kRestMode), nullptr); }

bool CreateSimpleEntry(const PlayedChord& chord) { return !chord.empty() && EnterInSight(false, &chord); }

bool RewriteTypedNote(const std::vector<TypedPiece>& pieces, ODU duration) {
    const int16_t staff = gSimpleSelInst, first = pieces.front().measure;
    const uint32_t selected = TENTRY::selNotes;
    EditedFrame beginning(staff, first);
    const int16_t begins = beginning.IndexOf(pieces.front().entnum);
    const ODU position = beginning.entry(begins)->elldur;

    bool tied_on = beginning.entry(begins)->notes[0].has(kTieStart);  // the last piece
    for (const TypedPiece& piece : pieces | std::views::drop(1)) {
        EditedFrame frame(staff, piece.measure);
        const int16_t index = frame.IndexOf(piece.entnum);
        tied_on = frame.entry(index)->notes[0].has(kTieStart);
        ChangePitch(frame, index, std::nullopt, false);  // a shorter note leaves rests
        frame.Save();
    }
    const auto written =
        Writer(CopiedNotes::Of(beginning, begins), duration, {.tie = tied_on}).Write(staff, first, position);
    if (!written) return false;
    written->Select(0, false);
    TENTRY::selNotes = selected;
    caret.MoveOnOrWait(staff, written->measure, gSimpleToolState.selectionEndPos);
    return true;
}

bool SimpleFillWithRests(int16_t staff, int16_t measure) {
    if (!gSimpleFillWithRests || !staff || !measure) return false;
    Edit edit(kUndoSimpleFill, TTID_SimpleEntry);
    const bool filled = FillMeasureWithRests(staff, measure);
    if (filled) FinishSimpleEdit(staff, measure, measure);
    edit.end();
    return filled;
}
