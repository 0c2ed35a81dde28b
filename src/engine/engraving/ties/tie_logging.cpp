#include "engine/engraving/ties/ties.h"
#include "engine/graphics/contexts/context.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/reports/cell.h"
#include "engine/reports/drawing_state.h"
#include "engine/reports/find_cells.h"
#include "engine/score/entries/entry.h"
#include "engine/score/frames/frame.h"
#include "engine/score/measures/measure.h"
#include "engine/score/staves/staff_record.h"

namespace {

// Whether what comes before the measure is drawn elsewhere, or was played before a repeat.
bool opens_drawing(const ORVENASTATE& state) {
    return state.flags & kPieceStarts || state.measure == state.firstMeasure ||
           (state.rangeFirst == state.measure && state.rangeLast == state.measure) ||
           MSPEC::MeasureHasBackRepeatAndEnding(int16_t(state.measure - 1));
}

bool holds(const TENTRY& entry, int16_t code) {
    for (int i = 0; i < entry.numNotes; ++i)
        if (entry.notes[i].tcd == code) return true;
    return false;
}

// Whether the tie that ends at this note doesn't start in the drawn part of the frame.
bool arrives(const LTGRAF& frame, int16_t index, const ENOTE& note, const ORVENASTATE& state) {
    if (index == 0) return true;
    if (frame.entry(index)->elldur == 0) {
        for (int16_t i = 0; i < index; ++i)
            if (holds(*frame.entry(i), note.tcd)) return false;
        return true;
    }
    const TENTRY* before = frame.entry(frame.PrevEntryVoice(index));
    return state.leftLimit != 0 && before && before->hpos < 0;
}

// Places of entries count from the start of the drawn piece of a split measure.
bool lies_behind_piece(const TENTRY& entry, const ORVENASTATE& state) {
    const double stretch = GState::CurGState.horizontal_stretch / 100;
    return state.rightLimit != 0 && entry.hpos >= (state.rightLimit - state.leftLimit) * stretch;
}

int16_t skip_grace_notes(const LTGRAF& frame, int16_t index) {
    while (frame.entry(index) && frame.entry(index)->IsGraceNote()) index = frame.NextEntryVoice(index);
    return index;
}

// The entry that the ties of this one lead to, in the same frame.
const TENTRY* next_entry(const LTGRAF& frame, int16_t index) {
    int16_t next = skip_grace_notes(frame, frame.NextEntryVoice(index));
    if (!frame.entry(next) && frame.entry(index)->IsVoice2())
        next = skip_grace_notes(frame, int16_t(index + 1));
    return frame.entry(next);
}

TieReach reach_over_barline(const ORVENASTATE& state) {
    if (state.flags & kPieceEnds) return kTieToSystemEnd;
    IMTRACKER next;
    return GetTrackMeasuresRecord(int16_t(state.measure + 1), state.system, next) ? kTieToNextMeasure
                                                                                  : kTieToSystemEnd;
}

}  // namespace

void LogTies(const LTGRAF& frame, int16_t index, int16_t note_index, const ORVENASTATE& state) {
    const TENTRY& entry = *frame.entry(index);
    const ENOTE& note = entry.notes[note_index];
    if (!note.has(kTieStart | kTieEnd)) return;

    TIEINFO tie;
    tie.entry = entry.entnum;
    tie.note = note;
    tie.noteIndex = note_index;
    tie.y = entry.staffBase + entry.noteOffsets[note_index];
    if (entry.noteheadMode == kRhythmicNotes) tie.y += kStaffSpace;  // over the slash
    tie.staff = state.staff, tie.measure = state.measure, tie.layer = state.layer, tie.system = state.system;
    tie.strokeWidth = GetGraphicsContext().GetStroke();
    tie.topLine = GetTopStaffLinePos();
    tie.mayBeAltered = entry.flags & kHasDotOrTieAlterations;

    if (note.has(kTieEnd) && opens_drawing(state) && arrives(frame, index, note, state)) {
        tie.reach = kTieFromSystemStart;
        gTieList->LogTie(tie);
    }
    if (!note.has(kTieStart)) return;
    const TENTRY* next = next_entry(frame, index);
    tie.reach = !next                             ? reach_over_barline(state)
                : lies_behind_piece(*next, state) ? kTieToSystemEnd
                                                  : kTieWithinFrame;
    if (tie.reach == kTieWithinFrame) tie.endEntry = next->entnum;
    gTieList->LogTie(tie);
}
