#include "engine/layout/passes/staff_preview.h"

#include "engine/engraving/signs/staff_lines.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/contexts/scaling.h"
#include "engine/layout/passes/barlines.h"
#include "engine/score/staves/staff.h"
#include "engine/store/options/option_variables.h"

DUNIT TamsorStaff(DUNIT top, DUNIT bottom, DUNIT left, DUNIT right) {
    const GState& state = GState::CurGState;
    const DUNIT top_line = bottom == 0 ? top : (top + bottom) / 2 - 2 * state.OVPUtoHUNIT_Y(kStaffSpace);
    const ERECT box = state.EHRECTtoERECT({top_line, left, top_line, right});
    DrawFiveLineStaff(box.top, box.left, box.right);
    return top_line;
}

void DrawStaffFrame(const EHRECT& place, uint16_t parts, DUNIT top_line, const EKeySig* key,
                    const TIMESIG* metre, int16_t percent) {
    const GrafGlobals at_origin;
    const ESCALING scaling(percent);
    const GState& state = GState::CurGState;
    const STAFFSPEC staff;
    const ERECT box = state.EHRECTtoERECT(place);
    const OVPU height = staff.GetStaffHeightOVPU(100);
    const OVPU y =
        top_line != 0 ? state.DUNITtoOVPU_Y(place.top + top_line) : (box.top + box.bottom + height) / 2;

    if (parts & kFrameLines) DrawFiveLineStaff(y, box.left, box.right);
    if (parts & kFrameBarlines)
        for (const OVPU x : {box.left, box.right - to_ovpu(DefBarlineWidth)})
            drawbarline(kNormalBarline, x, y, y - height, 0, kDrawSign);
    const int16_t clef = uDEFCLEF >= 0 && uDEFCLEF < kClefs ? uDEFCLEF : int16_t(0);
    OVPU x = box.left + OVPU(DefMusSepar.beforeClef);
    if (parts & kFrameClef)
        x = drawclef(ClefChart[size_t(clef)], x, y, 100, 0, kDrawSign) + OVPU(DefMusSepar.afterClef);
    if (key) x = DrawKeySignature(*key, x, y, clef, staff, nullptr, kDrawSign);
    if (metre) DrawTimeSig(*metre, x, y, staff, kDrawSign);
}
