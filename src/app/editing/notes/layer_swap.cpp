#include "app/editing/notes/layer_swap.h"

#include <algorithm>

#include "app/editing/notes/entry_items.h"
#include "app/editing/notes/mirrors.h"
#include "app/editing/shape_transfer.h"
#include "engine/records/tags.h"
#include "engine/score/entries/entry_chain.h"
#include "engine/score/frames/cells.h"
#include "engine/score/frames/frame_records.h"
#include "engine/score/staves/staff_flags.h"
#include "engine/store/tables/others.h"

namespace {

constexpr int16_t kNone = -1;

// For each layer the one whose music it has afterwards.
using Sources = std::array<int16_t, kLayers>;

Sources sources_of(const LayerSwap& swap) {
    Sources sources;
    for (size_t layer = 0; layer < kLayers; ++layer)
        sources[layer] = swap.move && swap.targets[layer] ? kNone : int16_t(layer);
    for (size_t layer = 0; layer < kLayers; ++layer)
        if (swap.targets[layer]) sources.at(size_t(*swap.targets[layer])) = int16_t(layer);
    return sources;
}

uint16_t copy_of_mirror(uint16_t frame) {
    const uint16_t copy = GetNewOthersCmper(kFrameTag, 1, INT16_MAX, true);
    for (const int16_t tag : {kFrameTag, kFrameAttributesTag})
        if (copy) CopyOthers(tag, frame, copy);
    return copy;
}

// A frame goes to one layer, best its own; other layers that are to have its music get copies.
void swap_in_cell(int16_t staff, int16_t measure, const Sources& sources) {
    const GFHOLD old(staff, measure);
    const bool is_mirror = old.flags & kMirrorCell;
    const auto new_layer_of = [&](int16_t layer) {
        if (sources[size_t(layer)] == layer) return layer;
        const auto found = std::ranges::find(sources, layer);
        return found == sources.end() ? kNone : int16_t(found - sources.begin());
    };

    TGRAF leaving;
    GFHOLD cell = old;
    std::ranges::fill(cell.frames, 0);
    for (int16_t layer = 0; layer < kLayers; ++layer) {
        if (const int16_t to = new_layer_of(layer); to != kNone) {
            cell.frames[to] = old.frames[layer];
            if (to != layer && leaving.fetch_GHFRAME(staff, measure, layer)) leaving.ClipFrame();
        } else if (old.frames[layer]) {
            if (!is_mirror) DeleteFrameEntries(old.frames[layer]);
            DeleteFrameRecords(old.frames[layer]);
        }
    }
    for (int16_t layer = 0; is_mirror && layer < kLayers; ++layer)
        if (const int16_t from = sources[size_t(layer)];
            from != kNone && old.frames[from] && !cell.frames[layer])
            cell.frames[layer] = copy_of_mirror(old.frames[from]);
    if (!cell.CountLayers()) set_bits(cell.flags, kMirrorCell, false);
    cell.SaveGFHOLD(staff, measure);

    for (int16_t layer = 0; !is_mirror && layer < kLayers; ++layer) {
        const int16_t from = sources[size_t(layer)];
        if (from == kNone || from == layer || !old.frames[from]) continue;
        TGRAF frame;
        frame.fetch_GHFRAME(staff, measure, new_layer_of(from));
        if (new_layer_of(from) == layer)
            SaveFrame(frame, staff, measure, layer);
        else
            SaveCopyOfFrame(frame, {staff, measure, from}, {staff, measure, layer});
    }
}

}  // namespace

void swap_LAYERS(const TMXREGION& region, const LayerSwap& swap) {
    const SSEntryTransfer transfer;
    for (const int16_t staff : RegionStaves(region))
        for (const int16_t measure : RegionMeasures(region))
            if (staff != kTapTempoStaff && GFHOLD::ExistGFHOLD(staff, measure))
                swap_in_cell(staff, measure, sources_of(swap));
    DeleteMirrorsOfLostEntries();
}

bool LayerSwapDeletesMusic(const TMXREGION& region, const LayerSwap& swap) {
    const Sources sources = sources_of(swap);
    const uint16_t used = GetLayerUsageInRegion(region);
    for (int16_t layer = 0; layer < kLayers; ++layer)
        if (used >> layer & 1 && !std::ranges::count(sources, layer)) return true;
    return false;
}
