#include "engine/score/pickup.h"

#include <algorithm>

#include "engine/score/asks.h"
#include "engine/score/measure.h"

ODU GetPickupValue(int16_t measure) { return measure == 1 ? ODU(gFirstBarPickup) : ODU(0); }

ODU GetMeasureStart(int16_t measure) {
    const ODU pickup = GetPickupValue(measure);
    if (pickup <= 0) return 0;
    const ODU duration = MSPEC(measure).GetMeasureDuration();
    return pickup < duration ? duration - pickup : ODU(0);
}

void SetPickupValue(int32_t value) { gFirstBarPickup = int16_t(std::clamp(value, 0, INT16_MAX + 0)); }
