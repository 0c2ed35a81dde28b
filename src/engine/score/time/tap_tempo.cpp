#include <algorithm>

#include "engine/score/entries/durations.h"
#include "engine/score/entries/entry_details.h"
#include "engine/score/frames/frame.h"
#include "engine/score/frames/frame_records.h"
#include "engine/score/measures/pickup.h"
#include "engine/score/pitch/clefs.h"
#include "engine/score/pitch/percussion.h"
#include "engine/score/pitch/pitch.h"
#include "engine/score/staves/staff_flags.h"
#include "engine/score/time/time_signature.h"
#include "engine/store/options/option_variables.h"

// The tap-tempo staff has music in every measure, as long as the measure, and nothing but plain notes.

namespace {

void pad(TGRAF& frame, ODU end) {
    for (ODU now = frame.CalcTotalElapsedDuration(); now < end;) {
        TENTRY rest;
        rest.flags = kValidEntry | kFloatingRest;
        rest.elldur = now;
        rest.duration = rest.actdur = std::min(end - now, kLongestNote);
        now = rest.end();
        frame.AddTGFEntry(rest);
    }
}

// What no single note can last becomes several.
void write_legally(TGRAF& frame) {
    for (int16_t i = 0; i < frame.CountEntries(); ++i) {
        TENTRY& entry = *frame.entry(i);
        ODU part;
        if (legaldur(entry.duration, &part, true) || part <= 0) continue;
        TENTRY remainder = entry;
        remainder.entnum = 0;
        remainder.elldur += part;
        remainder.duration -= part;
        remainder.actdur -= part;
        entry.duration = entry.actdur = part;
        *frame.InsertTGFEntry(int16_t(i + 1)) = remainder;
    }
}

void make_plain_note(TENTRY& entry, int16_t measure) {
    constexpr uint32_t kGoing = kHasChords | kHasNoteAlterations | kHasArticulations | kHasLyrics |
                                kHasPerformanceData | kHasBeamExtensions | kHasDotOrTieAlterations |
                                kHasBeamBreaks | kHasBeamAlterations | kHasCrossStaffNotes;
    while (entry.numNotes > 0) entry.DeleteTGFNote(0, true, false);
    DeleteEntryDetails(entry.entnum, kGoing, kHasNoteExpressions | kHasSmartShapes);
    set_bits(entry.flags, kGoing | kIgnoredEntry | kFloatingRest, false);
    set_bits(entry.flags2, kHasNoteExpressions | kHasSmartShapes | kNotPlayedEntry, false);
    entry.flags |= kNoteEntry;
    entry.SetNumNotes(1);
    constexpr int kMiddleLine = -4;
    const int16_t clef = GetTransposedClef(kTapTempoStaff, measure, entry.elldur);
    PackTCD(entry.notes[0], kMiddleLine - ClefChart[size_t(clef)].middleC, 0);
}

}  // namespace

void TGRAF::CoerceTapTempoTGRAF(int16_t measure, uint16_t frame) {
    const ODU length = TIMESIG(kTapTempoStaff, measure).CalcTotalDuration() - GetMeasureStart(measure);
    FRAMESPEC record;
    const ODU start = measure > 1 && record.LoadFrameSpec(frame, 0) ? record.start_offset() : ODU(0);
    relDur(start, true);
    if (CalcTotalElapsedDuration() > length)
        for (const int16_t end = SplitTGF(length, false, false, start, true);
             end >= 0 && DeleteTGFEntry(end, true, true, false);) {
        }
    pad(*this, length);
    write_legally(*this);
    if (GetPercussionOn()) return;
    for (int16_t i = 0; i < CountEntries(); ++i) make_plain_note(*entry(i), measure);
}
