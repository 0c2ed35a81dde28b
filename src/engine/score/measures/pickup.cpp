#include "engine/score/measures/pickup.h"

#include <algorithm>

#include "engine/records/tags.h"
#include "engine/score/frames/cells.h"
#include "engine/score/frames/frame.h"
#include "engine/score/frames/frame_records.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/measure_numbers.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/store/current_document.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/options/options.h"
#include "engine/store/tables/others.h"

ODU GetPickupValue(int16_t measure) { return measure == 1 ? gFirstBarPickup : ODU(0); }

ODU GetMeasureStart(int16_t measure) {
    const ODU pickup = GetPickupValue(measure);
    if (pickup <= 0) return 0;
    const ODU duration = MSPEC(measure).GetMeasureDuration();
    return pickup < duration ? duration - pickup : ODU(0);
}

void SetPickupValue(int32_t value) { gFirstBarPickup = ODU(std::clamp(value, 0, INT16_MAX + 0)); }

void SetPickup(int32_t value) {
    SetPickupValue(value);
    UpdatePlaceHolders(gFirstBarPickup == 0);
    MeasNumbRegion first;
    if (first.LoadMeasNumbRegion(0)) {
        first.startMeas = gFirstBarPickup > 0 ? 2 : 1;
        first.SaveMeasNumbRegion(0);
    }
    PackGlobals();
}

void UpdatePlaceHolders(bool remove) {
    const StCurrentPart score(0);
    for (int16_t slot = 1; const int16_t staff = GetInstFromIUSlot(kScoreStaves, slot); ++slot)
        for (int16_t layer = 0; layer < kLayers; ++layer) {
            const uint16_t frame = fetch_CURFRAME(staff, 1, false, layer);
            FRAMESPEC record;
            if (!frame || !record.LoadFrameSpec(frame, 0)) continue;
            if (remove) {
                if (record.is_start_offset()) DeleteOther(kFrameTag, frame, 0);
            } else {
                TGRAF music;
                if (music.fetch_GHFRAME(staff, 1, layer))
                    music.SaveTGRAF(staff, 1, layer, nullptr, kLeaveTies, false, false, false);
            }
        }
}
