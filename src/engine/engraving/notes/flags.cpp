#include "engine/engraving/beams/beams.h"
#include "engine/engraving/notes/stems.h"
#include "engine/graphics/contexts/context.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/contexts/scaling.h"
#include "engine/score/entries/entry.h"
#include "engine/store/options/option_variables.h"

namespace {

struct FlagCharacter {
    uint16_t character;
    OFIX horz, vert;
};
struct FlagCharacters {
    FlagCharacter one, two, more, straight;
};
FlagCharacters flag_characters(bool up) {
    if (up)
        return {{FLGUP, FLGUP_HADJ, FLGUP_VADJ},
                {FLG16UP, FLG16UP_HADJ, FLG16UP_VADJ},
                {FLG2UP, FLG2UP_HADJ, FLG2UP_VADJ},
                {FLGSTUP, FLGSTUP_HADJ, FLGSTUP_VADJ}};
    return {{FLGDN, FLGDN_HADJ, FLGDN_VADJ},
            {FLG16DN, FLG16DN_HADJ, FLG16DN_VADJ},
            {FLG2DN, FLG2DN_HADJ, FLG2DN_VADJ},
            {FLGSTDN, FLGSTDN_HADJ, FLGSTDN_VADJ}};
}

// Curved flags: one character for the first flag or the first two, and one more outside for each further
// flag. Straight flags: the second one lies inside the first, further ones outside. The stem grows with those
// outside.
float draw_flags(bool up, ODU duration, OVPU x, EFLOAT stem_end, EFLOAT stem_x, bool ink) {
    const int flags = CountFlags(duration);
    if (!flags) return stem_end;
    const SAVEFONT font;
    setfont(kFontFlags);
    const auto draw = [&](const FlagCharacter& flag, float outside) {
        GetGraphicsContext().EGC_Flag(flag.character, x, stem_end + (up ? outside : -outside), up, stem_x,
                                      flag.horz, flag.vert, !ink);
    };
    const auto with_fonts = [](OVPU v) { return float(to_ovpu(ScaledWithFonts(v))); };
    const FlagCharacters characters = flag_characters(up);
    float outside = 0;
    if (StraightFlags) {
        const float step = with_fonts(uBEAMSEPAR);
        draw(characters.straight, 0);
        if (flags > 1) draw(characters.straight, -step);
        for (int i = 2; i < flags; ++i) draw(characters.straight, outside += step);
    } else {
        const bool joined = flags > 1 && characters.two.character;
        const float step = with_fonts(uFLAGSEPAR), extra = joined ? with_fonts(uFLAGEXTRA) : 0;
        draw(joined ? characters.two : characters.one, 0);
        for (int i = joined ? 2 : 1; i < flags; ++i) draw(characters.more, extra + (outside += step));
    }
    return stem_end + (up ? outside : -outside);
}

// The flag at the end of one of an entry's stems; answers its new end.
float draw_flag(const TENTRY& entry, bool up, float end, bool ink) {
    const bool rises = up != bool(entry.flags & (up ? kReverseUpStem : kReverseDownStem));
    const OVPU x = entry.hpos + GState::CurGState.music_left;
    const OFIX stem_x = rises ? entry.upStemX : entry.downStemX;
    if (entry.IsGraceNote()) SlashGrace(entry.hpos, OVPU(end), stem_x, rises, entry.flags2 & kGraceSlash);
    if (custom_stem(entry.entnum, entry.flags, rises)) return end;
    const float grown = draw_flags(rises, entry.duration, x, end, stem_x, ink);
    return rises == up ? grown : end;
}

bool has_flags(const TENTRY& entry) {
    return (entry.drawFlags & kDrawsStems) && entry.noteheadMode != kSlashes &&
           !(uSTEMLENGTH == 0 && uSTEM2 == 0);
}

}  // namespace

int CountFlags(ODU duration) {
    int flags = 0;
    for (ODU longest = kQuarterNote; duration > 0 && duration < longest; longest /= 2) ++flags;
    return flags;
}

float DrawUpFlag(ODU duration, OVPU x, EFLOAT stem_end, EFLOAT stem_x, bool ink) {
    return draw_flags(true, duration, x, stem_end, stem_x, ink);
}
float DrawDownFlag(ODU duration, OVPU x, EFLOAT stem_end, EFLOAT stem_x, bool ink) {
    return draw_flags(false, duration, x, stem_end, stem_x, ink);
}

void DrawFlag(TENTRY& entry, bool ink) {
    if (!has_flags(entry)) return;
    const bool both = entry.flags & (kSplitStem | kDoubleStem);
    if (both || entry.IsUpstem()) entry.upStemEnd = OVPU(draw_flag(entry, true, float(entry.upStemEnd), ink));
    if (both || !entry.IsUpstem())
        entry.downStemEnd = OVPU(draw_flag(entry, false, float(entry.downStemEnd), ink));
}

float preflag(const TENTRY& entry, const BEAMINFO& beam, bool up, bool ink) {
    const float end = EFLOAT(beam_height(up ? beam.upStems : beam.downStems, stem_place(entry, up)));
    const bool flagged = entry.is_note() && (entry.visibility & kShowsEntry) && has_flags(entry);
    return flagged ? draw_flag(entry, up, end, ink) : end;
}

void SlashGrace(OVPU x, OVPU stem_end, OFIX stem_x, bool up, bool force) {
    if (!SlashFlaggedGraceNotes && !force) return;
    const OVPU space = to_ovpu(ScaledWithFonts(kStaffSpace));
    const auto from_end = [&](int at_full_size) {
        const OVPU distance = OVPU(scaled(GRACEPERC, at_full_size, 100));
        return stem_end + (up ? -distance : distance);
    };
    const OVPU left = x + to_ovpu(stem_x) - space / 2 + GState::CurGState.music_left;
    const SAVEPEN pen;
    GetGraphicsContext().CreateOrvenaPen(kPenWithFont, EFLOAT(DefLineWidth));
    GetGraphicsContext().EGC_Line(left, from_end(up ? 48 : 60), left + 2 * space, from_end(up ? 18 : 30));
}
