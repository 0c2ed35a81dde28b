#include "engine/score/entries/layer_walk.h"

#include <algorithm>

#include "engine/score/entries/entry_chain.h"
#include "engine/score/frames/frame.h"
#include "engine/score/measures/measure.h"

std::vector<HENTRY> EntriesOfLayer(int16_t staff, int16_t measure, int16_t layer) {
    std::vector<HENTRY> entries;
    int32_t first = 0, last = 0;
    if (!GetFramesEntryBounds(staff, measure, layer, first, last)) return entries;
    for (EntryWalk walk(first, last); walk.next();) entries.push_back(walk.entry);
    return entries;
}

LayerWalk::LayerWalk(int16_t staff, int16_t layer, EntryPlace from, int direction)
    : measure(from.measure), staff_(staff), layer_(layer), forward_(direction > 0) {
    load();
    if (from.entry) left_.erase(std::ranges::find(left_, from.entry, &HENTRY::entnum), left_.end());
}

void LayerWalk::load() {
    left_ = EntriesOfLayer(staff_, measure, layer_);
    if (forward_) std::ranges::reverse(left_);
}

bool LayerWalk::next() {
    while (left_.empty()) {
        const auto neighbour = int16_t(measure + (forward_ ? 1 : -1));
        if (!MSPEC::Exist(neighbour)) return false;
        measure = neighbour;
        load();
    }
    entry = left_.back();
    left_.pop_back();
    return true;
}
