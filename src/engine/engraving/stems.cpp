#include "engine/engraving/stems.h"

#include <algorithm>

#include "engine/graphics/bounds.h"
#include "engine/graphics/context.h"
#include "engine/graphics/gstate.h"
#include "engine/graphics/scaling.h"
#include "engine/score/entry.h"
#include "engine/store/option_variables.h"

namespace {

OVPU height(const TENTRY& entry, int note) { return entry.staffBase + entry.noteOffsets[note]; }

// From the notes it hangs on to its end.
EBOUNDRECT draw_stem(const TENTRY& entry, bool up, EFLOAT end, STEMTYPE type, OFIX thickness) {
    const OFIX x = OFIX(entry.hpos + GState::CurGState.music_left) + (up ? entry.upStemX : entry.downStemX);
    const OVPU start = up ? LowNote(entry) : HighNote(entry);
    const float lift = float(ScaledWithFonts(DefStemLift)) / 64;
    const bool beamed = type != kPlainStem && type != kFlaggedStem;
    const float stop = beamed ? end - float(thickness) / 128 : float(end);

    EOBJDATA object;
    object.StartOrvenaObject(kObjectStem);
    const SAVEPEN pen;
    GetGraphicsContext().CreateOrvenaPen(kPenWithFont, EFLOAT(DefStemWidth));
    GetGraphicsContext().EGC_Stem(x, float(start) + (up ? lift : -lift), stop, up ? kPenLeftOf : kPenRightOf);
    object.EndOrvenaObject();
    return object.GetBoundRect();
}

}  // namespace

OVPU LowNote(const TENTRY& entry, int16_t* note) {
    if (note) *note = 0;
    return height(entry, 0);
}
OVPU HighNote(const TENTRY& entry, int16_t* note) {
    const int16_t last = int16_t(std::max(entry.numNotes - 1, 0));
    if (note) *note = last;
    return height(entry, last);
}
OVPU adjstemhi(const TENTRY& entry) { return HighNote(entry); }
OVPU adjstemlo(const TENTRY& entry) { return LowNote(entry); }

bool calcstem(TENTRY& entry) {
    const OVPU line = entry.stemReversalLine;
    const OVPU high = adjstemhi(entry), low = adjstemlo(entry);
    const uint32_t fixed = kStemFrozen | kGraceNote | kVoice2 | kLaunchesVoice2 | kSplitStem | kDoubleStem;
    const uint32_t forced = kForceStemUp | kForceStemDown;
    const bool up = !(entry.flags & kStemFrozen) && (entry.drawFlags & forced)
                        ? entry.drawFlags & kForceStemUp
                    : entry.flags & fixed ? entry.IsUpstem()
                                          : high - line < line - low;
    if (entry.drawFlags & kFixedStemEnds) {
        entry.upStemEnd = to_ovpu(entry.staffTop + entry.stemEndOffsetUp);
        entry.downStemEnd = to_ovpu(entry.staffBottom + entry.stemEndOffsetDown);
        return up;
    }

    const auto scaled_option = [](OVPU length) { return to_ovpu(ScaledWithFonts(length)); };
    const OVPU full = scaled_option(uSTEMLENGTH), shortened = scaled_option(uSTEM2);
    const bool always_full = entry.duration < kQuarterNote || entry.IsGraceNote();
    entry.upStemEnd = high + (always_full || line >= high ? full : shortened);
    entry.downStemEnd = low - (always_full || low >= line - OVPU(1) ? full : shortened);
    if (!entry.IsGraceNote() && !entry.allcross()) {
        entry.upStemEnd = std::max(entry.upStemEnd, line);
        entry.downStemEnd = std::min(entry.downStemEnd, line);
    }
    return up;
}

DrawnStems substem(const TENTRY& entry, const ORVENASTATE&, EFLOAT up_end, EFLOAT down_end, STEMTYPE type,
                   OFIX thickness) {
    DrawnStems drawn;
    drawn.up = entry.IsUpstem();
    if (!(entry.drawFlags & kDrawsStems) || (uSTEMLENGTH == 0 && uSTEM2 == 0) ||
        entry.noteheadMode == kSlashes || entry.is_rest())
        return drawn;
    drawn.first = draw_stem(entry, drawn.up, drawn.up ? up_end : down_end, type, thickness);
    return drawn;
}
