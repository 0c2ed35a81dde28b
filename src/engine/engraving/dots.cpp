#include "engine/engraving/dots.h"

#include "engine/graphics/bounds.h"
#include "engine/graphics/context.h"
#include "engine/graphics/gstate.h"
#include "engine/score/durations.h"
#include "engine/score/entry.h"
#include "engine/score/staff_record.h"
#include "engine/store/option_variables.h"

void DrawDots(const TENTRY& entry, bool single, OVPU notehead_width, ENTRYBOUNDRECTS& drawn) {
    const int count = CountDots(entry.duration);
    if (!count) return;
    const SAVEFONT font;
    EGraphicsContext& context = GetGraphicsContext();
    OVPU first = entry.notesRight + uDotFirstOffset;
    if (single && entry.IsUpstem() && entry.duration < kQuarterNote) {
        context.font.SetFont(kFontFlags);
        first = entry.hpos + notehead_width + context.EGC_CharWidthOVPU(FLGUP) + uDotUpFlagOffset;
    }
    context.font.SetFont(kFontDots);

    EOBJDATA all;
    all.StartOrvenaObject(kObjectDots);
    const OVPU half_space = to_ovpu(entry.lineSpacing) / 2;
    for (int note = entry.numNotes; note-- > 0;) {
        EOBJDATA own;
        own.StartOrvenaObject(kObjectNoteDots);
        OVPU y = entry.staffBase + entry.noteOffsets[note];
        if (entry.GetStaffLocation(int16_t(note)) <= kOnOutsideLine) y += half_space;
        OVPU x = first + GState::CurGState.music_left;
        for (int i = 0; i < count; ++i)
            x = context.EGC_CharOVPU(MusicSymbols[kSymbolDot], x, y + uDotLift) + uDOTOFFSET;
        own.EndOrvenaObject();
        drawn.dot[note] = own.GetBoundRect();
    }
    all.EndOrvenaObject();
    drawn.dots = all.GetBoundRect();
}
