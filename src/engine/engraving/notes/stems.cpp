#include "engine/engraving/notes/stems.h"

#include <algorithm>

#include "engine/graphics/contexts/pen.h"
#include "engine/graphics/contexts/scaling.h"
#include "engine/records/tags.h"
#include "engine/score/entries/entry.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/entry_details.h"

namespace {

OVPU height(const TENTRY& entry, int note) { return entry.staffBase + entry.noteOffsets[note]; }

// Notes on other staves and strings don't lie in order.
bool in_order(const TENTRY& entry) {
    return !(entry.flags & kHasCrossStaffNotes) && entry.noteheadMode != kTablature;
}

enum class StemWish { kAny, kUp, kDown };

// The lowest or highest note on a stem; the one at that end of the chord when none hangs on it.
OVPU outermost(const TENTRY& entry, StemWish stem, bool lowest, int16_t* note) {
    const int last = std::max(entry.numNotes - 1, 0);
    int found = -1;
    for (int i = 0; i < entry.numNotes; ++i) {
        const int n = lowest ? i : last - i;
        if (stem != StemWish::kAny && entry.notes[n].has(kOnUpStem) != (stem == StemWish::kUp)) continue;
        if (found < 0 ||
            (lowest ? height(entry, n) < height(entry, found) : height(entry, n) > height(entry, found)))
            found = n;
        if (in_order(entry)) break;
    }
    if (found < 0) found = lowest ? 0 : last;
    if (note) *note = int16_t(found);
    return height(entry, found);
}

bool is_split(const TENTRY& entry) { return entry.flags & kSplitStem; }

}  // namespace

OVPU LowNote(const TENTRY& entry, int16_t* note) { return outermost(entry, StemWish::kAny, true, note); }
OVPU HighNote(const TENTRY& entry, int16_t* note) { return outermost(entry, StemWish::kAny, false, note); }
OVPU LowUpstem(const TENTRY& entry, int16_t* note) { return outermost(entry, StemWish::kUp, true, note); }
OVPU HighUpstem(const TENTRY& entry, int16_t* note) { return outermost(entry, StemWish::kUp, false, note); }
OVPU LowDownstem(const TENTRY& entry, int16_t* note) { return outermost(entry, StemWish::kDown, true, note); }
OVPU HighDownstem(const TENTRY& entry, int16_t* note) {
    return outermost(entry, StemWish::kDown, false, note);
}

OVPU adjstemhi(const TENTRY& entry) {
    if (!(entry.flags & kReverseUpStem)) return is_split(entry) ? HighUpstem(entry) : HighNote(entry);
    return (is_split(entry) ? LowUpstem(entry) : LowNote(entry)) - to_ovpu(ScaledWithFonts(uREVSTEMADJ));
}
OVPU adjstemlo(const TENTRY& entry) {
    if (!(entry.flags & kReverseDownStem)) return is_split(entry) ? LowDownstem(entry) : LowNote(entry);
    return (is_split(entry) ? HighDownstem(entry) : HighNote(entry)) + to_ovpu(ScaledWithFonts(uREVSTEMADJ));
}

OFIX stem_place(const TENTRY& entry, bool up) {
    const bool on_right = up != bool(entry.flags & (up ? kReverseUpStem : kReverseDownStem));
    return OFIX(entry.hpos) + (on_right ? entry.upStemX : entry.downStemX);
}
EPEN_VMODE stem_side(const TENTRY& entry, bool up) {
    const bool on_right = up != bool(entry.flags & (up ? kReverseUpStem : kReverseDownStem));
    return on_right ? kPenLeftOf : kPenRightOf;
}

bool custom_stem(int32_t entry, uint32_t flags, bool up) {
    return (flags & kHasBeamAlterations) &&
           ExistEntryDetail(up ? kCustomUpStemTag : kCustomDownStemTag, entry);
}

static bool points_up(const TENTRY& entry, OVPU high, OVPU low) {
    if (!(entry.flags & kStemFrozen)) {
        if (entry.drawFlags & kForceStemUp) return true;
        if (entry.drawFlags & kForceStemDown) return false;
    }
    constexpr uint32_t kDecided =
        kStemFrozen | kGraceNote | kVoice2 | kLaunchesVoice2 | kSplitStem | kDoubleStem;
    if (entry.flags & kDecided) return entry.IsUpstem();
    return high - entry.stemReversalLine < entry.stemReversalLine - low;
}

bool calcstem(TENTRY& entry) {
    const OVPU line = entry.stemReversalLine;
    const OVPU high = adjstemhi(entry), low = adjstemlo(entry);
    const bool up = points_up(entry, high, low);
    if (entry.drawFlags & kFixedStemEnds) {
        entry.upStemEnd = to_ovpu(entry.staffTop + entry.stemEndOffsetUp);
        entry.downStemEnd = to_ovpu(entry.staffBottom + entry.stemEndOffsetDown);
        return up;
    }

    const auto with_fonts = [](OVPU length) { return to_ovpu(ScaledWithFonts(length)); };
    const OVPU full = with_fonts(uSTEMLENGTH), shortened = with_fonts(uSTEM2);
    if (entry.noteheadMode == kRhythmicNotes) {
        const OVPU length = full + with_fonts(to_ovpu(entry.lineSpacing));
        entry.upStemEnd = high + length;
        entry.downStemEnd = low - length;
    } else {
        // Long notes whose stems lead out of the staff get shorter ones.
        const bool always_full = entry.duration < kQuarterNote || entry.IsGraceNote();
        entry.upStemEnd = high + (always_full || high <= line ? full : shortened);
        entry.downStemEnd = low - (always_full || low >= line - OVPU(1) ? full : shortened);
    }
    // Notes on ledger lines reach back to the staff.
    if (!entry.IsGraceNote() && !entry.allcross()) {
        entry.upStemEnd = std::max(entry.upStemEnd, line);
        entry.downStemEnd = std::min(entry.downStemEnd, line);
    }
    return up;
}
