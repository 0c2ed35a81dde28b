#include "app/tools/nudges.h"

#include "app/shell/life/program_options.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/contexts/scaling.h"
#include "platform/event.h"

namespace {

const GState& state() { return GState::CurGState; }

// What rounding has made nothing of goes one unit the way that was asked for.
template <class Length>
Length AtLeastOne(Length converted, int32_t asked) {
    return converted != 0 ? converted : Length((asked > 0) - (asked < 0));
}

}  // namespace

bool EDELTA::ComputeEDeltas(int32_t dots_right, int32_t dots_down) {
    const OFIX x = state().HFIXtoOFIX_X(HFIX(dots_right)), y = state().HFIXtoOFIX_Y(HFIX(-dots_down));
    fine = {AtLeastOne(x, dots_right), AtLeastOne(y, -dots_down)};
    right = x != 0 ? dots_right : state().OFIXtoHFIX_X(fine.x).value;
    down = y != 0 ? dots_down : -state().OFIXtoHFIX_Y(fine.y).value;
    return fine != OFIXPOINT();
}

EPOINT EDELTA::ToOVPU() const {
    return {AtLeastOne(to_ovpu(fine.x), fine.x.value), AtLeastOne(to_ovpu(fine.y), fine.y.value)};
}

KEYNUDGE::KEYNUDGE(int32_t key) {
    ComputeEDeltas(gPixelNudgeAmount * ((key == platform::kRightKey) - (key == platform::kLeftKey)),
                   gPixelNudgeAmount * ((key == platform::kDownKey) - (key == platform::kUpKey)));
}

bool KEYNUDGE::IsNudgeKey(int32_t key) { return key >= platform::kLeftKey && key <= platform::kDownKey; }

DUNIT SetHardwareNudgeX(DUNIT right, OVPU& x) {
    x = AtLeastOne(state().HUNITtoOVPU_X(right), right.value);
    return state().OVPUtoHUNIT_X(x);
}

DUNIT SetHardwareNudgeY(DUNIT down, OVPU& y) {
    y = AtLeastOne(state().HUNITtoOVPU_Y(-down), -down.value);
    return -state().OVPUtoHUNIT_Y(y);
}

EHPOINT DotOfArrow(int32_t key) {
    return {DUNIT((key == platform::kDownKey) - (key == platform::kUpKey)),
            DUNIT((key == platform::kRightKey) - (key == platform::kLeftKey))};
}

EPOINT DotsInStaff(EHPOINT dots, int32_t scale) {
    const ESCALING scaling(float(scale) / 100);
    EPOINT by;
    SetHardwareNudgeX(dots.h, by.x), SetHardwareNudgeY(dots.v, by.y);
    return by;
}
