#include <algorithm>
#include <map>

#include "engine/score/entries/entry_chain.h"
#include "engine/score/entries/note_details.h"
#include "engine/score/frames/cells.h"
#include "engine/score/frames/frame.h"
#include "engine/score/performance/performance_data.h"
#include "engine/score/pitch/fretted_instruments.h"
#include "engine/score/pitch/percussion.h"
#include "engine/score/pitch/pitch.h"
#include "engine/score/pitch/string_channels.h"
#include "engine/score/staves/staff.h"
#include "engine/score/time/time_signature.h"
#include "engine/store/options/option_variables.h"
#include "engine/transcription/floating_grid.h"
#include "engine/transcription/grid_tuplets.h"
#include "engine/transcription/performed_notes.h"
#include "engine/transcription/settings.h"

namespace {

int16_t sounding_key(const ENOTE& note, const EKeySig& key) {
    return key.ConvertNoteToMIDIKeyNumber(note, FETCH_TCD_PARAMS());
}

bool is_continued(const LTGRAF& frame, int16_t key_number, const EKeySig& key) {
    for (int16_t i = 0; frame.entry(i) && frame.entry(i)->elldur == 0; ++i)
        for (int n = 0; n < frame.entry(i)->numNotes; ++n)
            if (const ENOTE& note = frame.entry(i)->notes[n];
                note.has(kTieEnd) && sounding_key(note, key) == key_number)
                return true;
    return false;
}

// The pitch codes of notes that are tied onwards, by their MIDI keys.
using TiedPitches = std::map<int16_t, int16_t>;

// Those of the measure before. One whose continuation was too short to be written loses its tie: it would
// else swallow a new stroke of its key.
TiedPitches take_over_ties(const LTGRAF& frame, int16_t staff, int16_t before, int16_t layer,
                           const EKeySig& key) {
    TiedPitches tied;
    int32_t first, last;
    if (before < 1 || !GetFramesEntryBounds(staff, before, layer, first, last)) return tied;
    const auto take_over = [&](HENTRY& entry) {
        for (int n = 0; entry.flags & kNoteEntry && n < entry.numNotes; ++n) {
            ENOTE& note = entry.notes[n];
            if (!note.has(kTieStart)) continue;
            const EKeySig key_before(staff, before);
            const int16_t key_number = sounding_key(note, key_before);
            if (!is_continued(frame, key_number, key)) {
                note.set(kTieStart, false);
                entry.SaveEntry();
            } else if (key_before.key == key.key) {
                tied[key_number] = note.tcd;
            }
        }
    };
    HENTRY entry(last);
    take_over(entry);
    if (HENTRY launcher; GetControllerEntry(last, &launcher)) take_over(launcher);
    return tied;
}

// A tie joins two notes of one spelling.
void spell_tied_notes_alike(LTGRAF& frame, TiedPitches tied, const EKeySig& key) {
    for (int16_t i = 0; TENTRY* entry = frame.entry(i); ++i)
        for (int n = 0; entry->is_note() && n < entry->numNotes; ++n) {
            ENOTE& note = entry->notes[n];
            if (!note.has(kTieStart | kTieEnd)) continue;
            const auto [pitch, is_new] = tied.try_emplace(sounding_key(note, key), note.tcd);
            if (note.has(kTieEnd))
                note.tcd = pitch->second;
            else
                pitch->second = note.tcd;
        }
}

// How many strings of the staff are told by MIDI channels.
int16_t count_played_strings(int16_t staff, int16_t measure) {
    if (!GetUseTabMidiChannels()) return 0;
    const STAFFSPEC definition(staff, measure, 0);
    return definition.is_tablature() ? KCFretInst(uint16_t(definition.fretInstrument)).GetNumStrings() : 0;
}

struct PlayedNote {
    PERFDATA performance;
    int16_t string = 0;

    bool differs() const { return performance != PERFDATA(); }
};
using PlayedNotes = std::map<std::pair<int16_t, int16_t>, PlayedNote>;  // by entry and note id

// The two halves of a tie that a tuplet has joined tell of one note.
PlayedNotes compare_with_written(const ScrbList& notes, const LTGRAF& frame, int16_t strings) {
    PlayedNotes all;
    for (const SCRBRECORD& note : notes) {
        const TENTRY* entry = frame.entry(note.entryIndex);
        if (!entry || entry->FindNoteID(note.noteId) < 0) continue;
        PlayedNote& played = all[{note.entryIndex, note.noteId}];
        if (CaptureVelocity) played.performance.velocityOffset = int16_t(note.velocity - primeAMP);
        if (CaptureDurations && !note.has(kTieEnd))
            played.performance.startOffset = saturated<int16_t>((note.performedStart - entry->elldur).value);
        if (CaptureDurations && !note.has(kTieStart) && note.performedEnd != SCRBRECORD::kStillHeld)
            played.performance.durationOffset = saturated<int16_t>((note.performedEnd - entry->end()).value);
        if (const int16_t string = strings ? GetMidiChannelString(note.channel) : 0; string <= strings)
            played.string = string;
    }
    return all;
}

GFHOLD cell_with_clef(int16_t staff, int16_t measure, int16_t clef) {
    GFHOLD cell;
    const bool exists = cell.LoadGFHOLD(staff, measure);
    if (exists) cell.DeleteClefList();
    cell.clef = clef;
    set_bits(cell.flags, kCellClefHidden | kMirrorCell | kCellHasClefList, false);
    if (exists) cell.SaveGFHOLD(staff, measure);
    return cell;
}

}  // namespace

void EndOpenTies(int16_t staff, int16_t measure, int16_t layer) {
    take_over_ties(LTGRAF(), staff, measure, layer, GlobalKey_CMajor());
}

void ScrbList::record(TGRAF& frame, int16_t staff, int16_t measure, int16_t layer, int16_t clef) {
    const EKeySig key(staff, measure);
    spell_tied_notes_alike(frame, take_over_ties(frame, staff, int16_t(measure - 1), layer, key), key);
    if (std::ranges::none_of(frame.entries, &TENTRY::is_note)) return;
    del_GHFR(staff, measure, layer);

    fq_tuplize(frame, *this, clef, staff, measure);
    frame.relDur(frame.entry(0)->elldur, true);  // a pickup starts late
    const PlayedNotes played = compare_with_written(*this, frame, count_played_strings(staff, measure));
    for (const auto& [place, note] : played) {
        if (note.differs()) frame.entry(place.first)->flags |= kHasPerformanceData;
        if (note.string > 0) frame.entry(place.first)->flags |= kHasNoteAlterations;
    }

    for (int16_t i = 0; frame.entry(i); ++i) frame.entry(i)->hlorder(FETCH_TCD_PARAMS());
    frame.tgf_resec(key);
    frame.harm_const(staff, measure, false, &key, true);
    frame.rebeam(TIMESIG(staff, measure), 0, LTGRAF::kWholeFrame, true, true);
    GFHOLD cell = cell_with_clef(staff, measure, clef);
    frame.SaveTGRAF(staff, measure, layer, &cell, kCheckTieEnds, false, false, true);

    for (auto [place, note] : played) {
        const int32_t entry = frame.entry(place.first)->entnum;
        if (note.string > 0) TABALTER{place.second, note.string}.SaveTabAlter(entry);
        if (!note.differs()) continue;
        note.performance.noteId = place.second;
        note.performance.SavePerfData(entry, -1);
    }
}

ScrbList ScrbList::write_down(int16_t staff, int16_t measure, int16_t layer, int16_t clef,
                              const TIMESIG& metre, bool percussion) {
    const ODU length = metre.CalcTotalDuration();
    SetMeasureBeats(measure, metre);
    ScrbList early = quantize(measure, length, metre);
    dropout2();
    const StPercussion pitched(false);
    if (percussion) SetupPercussionState(staff, measure, 0);
    TGRAF frame;
    krunch(staff, measure, clef, frame, true, length, metre,
           percussion ? EKeySig() : EKeySig(staff, measure));
    record(frame, staff, measure, layer, clef);
    return early;
}
