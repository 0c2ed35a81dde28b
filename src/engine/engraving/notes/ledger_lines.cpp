#include "engine/engraving/notes/noteheads.h"
#include "engine/graphics/contexts/context.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/store/options/option_variables.h"

void doledg(int16_t lines, OVPU staff_line, OVPU step, OVPU x, OVPU width) {
    if (lines <= 0 || DefLegerlineWidth == 0) return;
    const SAVEPEN pen;
    EGraphicsContext& context = GetGraphicsContext();
    context.CreateOrvenaPen(kPenWithFont, DefLegerlineWidth);
    const OVPU left = x - DefLegerFrontLength, right = x + width + DefLegerBackLength;
    for (int i = 1; i <= lines; ++i)
        context.EGC_Line(left, staff_line + i * step, right, staff_line + i * step);
}
