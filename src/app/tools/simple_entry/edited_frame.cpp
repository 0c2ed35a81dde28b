#include "app/tools/simple_entry/edited_frame.h"

#include <algorithm>
#include <span>

#include "app/editing/shape_places.h"
#include "app/tools/simple_entry/tie_flipping.h"
#include "engine/layout/asks.h"
#include "engine/layout/spacing/spacing.h"
#include "engine/score/asks.h"
#include "engine/score/entries/durations.h"
#include "engine/score/entries/entry_details.h"
#include "engine/score/entries/note_details.h"
#include "engine/score/frames/cells.h"
#include "engine/score/marks/articulations.h"
#include "engine/score/marks/smart_shape_marks.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/measure_rests.h"
#include "engine/score/measures/pickup.h"
#include "engine/score/pitch/percussion.h"
#include "engine/score/pitch/pitch.h"
#include "engine/score/time/time_range.h"
#include "engine/store/notices.h"
#include "engine/store/options/option_variables.h"
#include "engine/utility/exceptions.h"

namespace {

// Which accidental is in force on a line or space at a time. That of a note which is tied over the barline
// holds for it alone.
struct AccidentalInForce {
    const int16_t step;
    const ODU time;
    int16_t alteration = 0;
    ODU since{};

    // The written notes of a layer, up to the entry with the index `end`.
    void Read(const LTGRAF& layer, int16_t end, const EKeySig& key) {
        bool tied_over = true;
        for (int16_t i = 0; i < end; ++i) {
            const TENTRY& entry = *layer.entry(i);
            for (int n = 0; entry.is_note() && entry.elldur <= time && n < entry.numNotes; ++n) {
                int16_t its;
                if (fetch_tcd(entry.notes[n], FETCH_TCD_PARAMS(key, entry), &its) != step) continue;
                tied_over &= entry.notes[n].has(kTieEnd);
                if (!tied_over && entry.elldur >= since) since = entry.elldur, alteration = its;
            }
        }
    }
};

// A measure that isn't full yet gets no narrower than a new one, so that the next click still meets it.
void KeepRoomToWrite(int16_t staff, int16_t measure, int16_t width_before) {
    MSPEC record(measure), unwritten;
    unwritten.ResetToDefault();
    const int16_t width = std::min(width_before, unwritten.width);
    if (record.width >= width) return;
    if (const EditedFrame frame(staff, measure); frame.End() >= frame.Length()) return;
    record.width = width;
    record.SaveMSPEC();
}

}  // namespace

EditedFrame::EditedFrame(int16_t of_staff, int16_t of_measure)
    : staff(of_staff),
      measure(of_measure),
      definition(staff, measure, 0),
      metre(staff, measure, nullptr, &definition),
      key(staff, measure, &definition),
      written_key(GetKeySig(staff, measure, true, nullptr, nullptr, &definition)) {
    fetch_GHFRAME(staff, measure, GetCurrentLayer(), false, nullptr, true, &definition);
    UpdatePositions();
    stored_ = FollowedNotes(*this);
}

bool EditedFrame::IsMirror() const { return GFHOLD(staff, measure).flags & kMirrorCell; }

ODU EditedFrame::End() const {
    return CountEntries() ? CalcTotalElapsedDuration() : GetMeasureStart(measure);
}

bool EditedFrame::Transpose(LTGRAF& music, bool to_written) const {
    int16_t interval = 0;
    bool chromatic = false;
    GetKeySig(staff, measure, true, &interval, nullptr, &definition, &chromatic);
    return to_written ? music.Transpose(interval, chromatic, key, written_key, false, false)
                      : music.Transpose(interval, chromatic, written_key, key, true, false);
}

WrittenPitch EditedFrame::Transposed(WrittenPitch pitch, bool to_written) const {
    const StPercussion pitched(false);
    TENTRY entry;
    entry.flags = kValidEntry;
    entry.fr_harmonic(pitch.step, pitch.alteration, to_written ? key : written_key);
    TGRAF alone;
    alone.AddTGFEntry(entry);
    Transpose(alone, to_written);
    const int16_t code = alone.entry(0)->notes[0].tcd;
    return {int16_t(pitch_step(code)), int16_t(pitch_alteration(code)), pitch.string};
}

WrittenPitch EditedFrame::AsInForce(int16_t index, int16_t step) const {
    if (GetPercussionOn()) return {step};
    if (index == 0 && measure > 1) {
        EditedFrame before(staff, int16_t(measure - 1));
        before.Transpose(before, true);
        const TENTRY* last = before.entry(before.LastIndex());
        if (last && last->is_note() && before.written_key.key == written_key.key)
            for (const ENOTE& note : std::span(last->notes, size_t(last->numNotes)))
                if (note.has(kTieStart) && pitch_step(note.tcd) == step)
                    return {step, int16_t(pitch_alteration(note.tcd))};
    }
    AccidentalInForce accidental{step, entry(index)->elldur};
    for (int16_t layer = 0; layer < kLayers; ++layer) {
        TGRAF music;
        if (layer == GetCurrentLayer())
            music = *this;
        else if (music.fetch_GHFRAME(staff, measure, layer, false, nullptr, true, &definition))
            music.set_positions(measure, 0, true);
        Transpose(music, true);
        accidental.Read(music, layer == GetCurrentLayer() ? index : music.CountEntries(), written_key);
    }
    return {step, accidental.alteration};
}

int16_t EditedFrame::InsertRest(int16_t index, ODU duration) {
    index = std::min(index, CountEntries());
    while (entry(index) && entry(index)->IsVoice2()) ++index;
    TENTRY* rest = InsertTGFEntry(index);
    if (!rest) throw KCException("There is no room for another entry.");
    rest->flags = kValidEntry | kFloatingRest;
    rest->duration = duration;
    UpdatePositions();
    return index;
}

int16_t EditedFrame::InsertRestsBehind(int16_t index, ODU time) {
    if (time < kShortestEntry) return index;
    ODU longest;
    legaldur(time, &longest, true);
    return InsertRest(int16_t(InsertRestsBehind(index, time - longest) + 1), longest);
}

void EditedFrame::Store(int16_t index) {
    TENTRY& stored = *entry(index);
    if (!stored.entnum) stored.entnum = stored.SaveTENTRY(0, 0, 0);
    if (!stored.entnum) throw KCException("An entry could not be stored.");
}

void EditedFrame::PutOnString(int16_t index, int16_t note, int string) {
    Store(index);
    TENTRY& chord = *entry(index);
    TABALTER{int16_t(chord.notes[note].id()), int16_t(string)}.SaveTabAlter(chord.entnum);
    chord.flags |= kHasNoteAlterations;
}

void EditedFrame::ReleaseTies(int16_t index, TieSide side) {
    const TENTRY& tied = *entry(index);
    for (int16_t note = 0; tied.is_note() && note < tied.numNotes; ++note)
        if (tied.notes[note].has(side == kTieEnds ? kTieEnd : kTieStart))
            FlipTie(*this, index, note, side, staff, measure);
}

void EditedFrame::ReleaseTiesTo(int16_t index) { ReleaseTies(index, kTieEnds); }
void EditedFrame::ReleaseTiesFrom(int16_t index) { ReleaseTies(index, kTieStarts); }

// None when the slur has no other notes than those at its ends.
std::optional<SS_ENTRY_ENDPT> EditedFrame::NoteInwards(int16_t index, const SMARTSHAPE& slur,
                                                       bool from_start) {
    const int step = from_start ? 1 : -1;
    const MEASPOINT other(from_start ? slur.end.point.measure : slur.start.point.measure,
                          slur.time_of_end(!from_start));
    TGRAF loaded;
    for (int there = measure; from_start ? there <= other.measure : there >= other.measure; there += step) {
        if (there != measure) {
            loaded.fetch_GHFRAME(staff, int16_t(there), GetCurrentLayer(), false, nullptr, true, &definition);
            loaded.set_positions(int16_t(there), 0, true);
        }
        LTGRAF& music = there == measure ? static_cast<LTGRAF&>(*this) : loaded;
        const int first = there == measure ? index + step : from_start ? 0 : music.CountEntries() - 1;
        for (int i = first; TENTRY* next = music.entry(int16_t(i)); i += step) {
            const MEASPOINT place(int16_t(there), next->elldur);
            if (from_start ? place >= other : place <= other) return {};
            if (!next->is_note() || next->IsVoice2() != entry(index)->IsVoice2()) continue;
            if (there == measure) Store(int16_t(i));
            next->flags2 |= kHasSmartShapes;
            return SS_ENTRY_ENDPT{staff, int16_t(there), next->entnum};
        }
    }
    return {};
}

void EditedFrame::ReleaseSlurs(int16_t index) {
    TENTRY& released = *entry(index);
    for (const uint16_t number : LoadSmartShapeEntryMarks(released.entnum)) {
        const SMARTSHAPE shape(number);
        if (shape.IsLyricBasedSmartShape()) continue;
        const bool from_start = shape.start.point.position == released.entnum;
        const auto next = shape.IsEntryBasedSlur() ? NoteInwards(index, shape, from_start) : std::nullopt;
        if (next)
            MoveSlurEnd(shape, from_start, *next);
        else
            SMARTSHAPE::DeleteSmartShape(number);
    }
    ClearEmptyDetailFlags(released.entnum, released.flags, released.flags2, 0, kHasSmartShapes);
}

// Articulations above or below the staff, such as fermatas, may stand at a rest unless they change the sound.
void EditedFrame::ReleaseMarks(int16_t index) {
    TENTRY& released = *entry(index);
    ArticAssign assignment;
    for (int16_t i = 0; assignment.LoadArticAssign(released.entnum, i);) {
        const ARTICULATION mark(int16_t(assignment.articNum));
        const bool is_free = mark.place() == kArticulationAbove || mark.place() == kArticulationBelow;
        if (is_free && !mark.has(kArticulationPlays))
            ++i;
        else
            ArticAssign::DeleteArticAssign(released.entnum, i);
    }
    DeleteEntryDetails(released.entnum, kHasLyrics, 0);
    ClearEmptyDetailFlags(released.entnum, released.flags, released.flags2, kHasArticulations | kHasLyrics,
                          0);
    ReleaseSlurs(index);
}

void EditedFrame::EndWaitingTies(int16_t index) {
    if (const int16_t before = PrevEntryVoice(index); before >= 0) return ReleaseTiesFrom(before);
    if (index > 0 || measure == 1) return;
    EditedFrame earlier(staff, int16_t(measure - 1));
    const TENTRY* last = earlier.entry(earlier.LastIndex());
    if (!last || std::none_of(last->notes, last->notes + last->numNotes,
                              [](const ENOTE& note) { return note.has(kTieStart); }))
        return;
    earlier.ReleaseTiesFrom(earlier.LastIndex());
    earlier.Save();
}

void EditedFrame::Save(CheckTiesParmVals ties) {
    const StPercussion mode(definition);
    UpdatePositions();
    rebeam(metre, 0, kWholeFrame, false, false);
    harm_const(staff, measure, false, &key, true);
    // A slur goes with the entry at its other end.
    for (int16_t i = 0; TENTRY* saved = entry(i); ++i)
        ClearEmptyDetailFlags(saved->entnum, saved->flags, saved->flags2, 0, kHasSmartShapes);
    SaveTGRAF(staff, measure, GetCurrentLayer(), nullptr, ties, false, false, true);
    stored_.MoveShapes(staff, measure, *this);
    stored_ = FollowedNotes(*this);
    EndMultiMeasureRestsAtMusic(curIUpage, measure, measure);  // which the caret passes over
}

void FinishSimpleEdit(int16_t staff, int16_t first_measure, int16_t last_measure) {
    const int16_t width = MSPEC(last_measure).width;
    ApplyAutomaticSpacing(first_measure, last_measure, staff);
    KeepRoomToWrite(staff, last_measure, width);
    notices::times_settled(true);
    NewUpdateMusicView(kUpdateSoon);
}
