#include <vector>

#include "engine/records/tags.h"
#include "engine/score/frames/frame.h"
#include "engine/score/time/time_signature.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/entry_details.h"

// Beams by the metre: one starts at each beat, and four eighths of common time can share one.

namespace {

// Joins the four eighths from this entry on, if they are such.
void join_four_eighths(LTGRAF& frame, int16_t first) {
    for (int16_t i = 0; i < 4; ++i) {
        const TENTRY* entry = frame.entry(int16_t(first + i));
        const bool inner = i == 1 || i == 2;
        const bool may_rest = gBeamSettings & (inner ? kFourEighthsInnerRests : kFourEighthsOuterRests);
        if (!entry || !entry->is_valid() || entry->actdur != kQuarterNote / 2) return;
        if (entry->is_rest() && !may_rest) return;
    }
    TENTRY& third = *frame.entry(int16_t(first + 2));
    if (!(third.flags2 & kBeamStartProtected)) set_bits(third.flags, kBeamStart, false);
}

}  // namespace

void LTGRAF::rebeam(const TIMESIG& metre, ODU from, ODU to, bool delete_beam_breaks,
                    bool override_protection) {
    std::vector<ODU> beats;
    for (int16_t beat = 0; beat <= metre.CountBeats(); ++beat) beats.push_back(metre.GetBeatStart(beat));

    bool has_voice2 = false;
    size_t beat = 0;
    ODU previous;
    for (int16_t i = 0; i < CountEntries() && entry(i)->is_valid(); ++i) {
        TENTRY& entry = *this->entry(i);
        if (entry.elldur < from || entry.elldur > to) continue;
        has_voice2 |= entry.IsVoice2();
        if (entry.IsGraceNote()) continue;
        if (delete_beam_breaks && entry.flags & kHasBeamBreaks) {
            DeleteEntryDetailsMultiple(kBeamBreakTag, entry.entnum);
            set_bits(entry.flags, kHasBeamBreaks, false);
        }
        const bool keeps_beam = entry.flags2 & kBeamStartProtected && !override_protection;
        if (!keeps_beam) {
            set_bits(entry.flags, kBeamStart, false);
            set_bits(entry.flags2, kBeamStartProtected, false);
        }
        if (entry.elldur < previous) beat = 0;  // another voice
        previous = entry.elldur;
        while (beat < beats.size() && beats[beat] < entry.elldur) ++beat;
        if (beat == beats.size()) break;
        if (!keeps_beam && beats[beat] == entry.elldur) entry.flags |= kBeamStart;
    }

    const bool common_time =
        !metre.IsComposite() && metre.CountBeats() == 4 && metre.GetBeatDuration(0) == kQuarterNote;
    if (has_voice2 || !common_time || !(gBeamSettings & kJoinsFourEighths)) return;
    join_four_eighths(*this, 0);
    int16_t i = 0;
    while (entry(i) && entry(i)->is_valid() && entry(i)->elldur < 2 * kQuarterNote) ++i;
    if (entry(i) && entry(i)->elldur == 2 * kQuarterNote) join_four_eighths(*this, i);
}
