#include "engine/transcription/grid_tuplets.h"

#include <algorithm>
#include <span>

#include "engine/score/entries/tuplets.h"
#include "engine/score/frames/frame.h"
#include "engine/score/pitch/pitch.h"
#include "engine/score/staves/staff.h"
#include "engine/store/options/option_variables.h"
#include "engine/transcription/floating_grid.h"
#include "engine/transcription/performed_notes.h"

namespace {

bool checkAllNotes(const TENTRY& entry, NoteFlag flag) {
    return std::ranges::all_of(std::span(entry.notes, size_t(entry.numNotes)),
                               [flag](const ENOTE& note) { return note.has(flag); });
}

void set_written_duration(TENTRY& entry) {
    const FQ_BEATS& beat = find_fqb(entry.elldur);
    if (!beat.is_tuplet() || entry.IsGraceNote()) return;
    const int from = grid_point_at(entry.elldur).index;
    if (entry.end() < beat.end())
        entry.duration = beat.unit * std::max(grid_point_at(entry.end()).index - from, 1);
    else if (from > 0)
        entry.duration = beat.unit * (beat.divisions - from);
}

class TupletMaker {
public:
    TupletMaker(TGRAF& frame, ScrbList& notes, int16_t clef, int16_t staff, int16_t measure)
        : frame_(frame), notes_(notes), clef_(clef), staff_(staff), measure_(measure) {}

    void make(const FQ_BEATS& beat, const FQ_BEATS& next) {
        int16_t first = frame_.elldur_tgf(beat.start, false);
        if (first < 0) return;
        if (is_triplet_over_two_beats(first, beat, next)) {
            join_with_next(int16_t(first + 1));
            return define(first, {beat.start, beat.duration + next.duration, 3, 2, beat.unit * 2});
        }
        define(first, beat);
        if (!frame_.entry(first)->launches_voice2()) return;
        do ++first;
        while (frame_.entry(first) && frame_.entry(first)->IsGraceNote());
        if (frame_.entry(first) && frame_.entry(first)->elldur == beat.start) define(first, beat);
    }

private:
    // Long, short tied to short, long.
    bool is_triplet_over_two_beats(int16_t first, const FQ_BEATS& beat, const FQ_BEATS& next) const {
        const auto is_triplet = [&](const FQ_BEATS& b) {
            return b.divisions == 3 && b.normal == 2 && b.unit == beat.unit;
        };
        if (!is_triplet(beat) || !is_triplet(next) || first + 4 > frame_.CountEntries()) return false;
        const std::span<const TENTRY> four(frame_.entry(first), 4);
        const auto lasts = [&](size_t i, int units) {
            return !four[i].IsVoice2() && four[i].actdur > 0 && four[i].duration == beat.unit * units;
        };
        return lasts(0, 2) && lasts(1, 1) && lasts(2, 1) && lasts(3, 2) && four[2].elldur == next.start &&
               four[1].is_note() && four[1].numNotes == four[2].numNotes &&
               checkAllNotes(four[1], kTieStart) && checkAllNotes(four[2], kTieEnd);
    }

    void join_with_next(int16_t index) {
        TENTRY& entry = *frame_.entry(index);
        const TENTRY& next = *frame_.entry(int16_t(index + 1));
        for (int n = 0; n < entry.numNotes; ++n) entry.notes[n].set(kTieStart, next.notes[n].has(kTieStart));
        entry.actdur += next.actdur;
        entry.duration *= 2;
        frame_.DeleteTGFEntry(int16_t(index + 1), true, true, true);
        for (SCRBRECORD& note : notes_)
            if (note.entryIndex > index) --note.entryIndex;
    }

    // A space above the highest of its notes, counted from the first entry.
    int16_t height_over_notes(int16_t first, ODU end) const {
        const EKeySig key(staff_, measure_);
        const int mid_line = CalcMidLine(clef_, staff_) - key.tonic_offset();
        const auto top = [&](const TENTRY& entry) {
            int step = entry.is_note() ? INT16_MIN : mid_line;
            for (int n = 0; entry.is_note() && n < entry.numNotes; ++n)
                step = std::max(step, pitch_step(entry.notes[n].tcd));
            return step;
        };
        int highest = mid_line;
        for (int16_t i = first; frame_.entry(i) && frame_.entry(i)->elldur < end; ++i)
            highest = std::max(highest, top(*frame_.entry(i)));
        return int16_t(kStaffSpace / 2 * (highest - top(*frame_.entry(first))) + kStaffSpace);
    }

    void define(int16_t first, const FQ_BEATS& beat) {
        TENTRY& entry = *frame_.entry(first);
        if (entry.end() >= beat.end()) return;
        if (!entry.entnum) entry.entnum = CreateEntry();
        if (!entry.entnum) return;
        entry.flags |= kHasTuplets;
        TUPLETDEF tuplet(DefaultTuplet);
        tuplet.SetSymbolicNumber(beat.divisions);
        tuplet.refNum = uint16_t(beat.normal);
        tuplet.symbolicDur = tuplet.refDur = int16_t(beat.unit);
        if (tuplet.placement() != kTupletBelowNotes && tuplet.tupVert == 0)
            tuplet.tupVert = height_over_notes(first, beat.end());
        tuplet.CreateTupletDef(entry.entnum);
    }

    TGRAF& frame_;
    ScrbList& notes_;
    const int16_t clef_, staff_, measure_;
};

}  // namespace

void fq_tuplize(TGRAF& frame, ScrbList& notes, int16_t clef, int16_t staff, int16_t measure) {
    if (!FloatingGridInUse()) return;
    for (int16_t i = 0; frame.entry(i); ++i) set_written_duration(*frame.entry(i));
    TupletMaker maker(frame, notes, clef, staff, measure);
    for (size_t i = 0; i + 1 < FQ_Beats.size(); ++i)
        if (FQ_Beats[i].is_tuplet()) maker.make(FQ_Beats[i], FQ_Beats[i + 1]);
}
