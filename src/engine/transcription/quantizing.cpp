#include <algorithm>
#include <cstddef>
#include <iterator>
#include <utility>

#include "engine/score/time/time_signature.h"
#include "engine/transcription/floating_grid.h"
#include "engine/transcription/performed_notes.h"
#include "engine/transcription/settings.h"

namespace {

size_t end_of_chord(const ScrbList& notes, size_t first) {
    size_t end = first;
    while (end < notes.size() && notes[end].start == notes[first].start) ++end;
    return end;
}

// A short note that laps over the next one ends where that starts.
void cut_overlap(SCRBRECORD& note, ODU next, ODU half_step, const TIMESIG& metre) {
    const int16_t beat = metre.FindBeat(note.start);
    if (beat == metre.FindBeat(note.end) && note.length() < metre.GetBeatDuration(beat) / 2 &&
        next < note.end && next - note.start > half_step)
        note.end = next;
}

// A note from a beat that lacks less than a sixth reaches the beat behind its end.
void fill_last_beat(SCRBRECORD& note, const TIMESIG& metre) {
    if (note.start != metre.GetBeatStart(metre.FindBeat(note.start))) return;
    const ODU next = metre.GetBeatStart(int16_t(metre.FindBeat(note.end) + 1));
    if (next > note.end && next - note.end < (next - note.start) / 6) note.end = next;
}

// What is struck counts for more than what is only held on.
void merge_unison(SCRBRECORD& kept, const SCRBRECORD& other) {
    if (kept.has(kTieEnd) && !other.has(kTieEnd)) {
        set_bits(kept.noteFlags, kTieEnd, false);
        kept.performedStart = other.performedStart;
        kept.velocity = other.velocity;
    }
    kept.noteFlags |= other.noteFlags & kTieStart;
}

}  // namespace

ODU HasteBeforeBarline() { return NotesAreExact ? kInexact : ODU(StandardQuantResolution) / 2; }

ODU LongestLap(bool next_begins) {
    const ODU resolution(StandardQuantResolution);
    return NotesAreExact ? resolution / 2 - 1 : next_begins ? resolution : resolution / 2;
}

void ScrbList::justify(ODU resolution, const TIMESIG& metre) {
    if (resolution <= 0) return;
    const ODU half = resolution / 2;
    for (size_t first = 0, behind; first < size(); first = behind) {
        behind = end_of_chord(*this, first);
        for (size_t i = behind - 1; i > first; --i)
            if (at(i - 1).end - at(i).end <= half) at(i).end = at(i - 1).end;
        for (size_t i = first; i < behind; ++i) {
            if (behind < size()) cut_overlap(at(i), at(behind).start, half, metre);
            fill_last_beat(at(i), metre);
        }
    }
}

void ScrbList::resolve(ODU resolution) {
    if (resolution <= 0) return;
    for (SCRBRECORD& note : *this)
        for (ODU* time : {&note.start, &note.end})
            if (*time != SCRBRECORD::kStillHeld)
                *time = resolution * ((*time + resolution - resolution / 2) / resolution);
}

void ScrbList::RemoveSmallNotes() {
    std::erase_if(*this, [](const SCRBRECORD& note) {
        return FQ_RM_SMALL_NOTES > 0 && note.length() != 0 && note.length() < FQ_RM_SMALL_NOTES;
    });
}

void ScrbList::dropout() {
    std::erase_if(*this, [](const SCRBRECORD& note) {
        return !note.is_beat() &&
               (note.length() < StandardQuantResolution || note.end == SCRBRECORD::kStillHeld);
    });
}

void ScrbList::dropout2() {
    ScrbList kept;
    kept.reserve(size());
    size_t chord = 0;
    for (const SCRBRECORD& note : *this) {
        if (chord < kept.size() && kept[chord].start != note.start) chord = kept.size();
        const auto same =
            std::ranges::find(kept.begin() + ptrdiff_t(chord), kept.end(), note.key, &SCRBRECORD::key);
        if (same == kept.end() || note.length() == 0)
            kept.push_back(note);
        else
            merge_unison(*same, note);
    }
    swap(kept);
}

ScrbList ScrbList::dropout3(ODU measure_end) {
    const auto is_late = [=](const SCRBRECORD& note) { return note.start >= measure_end; };
    ScrbList late;
    std::ranges::copy_if(*this, std::back_inserter(late), is_late);
    std::erase_if(*this, is_late);
    return late;
}

void ScrbList::expnd_min() {
    for (SCRBRECORD& note : *this) {
        if (note.is_beat() || note.isGrace) continue;
        ODU least = note.start + ODU(StandardQuantResolution);
        if (FloatingGridInUse())
            least = std::min(&grid_point_at(note.start) + 1, &std::as_const(FQ_Chop).back())->point;
        if (note.end < least || note.end == SCRBRECORD::kStillHeld) note.end = least;
    }
}

ScrbList ScrbList::quantize(int16_t measure, ODU measure_end, const TIMESIG& metre) {
    RemoveSmallNotes();
    protocal();
    FQ_Chop.clear();
    if (measure != FQ_Beat_Meas) FQ_Beats.clear();
    if (FQ_Mode != kFixedGrid && FQ_Beats.size() > 1) {
        fq_quantize(measure_end);
    } else {
        justify(ODU(StandardQuantResolution), metre);
        resolve(ODU(StandardQuantResolution));
    }
    ScrbList late = dropout3(measure_end);
    if (GraceNoteMode == kDropShortNotes) dropout();
    if (GraceNoteMode == kLengthenShortNotes) expnd_min();
    // A measure need not be a whole number of steps long.
    for (SCRBRECORD& note : *this)
        if (note.end > measure_end || (note.has(kTieStart) && note.performedEnd == measure_end))
            note.end = measure_end;
    protocal();
    return late;
}
