#include "engine/engraving/notes/dots.h"
#include "engine/engraving/notes/noteheads.h"
#include "engine/graphics/contexts/colors.h"
#include "engine/graphics/contexts/context.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/contexts/scaling.h"
#include "engine/score/entries/entry.h"
#include "engine/store/options/option_variables.h"

namespace {

constexpr ODU kLongestRest = 32767, kShortestRest = 32;

// What hangs from its line, and the document's corrections for the characters of flagged rests.
OVPU rest_drop(const TENTRY& entry) {
    const ODU duration = entry.duration;
    if (duration >= 2 * kWholeNote || duration >= 1024) {
        const bool whole = duration >= kWholeNote && duration < 2 * kWholeNote;
        return whole ? to_ovpu(entry.lineSpacing) - kStaffSpace : OVPU();
    }
    return duration >= 512   ? DROP8thREST
           : duration >= 256 ? DROP16thREST
           : duration >= 128 ? DROP32ndREST
           : duration >= 64  ? DROP64thREST
                             : DROP128thREST;
}

// Of whole and half rests: it lies on their staff line, and shows where there is none.
void draw_rest_line(const TENTRY& entry, OVPU y, OVPU right) {
    if (entry.duration < 2048 || entry.duration >= 2 * kWholeNote) return;
    const SAVEPEN pen;
    EGraphicsContext& context = GetGraphicsContext();
    context.CreateOrvenaPen(kPenWithDocument, DefStafflineWidth);
    const OVPU origin = GState::CurGState.music_left;
    if (entry.duration >= kWholeNote) y += kStaffSpace;
    context.EGC_Line(entry.hpos + origin - DefRestLegerFrontLength, y,
                     right + origin + DefRestLegerBackLength, y);
}

}  // namespace

void DrawRest(const TENTRY& entry, OVPU y) {
    const SAVEFONT font;
    const SAVECOLOR color;
    if (entry.GetRestSelected() && GState::CurGState.IsScreen())
        SetTrueOrvenaColorFromItem(ECI_SELECTION, entry.visibility & kShownShaded, false);

    EGraphicsContext& context = GetGraphicsContext();
    const OVPU origin = GState::CurGState.music_left;
    y += rest_drop(entry);
    OVPU right = entry.hpos;
    if (entry.duration <= kLongestRest && entry.duration >= kShortestRest) {
        context.font.SetFont(kFontRests);
        const uint16_t character =
            entry.duration >= 4 * kWholeNote ? MusicSymbols[kSymbolFourBarRest] : GetNoteheadChar(entry);
        right = context.EGC_CharOVPU(character, entry.hpos + origin, y) - origin;
        if (entry.duration < kQuarterNote) right += RestWidthAdjust;
        draw_rest_line(entry, y, right);
    }
    context.font.SetFont(kFontDots);
    DrawDotRow(entry, kRestNoteID, right + uDotFirstOffset,
               y + to_ovpu(ScaledWithFonts(entry.lineSpacing)) / 2 + uDotLift);
}
