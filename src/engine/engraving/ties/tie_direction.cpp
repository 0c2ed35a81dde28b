#include "engine/engraving/ties/tie_direction.h"

#include "engine/records/entry_flags.h"
#include "engine/reports/entry_report.h"
#include "engine/store/options/option_variables.h"

namespace {

bool stem_is_up(const ENTREPORT& entry) { return entry.entryFlags & kStemUp; }

bool single_tie_goes_over(const ENTREPORT& entry, const ENTREPORT* other) {
    const bool mixed = other && !other->is_rest() && stem_is_up(*other) != stem_is_up(entry);
    if (mixed && gTieOptions.mixedStemRule == kTieOver) return true;
    if (mixed && gTieOptions.mixedStemRule == kTieUnder) return false;
    return !stem_is_up(entry);
}

bool chord_tie_goes_over(int16_t note, TieSide side, const ENTREPORT& chord, TieChordRules rules) {
    const int ties = chord.CountTies(side), below = chord.WhichTie(note, side);
    const bool inner = below > 0 && below < ties - 1;
    if (inner && rules.opposingSeconds) {
        const bool tied_below = chord.IsNoteBelow(note) && chord.IsNoteTieLaunch(int16_t(note - 1), side);
        const bool tied_above = chord.IsNoteAbove(note) && chord.IsNoteTieLaunch(int16_t(note + 1), side);
        if (tied_below != tied_above) return tied_below;
    }

    const bool high_on_staff = !(chord.notes[note].flags & kReportedBelowMiddle);
    switch (rules.rule) {
        case kTiesSplitByNotes:
            return note >= (chord.notes.count() + stem_is_up(chord)) / 2;
        case kTiesOuterOut:
            return inner ? high_on_staff : below > 0;
        case kTiesSplitByTies:
            return ties % 2 && below == ties / 2 ? high_on_staff : below >= ties / 2;
        default:
            return true;
    }
}

bool goes_over(int16_t note, TieSide side, const ENTREPORT& entry, const ENTREPORT* other,
               TieChordRules rules) {
    if (entry.entryFlags & kTiesFollowStem) return stem_is_up(entry);
    if (entry.entryFlags & kSplitStem) return entry.notes[note].note.has(kOnUpStem);
    if (entry.entryFlags & (kVoice2 | kLaunchesVoice2)) return stem_is_up(entry);
    if (entry.CountTies(side) == 1) return single_tie_goes_over(entry, other);
    return chord_tie_goes_over(note, side, entry, rules);
}

}  // namespace

TieChordRules TieChordRules::of_document() {
    return {gTieOptions.chordRule, gTieOptions.opposingSeconds != 0};
}

TIEDIR ResolveTieDirection(int16_t note, TieSide side, const ENTREPORT& entry, const ENTREPORT* other,
                           const TIESPEC& alteration, TieChordRules rules) {
    if (const TIEDIR chosen = alteration.GetTieDirection()) return chosen;
    return goes_over(note, side, entry, other, rules) ? kTieGoesOver : kTieGoesUnder;
}
