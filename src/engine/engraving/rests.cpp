#include "engine/engraving/noteheads.h"
#include "engine/graphics/context.h"
#include "engine/graphics/gstate.h"
#include "engine/score/durations.h"
#include "engine/score/entry.h"
#include "engine/store/option_variables.h"

void DrawRest(const TENTRY& entry, OVPU y) {
    const SAVEFONT font;
    EGraphicsContext& context = GetGraphicsContext();
    context.font.SetFont(kFontRests);
    // The whole rest hangs from the line above its place.
    if (entry.duration >= kWholeNote && entry.duration < 2 * kWholeNote)
        y += to_ovpu(entry.lineSpacing) - kStaffSpace;
    OVPU right = context.EGC_CharOVPU(GetNoteheadChar(entry), entry.hpos + GState::CurGState.music_left, y);

    context.font.SetFont(kFontDots);
    right += uDotFirstOffset;
    for (int dots = CountDots(entry.duration); dots > 0; --dots)
        right = context.EGC_CharOVPU(MusicSymbols[kSymbolDot], right,
                                     y + to_ovpu(entry.lineSpacing) / 2 + uDotLift) +
                uDOTOFFSET;
}
