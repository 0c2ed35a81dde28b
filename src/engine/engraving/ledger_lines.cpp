#include "engine/engraving/noteheads.h"
#include "engine/graphics/context.h"
#include "engine/graphics/gstate.h"
#include "engine/store/option_variables.h"

void doledg(int16_t lines, bool above, OVPU top_line, OVPU x, OVPU width, OVPU space, int16_t,
            const ORVENASTATE&) {
    if (DefLegerlineWidth == 0) return;
    const SAVEPEN pen;
    EGraphicsContext& context = GetGraphicsContext();
    context.CreateOrvenaPen(kPenWithFont, DefLegerlineWidth);
    const OVPU left = x - DefLegerFrontLength, right = x + width + DefLegerBackLength;
    for (int16_t i = 1; i <= lines; ++i) {
        const OVPU y = above ? top_line + i * space : top_line - (4 + i) * space;
        context.EGC_Line(left, y, right, y);
    }
}
