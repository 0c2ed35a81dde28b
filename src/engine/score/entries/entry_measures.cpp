#include "engine/score/entries/entry_measures.h"

#include "engine/score/entries/entry_chain.h"
#include "engine/score/frames/cells.h"
#include "engine/score/frames/frame_records.h"
#include "engine/score/frames/layers.h"
#include "engine/score/measures/measure.h"

bool IsEntryInFrame(int16_t staff, int16_t measure, int16_t layer, int32_t entry) {
    const uint16_t frame = fetch_CURFRAME(staff, measure, false, layer);
    FRAMESPEC record;
    for (int16_t inci = 0; frame && record.LoadFrameSpec(frame, inci); ++inci) {
        if (record.is_start_offset()) continue;
        for (EntryWalk walk(record.firstEntry, record.lastEntry); walk.next();)
            if (walk.entry.entnum == entry) return true;
    }
    return false;
}

int16_t LayerOfEntry(int16_t staff, int16_t measure, int32_t entry) {
    for (int16_t layer = 1; layer < kLayers; ++layer)
        if (IsEntryInFrame(staff, measure, layer, entry)) return layer;
    return 0;
}

bool IsEntryInFrameRange(int16_t staff, int16_t& measure, int16_t layer, int direction, int32_t entry) {
    for (int16_t at = measure; at >= 1 && MSPEC::Exist(at); at += direction > 0 ? 1 : -1) {
        if (IsEntryInFrame(staff, at, layer, entry)) {
            measure = at;
            return true;
        }
        if (direction == 0) break;
    }
    return false;
}
