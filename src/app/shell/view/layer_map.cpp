#include "app/shell/view/layer_map.h"

#include "engine/graphics/contexts/context.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/score/frames/cells.h"
#include "engine/score/measures/measure.h"
#include "engine/score/staves/staff_slots.h"

void shell::draw_layer_map(uint16_t list, int16_t first_measure, OVPU width) {
    constexpr OVPU kSide = 30, kStep = 40;
    constexpr int16_t kUsedShade = 50, kEmptyShade = 100;
    const IULIST staves(list);
    OVPU x;
    for (int16_t measure = first_measure; x < width && MSPEC::Exist(measure); ++measure, x += kStep) {
        OVPU y;
        for (const INSTUSED& slot : staves) {
            y -= kStep;
            if (slot.GetIUTrackType() != kStaffTrack) continue;
            const bool used = GetLayerUsage(slot.staff, measure) != 0;
            GetGraphicsContext().EGC_Rectangle(ERECT{x, y + kSide, x + kSide, y}, OVPU(1), true,
                                               used ? kUsedShade : kEmptyShade);
        }
    }
}
