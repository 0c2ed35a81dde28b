#include "app/editing/clips/pouring.h"

#include <algorithm>
#include <span>

#include "app/editing/clips/failure.h"
#include "app/editing/measures/key_change.h"
#include "app/editing/measures/measures.h"
#include "app/editing/notes/rests.h"
#include "app/editing/notes/rhythm.h"
#include "engine/score/frames/cells.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/pickup.h"
#include "engine/score/pitch/percussion.h"
#include "engine/score/pitch/pitch.h"
#include "engine/score/staves/staff.h"
#include "engine/score/time/time_signature.h"

namespace clips {
namespace {

constexpr int kMostWaitingEntries = 16384;

// Times in tuplets are rounded.
bool are_near(ODU a, ODU b) { return std::abs((a - b).value) <= 2; }

void append(TGRAF& frame, const TGRAF& more) {
    if (frame.CountEntries() + more.CountEntries() > kMostWaitingEntries)
        throw PasteFailure{PasteFailure::kNoRoom};
    frame.CopyPartialTGF(more, 0, frame.CountEntries(), more.CountEntries());
    frame.relDur(0, true);
}

TGRAF cut_off(TGRAF& frame, ODU time, bool tie) {
    TGRAF rest;
    const int16_t behind = frame.SplitTGF(time, tie, false, 0, true);
    if (behind < 0 || !frame.CountEntries()) return rest;
    rest.CopyPartialTGF(frame, behind, 0, frame.CountEntries());
    frame.SetTGFSize(behind);
    frame.relDur(0, true), rest.relDur(0, true);
    return rest;
}

void untie_end(TGRAF& frame) {
    const ODU end = frame.CalcTotalElapsedDuration();
    for (TENTRY& entry : frame.entries)
        if (!entry.IsGraceNote() && are_near(entry.end(), end)) SetTies(&entry, nullptr, false);
}

// A lone whole rest stands for its measure, however long that is.
void give_rest_its_time(TGRAF& frame, ODU length) {
    if (!IsWholeMeasureRest(frame) || length <= 0) return;
    frame.entry(0)->duration = std::min(length, ODU(INT16_MAX));
    frame.relDur(0, true);
}

void fill_up(TGRAF& frame, ODU length) {
    if (frame.CalcTotalElapsedDuration() < length) untie_end(frame);
    PadTgrafWithRests(frame, length, kPadRest);
    CompleteFirstVoice(frame, kPadRest);
}

int16_t code_in_key(int16_t code, const EKeySig& from, const EKeySig& to) {
    TENTRY entry;
    entry.flags = kValidEntry | kNoteEntry, entry.duration = entry.actdur = kQuarterNote;
    entry.numNotes = 1, entry.notes[0] = {code, kNoteInUse};
    HoldPitches(entry, from, to);
    return entry.notes[0].tcd;
}

}  // namespace

void NeedMeasure(int measure) {
    const int missing = measure - CountMeasures();
    if (missing > 0 && !AddMeasures({.count = missing, .lay_out = false}))
        throw PasteFailure{PasteFailure::kNoRoom};
}

TGRAF TakeFrame(LayerOfStaff where, int16_t measure) {
    TGRAF frame;
    const uint16_t number = fetch_CURFRAME(where.staff, measure, false, where.layer);
    if (!number) return frame;
    // As it is stored: a respelling would be read in one key only.
    frame.frame_tgf(where.staff, measure, number, false, nullptr, false);
    del_FRAME(where.staff, measure, number);
    const ODU lead = frame.CountEntries() ? frame.entry(0)->elldur - GetMeasureStart(measure) : ODU(0);
    frame.relDur(0, true);
    AddTgrafRests(frame, lead, kPadRest, 0);
    return frame;
}

TGRAF SplitOff(TGRAF& frame, ODU time, ODU length) {
    if (time > 0) give_rest_its_time(frame, length);
    return cut_off(frame, time, false);
}

Pourer::Pourer(LayerOfStaff where, MEASPOINT start, TGRAF head, Rhythm rhythm, Arrivals& arrivals)
    : where_(where), rhythm_(rhythm), arrivals_(arrivals), waiting_(std::move(head)) {
    enter(start.measure);
    kept_ = filled_ = std::clamp(start.odu - GetMeasureStart(start.measure), ODU(0), room_);
    fill_up(waiting_, filled_);
}

void Pourer::enter(int16_t measure) {
    if (measure > kMostMeasures + 1 || measure < 1) throw PasteFailure{PasteFailure::kNoRoom};
    // New measures are like the last one.
    const int16_t model = std::min(measure, CountMeasures());
    const STAFFSPEC definition(where_.staff, model, 0);
    const EKeySig key = definition.is_percussion() ? EKeySig() : EKeySig(where_.staff, model, &definition);
    if (measure_ && key.key != key_.key) {
        for (OpenTie& tie : ties_) {
            tie.code = code_in_key(tie.code, key_, key);
            if (holds_pitches_) tie.code_behind = tie.code;
        }
        if (holds_pitches_) HoldPitches(waiting_, key_, key), HoldPitches(excess_, key_, key);
    }
    measure_ = measure, key_ = key, kept_ = 0;
    room_ = std::max(
        TIMESIG(where_.staff, model, nullptr, &definition).CalcTotalDuration() - GetMeasureStart(measure),
        ODU(1));
}

void Pourer::add(Piece piece, bool is_last) {
    TGRAF& music = piece.music;
    if (is_last) untie_end(music);
    if ((holds_pitches_ = piece.key)) HoldPitches(music, *piece.key, key_);

    if (filled_ == 0 && !waiting_.CountEntries() && piece.is_whole && piece.length == room_) {
        if (piece.has_other_beats) {
            music.relDur(GetMeasureStart(measure_), true);
            music.rebeam(TIMESIG(where_.staff, measure_), 0, kMeasureEnd, true, true);
            music.relDur(0, true);
        }
        follow_ties(music, 0, kMeasureEnd);
        return save(music);
    }
    fit(piece);
    append(waiting_, music);
    for (filled_ += piece.length; filled_ >= room_;) put();
}

void Pourer::fit(Piece& piece) {
    TGRAF& music = piece.music;
    if (piece.is_whole) give_rest_its_time(music, piece.length);
    if (music.CalcTotalElapsedDuration() > piece.length + 1) {
        TGRAF too_much = cut_off(music, piece.length, false);
        untie_end(too_much);
        CompleteFirstVoice(too_much, kPadRest);
        append(excess_, too_much);
    }
    fill_up(music, piece.length);
}

void Pourer::put() {
    TGRAF music = std::move(waiting_);
    waiting_ = cut_off(music, room_, true);
    filled_ -= room_;
    lay_out(music, kMeasureEnd);
}

void Pourer::finish(const TGRAF& tail) {
    if (filled_ == 0 && !waiting_.CountEntries() && !excess_.CountEntries() && !tail.CountEntries()) return;
    TGRAF music = std::exchange(waiting_, TGRAF());
    append(music, tail);
    lay_out(music, filled_);
}

void Pourer::lay_out(TGRAF& music, ODU poured_end) {
    const TIMESIG metre(where_.staff, std::min(measure_, CountMeasures()));
    const ODU start = GetMeasureStart(measure_), from = start + kept_, end = start + poured_end;
    follow_ties(music, kept_, poured_end);
    music.relDur(start, true);
    PadTgrafWithRests(music, start + room_, kPadRest, start);

    const bool rewrites = rhythm_ == Rhythm::kRewritten;
    if (rewrites)
        ReduceEntries(music, metre,
                      {.notes = true, .all_rests = true, .merge = true, .from = from, .to = end - 1});
    ReduceEntries(music, metre, {});
    reduceRests(music, true, true);
    music.rebeam(metre, from, rewrites ? end : from, rewrites, rewrites);
    music.rebeam(metre, end, end, false, false);
    if (excess_.CountEntries()) {
        music.relDur(0, true);
        fill_up(music, room_);
        untie_end(music), ties_.clear();
        append(music, std::exchange(excess_, TGRAF()));
    }
    save(music);
}

// The end of a tie has the pitch of its start, also where a key changes; one without a start goes.
void Pourer::follow_ties(TGRAF& music, ODU from, ODU end) {
    const auto pitch = [&](int16_t code) {
        return key_.ConvertNoteToMIDIKeyNumber({code, kNoteInUse}, FETCH_TCD_PARAMS());
    };
    for (TENTRY& entry : music.entries) {
        if (entry.is_rest() || entry.elldur + 1 < from || entry.elldur + 1 >= end) continue;
        const std::span notes(entry.notes, size_t(entry.numNotes));
        unsigned joined = 0;
        for (const bool any_pitch : {false, true})
            for (ENOTE& note : notes) {
                const unsigned bit = 1u << (&note - entry.notes);
                if (!note.has(kTieEnd) || joined & bit) continue;
                const auto tie = std::ranges::find_if(ties_, [&](const OpenTie& open) {
                    return are_near(open.end, entry.elldur) && (any_pitch || open.code_behind == note.tcd ||
                                                                pitch(open.code_behind) == pitch(note.tcd));
                });
                if (tie == ties_.end()) {
                    note.set(kTieEnd, !any_pitch);
                    continue;
                }
                if (any_pitch || tie->code != tie->code_behind)
                    note.tcd = tie->code, set_bits(entry.flags2, kNotesOrdered, false);
                joined |= bit;
                ties_.erase(tie);
            }
        for (const ENOTE& note : notes)
            if (note.has(kTieStart)) ties_.push_back({note.tcd, note.tcd, entry.end()});
    }
    const ODU barline = music.CalcTotalElapsedDuration();
    std::erase_if(ties_, [&](const OpenTie& tie) { return !are_near(tie.end, barline); });
    for (OpenTie& tie : ties_) tie.end = 0;
}

void Pourer::save(TGRAF& music) {
    if (music.CountEntries()) {
        NeedMeasure(measure_);
        const STAFFSPEC definition(where_.staff, measure_, 0);
        const StPercussion mode(definition);
        music.relDur(GetMeasureStart(measure_), true);
        if (!definition.is_percussion()) music.harm_const(where_.staff, measure_, false, &key_, true);
        music.tgf_resec(key_);
        for (const TENTRY& entry : music.entries)
            if (entry.flags2 & kHasSmartShapes) arrivals_[entry.entnum] = measure_;
        music.SaveTGRAF(where_.staff, measure_, where_.layer, nullptr, kLeaveTies, false, false, false);
    }
    enter(int16_t(measure_ + 1));
}

}  // namespace clips
