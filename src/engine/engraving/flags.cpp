#include "engine/engraving/stems.h"
#include "engine/graphics/context.h"
#include "engine/graphics/gstate.h"
#include "engine/graphics/scaling.h"
#include "engine/score/entry.h"
#include "engine/store/option_variables.h"

namespace {

struct FlagCharacter {
    uint16_t character;
    OFIX horz, vert;
};

int count_flags(ODU duration) {
    int flags = 0;
    for (ODU longest = kQuarterNote; duration > 0 && duration < longest; longest /= 2) ++flags;
    return flags;
}

float draw(const FlagCharacter& flag, bool up, OVPU x, float end, EFLOAT stem_x, bool ink) {
    return GetGraphicsContext().EGC_Flag(flag.character, x, end, up, stem_x, flag.horz, flag.vert, !ink);
}

// One character for the first flag or the first two, and one more for each further flag.
float draw_flags(bool up, ODU duration, OVPU x, EFLOAT stem_end, EFLOAT stem_x, bool ink) {
    int flags = count_flags(duration);
    if (!flags) return stem_end;
    const FlagCharacter one =
        up ? FlagCharacter{FLGUP, FLGUP_HADJ, FLGUP_VADJ} : FlagCharacter{FLGDN, FLGDN_HADJ, FLGDN_VADJ};
    const FlagCharacter two = up ? FlagCharacter{FLG16UP, FLG16UP_HADJ, FLG16UP_VADJ}
                                 : FlagCharacter{FLG16DN, FLG16DN_HADJ, FLG16DN_VADJ};
    const FlagCharacter more = up ? FlagCharacter{FLG2UP, FLG2UP_HADJ, FLG2UP_VADJ}
                                  : FlagCharacter{FLG2DN, FLG2DN_HADJ, FLG2DN_VADJ};

    const SAVEFONT font;
    setfont(kFontFlags);
    const bool double_first = flags > 1 && two.character;
    draw(double_first ? two : one, up, x, stem_end, stem_x, ink);
    const int added = flags - (double_first ? 2 : 1);
    const float step = (up ? 1 : -1) * float(to_ovpu(ScaledWithFonts(uFLAGSEPAR)));
    const float extra = double_first ? (up ? 1 : -1) * float(to_ovpu(ScaledWithFonts(uFLAGEXTRA))) : 0;
    for (int i = 1; i <= added; ++i) draw(more, up, x, stem_end + extra + float(i) * step, stem_x, ink);
    return stem_end + float(added) * step;
}

}  // namespace

float DrawUpFlag(ODU duration, OVPU x, EFLOAT stem_end, EFLOAT stem_x, bool ink) {
    return draw_flags(true, duration, x, stem_end, stem_x, ink);
}
float DrawDownFlag(ODU duration, OVPU x, EFLOAT stem_end, EFLOAT stem_x, bool ink) {
    return draw_flags(false, duration, x, stem_end, stem_x, ink);
}

void DrawFlag(TENTRY& entry, bool ink) {
    if (!(entry.drawFlags & kDrawsStems) || entry.noteheadMode == kSlashes) return;
    const OVPU x = entry.hpos + GState::CurGState.music_left;
    if (entry.IsUpstem())
        entry.upStemEnd = OVPU(DrawUpFlag(entry.duration, x, entry.upStemEnd, entry.upStemX, ink));
    else
        entry.downStemEnd = OVPU(DrawDownFlag(entry.duration, x, entry.downStemEnd, entry.downStemX, ink));
}
