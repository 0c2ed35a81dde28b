#include "engine/engraving/signs/staff_lines.h"

#include "engine/graphics/contexts/context.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/contexts/paint.h"
#include "engine/score/staves/staff.h"
#include "engine/store/options/option_variables.h"

void DrawStaffLines(const STAFFSPEC_BASE& definition, OVPU left, OVPU right, OVPU reference) {
    const SAVEPEN pen;
    const AntialiasScope edges(GetAntiAliasStafflines());
    EGraphicsContext& context = GetGraphicsContext();
    context.CreateOrvenaPen(kPenWithDocument, DefStafflineWidth);
    for (int16_t i = 0; i < definition.CountStaffLines(); ++i) {
        const OFIX y = OFIX(reference) + definition.GetStaffLinePositionOFIX(i);
        context.EGC_Line(left, y, right, y);
    }
}

void DrawFiveLineStaff(OVPU top_line, OVPU left, OVPU right) {
    DrawStaffLines(STAFFSPEC(), left, right, top_line);
}
