#include <algorithm>

#include "engine/engraving/placing.h"
#include "engine/records/clef_chart.h"
#include "engine/score/frames/frame.h"
#include "engine/score/marks/articulations.h"
#include "engine/score/pitch/clefs.h"
#include "engine/score/pitch/key.h"
#include "engine/score/pitch/pitch.h"
#include "engine/score/staves/staff.h"
#include "engine/score/time/time_signature.h"
#include "engine/store/options/option_variables.h"

namespace {

constexpr int kMiddleLine = -4, kTopOfSlash = -2, kAboveStaff = 4;  // staff positions
constexpr uint16_t kItems = kShowsChords | kShowsLyrics | kShowsArticulations | kShowsNoteExpressions;

// A single note without an accidental, at a staff position.
void put_note(TENTRY& entry, int position, NotationKind kind, const EKeySig& key) {
    const uint32_t kept = entry.notes[0].noteFlags & (kTieStart | kTieEnd);
    entry.SetNumNotes(1);
    entry.notes[0] = ENOTE{0, kNoteInUse | kept};
    PackTCD(entry.notes[0], position - ClefChart[size_t(entry.clef)].middleC - key.tonic_offset(), 0);
    entry.noteheadMode = kind;
    entry.flags2 |= kNoLedgerLines;
    set_bits(entry.flags, kHasNoteAlterations | kSplitStem | kDoubleStem, false);
}

template <class Act>
void for_entries(TGRAF& frame, ODU from, ODU to, Act act) {
    for (int16_t i = 0; i < frame.CountEntries(); ++i)
        if (TENTRY& entry = *frame.entry(i); entry.elldur >= from && entry.elldur <= to) act(entry);
}

bool has_dynamic(const TENTRY& entry) {
    ArticAssign mark;
    for (int16_t i = 0; entry.flags & kHasArticulations && mark.LoadArticAssign(entry.entnum, i); ++i)
        if (ARTICULATION(int16_t(mark.articNum)).place() == kArticulationBelow) return true;
    return false;
}

// An accent needs a slash, a dynamic or pedal mark doesn't. What doesn't show takes no room.
bool has_items(const TENTRY& entry, ODU slash) {
    return entry.flags & (kHasChords | kHasLyrics) ||
           entry.flags2 & (kHasNoteExpressions | kHasSmartShapes) ||
           (entry.flags & kHasArticulations && entry.elldur == slash) || has_dynamic(entry);
}

// What hangs on it shows, at the middle of the staff; the entry itself doesn't. Dots stand clear of the
// slash, whichever way the stems of its layer go.
TENTRY without_ink(TENTRY entry, const EKeySig& key, ODU slash) {
    const bool on_slash = entry.elldur == slash;
    if (!on_slash && !has_dynamic(entry)) set_bits(entry.visibility, kShowsArticulations, false);
    if (entry.is_note())
        put_note(entry, on_slash && entry.flags & kHasArticulations ? kTopOfSlash : kMiddleLine,
                 kRhythmicNotes, key);
    set_bits(entry.flags, kVoice2 | kLaunchesVoice2 | kHasTuplets | kStemFrozen, false);
    set_bits(entry.visibility, kShowsEntry, false);
    return entry;
}

// A slash for each beat in the place of the entries.
void put_slashes(TGRAF& frame, int16_t staff, int16_t measure, const ALTNOTSTUFF& notation,
                 const TIMESIG& metre, const EKeySig& key, ODU from, ODU to) {
    TGRAF slashes;
    const auto keep = [&](ODU start, ODU end) {
        for_entries(frame, start, end, [&](const TENTRY& entry) { slashes.AddTGFEntry(entry); });
    };
    keep(ODU::min(), from - ODU(1));
    for (ODU at = 0; at < metre.CalcTotalDuration();) {
        const ODU beat = notation.byMetre ? metre.GetBeatDuration(metre.FindBeat(at)) : kQuarterNote;
        if (at >= from && at <= to) {
            TENTRY slash;
            slash.flags = kValidEntry | kNoteEntry | kBeamStart;
            slash.elldur = at, slash.actdur = beat, slash.duration = kQuarterNote;
            slash.clef = GetTransposedClef(staff, measure, at);
            put_note(slash, kMiddleLine, kSlashes, key);
            slashes.AddTGFEntry(slash);
        }
        const ODU next = at + std::max(beat, ODU(1));
        if (notation.showsOwnItems)
            for_entries(frame, std::max(at, from), std::min(next - ODU(1), to), [&](const TENTRY& entry) {
                if (has_items(entry, at) && !entry.IsGraceNote())
                    slashes.AddTGFEntry(without_ink(entry, key, at));
            });
        at = next;
    }
    if (to < ODU::max()) keep(to + ODU(1), ODU::max());
    frame = std::move(slashes);
}

}  // namespace

TimesInMeasure::TimesInMeasure(const MEASRANGE& range, int16_t measure)
    : from(range.start.measure < measure ? ODU() : range.start.odu),
      to(range.end.measure > measure || range.end.odu == kMeasureEnd ? ODU::max() : range.end.odu) {}

bool HasOneNotation(const STAFFRANGELIST& definitions) {
    return std::ranges::all_of(definitions, [&](const STAFFSPECRANGE& part) {
        return part.definition.GetAlternateNotationStuff() ==
               definitions[0].definition.GetAlternateNotationStuff();
    });
}

void SetupAlternateNotation(TGRAF& frame, int16_t staff, int16_t measure, int16_t layer,
                            const STAFFRANGELIST& definitions, const TIMESIG& metre, const EKeySig& key) {
    for (const STAFFSPECRANGE& part : definitions) {
        const ALTNOTSTUFF notation = part.definition.GetAlternateNotationStuff();
        if (notation.style == kNormalNotation) continue;
        const bool sign = notation.style == kOneBarRepeat || notation.style == kTwoBarRepeat;
        if (sign && !HasOneNotation(definitions)) continue;
        const auto [from, to] = TimesInMeasure(part.range, measure);
        const bool own = layer == notation.layer;
        const auto hide = [&](uint16_t shown) {
            for_entries(frame, from, to, [&](TENTRY& entry) { set_bits(entry.visibility, shown, false); });
        };
        if (!(own ? notation.showsOwnItems : notation.showsOtherItems)) hide(kItems);
        if (!own) {
            if (!notation.showsOtherLayers) hide(kShowsEntry);
            continue;
        }
        switch (notation.style) {
            case kSlashNotation:
                put_slashes(frame, staff, measure, notation, metre, key, from, to);
                break;
            case kRhythmicNotation:
                for_entries(frame, from, to, [&](TENTRY& entry) {
                    if (entry.is_note())
                        put_note(entry, notation.aboveStaff ? kAboveStaff : kMiddleLine, kRhythmicNotes, key);
                });
                break;
            case kRestsOnly:
                for_entries(frame, from, to, [](TENTRY& entry) {
                    if (entry.is_note()) set_bits(entry.visibility, kShowsEntry, false);
                });
                break;
            default:
                hide(kShowsEntry);
                break;  // signs take the place of the whole measure, or nothing does
        }
    }
}
