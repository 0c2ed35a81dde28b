#include "engine/score/pickup.h"

#include <algorithm>

#include "engine/score/measure.h"
#include "engine/store/option_variables.h"

ODU GetPickupValue(int16_t measure) { return measure == 1 ? gFirstBarPickup : ODU(0); }

ODU GetMeasureStart(int16_t measure) {
    const ODU pickup = GetPickupValue(measure);
    if (pickup <= 0) return 0;
    const ODU duration = MSPEC(measure).GetMeasureDuration();
    return pickup < duration ? duration - pickup : ODU(0);
}

void SetPickupValue(int32_t value) { gFirstBarPickup = ODU(std::clamp(value, 0, INT16_MAX + 0)); }
