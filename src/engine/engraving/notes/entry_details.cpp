#include "engine/engraving/notes/entry_details.h"

#include "engine/engraving/progress.h"
#include "engine/engraving/staff_frames.h"
#include "engine/graphics/contexts/bounds.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/reports/drawing_state.h"
#include "engine/score/marks/expression_assignments.h"

ItemAnchor item_anchor(const TENTRY& entry, const EntryPass& pass, const EBOUNDRECT* notes) {
    const OVPU origin = GState::CurGState.music_left;
    ItemAnchor anchor;
    anchor.entnum = entry.entnum;
    anchor.staff = pass.state.staff, anchor.system = pass.state.system;
    anchor.measure = pass.state.measure, anchor.layer = pass.state.layer;
    anchor.elapsed = entry.elldur;
    anchor.x = entry.hpos + origin;
    anchor.notesLeft = entry.notesLeft + origin, anchor.notesRight = entry.notesRight + origin;
    anchor.stemX = anchor.x + (entry.IsUpstem() ? to_ovpu(entry.upStemX) : OVPU());
    anchor.low = entry.staffBase + entry.noteOffsets[0];
    anchor.high = entry.numNotes ? entry.staffBase + entry.noteOffsets[entry.numNotes - 1] : anchor.low;
    anchor.base = entry.staffBase;
    anchor.middleLine = entry.stemReversalLine;
    anchor.stemUp = entry.IsUpstem();
    anchor.forced = entry.flags & kStemFrozen          ? (entry.IsUpstem() ? kStemForcedUp : kStemForcedDown)
                    : entry.drawFlags & kForceStemUp   ? kStemForcedUp
                    : entry.drawFlags & kForceStemDown ? kStemForcedDown
                                                       : kStemNotForced;
    anchor.top = anchor.high, anchor.bottom = anchor.low;
    if (notes && !IsEmpty(*notes)) {
        const double scale = GState::CurGState.document_scaling / 100;
        anchor.top = to_ovpu(notes->top / scale), anchor.bottom = to_ovpu(notes->bottom / scale);
    }
    return anchor;
}

void DrawEntryDetails(const LTGRAF& frame, int16_t index, const EntryPass& pass, const EBOUNDRECT* notes,
                      DrawnItems items) {
    const uint16_t flags = uint16_t(pass.flags & DrawFlags);
    const TENTRY& entry = *frame.entry(index);
    const auto wanted = [&](PassFlag flag, EntryShown shown) {
        return (flags & flag) && (entry.visibility & shown);
    };

    const bool articulations =
        wanted(kPassArticulations, kShowsArticulations) && (entry.flags & kHasArticulations);
    const bool expressions =
        wanted(kPassNoteExpressions, kShowsNoteExpressions) && (entry.flags2 & kHasNoteExpressions);
    if (articulations || expressions) tell_progress(kStageArticulations, pass.state);
    if (articulations && DrawFlags & kDrawArticulations)
        DrawArticulations(item_anchor(entry, pass, notes), items);
    if (expressions) {
        NoteExprAssign assignment;
        for (int16_t i = 0; assignment.LoadExprAssign(entry.entnum, i); ++i)
            if (!assignment.has(kNoteExpressionIsHidden) || GState::CurGState.IsScreen())
                DrawNoteExpr(assignment, i, item_anchor(entry, pass, notes), items);
    }
    const bool chords = wanted(kPassChords, kShowsChords) && (entry.drawFlags & kDrawsChords);
    const bool fretboards = wanted(kPassFretboards, kShowsChords) && (entry.drawFlags & kDrawsFretboards);
    if ((chords || fretboards) && (entry.flags & kHasChords))
        DrawChords(item_anchor(entry, pass, notes), pass.key, chords, fretboards, items);
    if (wanted(kPassLyrics, kShowsLyrics) && (entry.drawFlags & kDrawsLyrics)) {
        if (entry.flags & kHasLyrics) tell_progress(kStageLyrics, pass.state);
        DrawLyrics(frame, index, pass, items);
    }
}
