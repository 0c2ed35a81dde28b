#pragma once

#include <compare>
#include <vector>

#include "engine/store/tables/entries.h"

// An entry, and the measure that it stands in.
struct EntryPlace {
    int16_t measure = 0;
    int32_t entry = 0;
    auto operator<=>(const EntryPlace&) const = default;
};

// What a staff's layer has in a measure. Mirrors don't count.
std::vector<HENTRY> EntriesOfLayer(int16_t staff, int16_t measure, int16_t layer);

// Walks through the entries of a staff's layer, from behind one on or, backwards, from the one before it. It
// goes past measures where the layer is silent, which break the chain of entries.
//
//     for (LayerWalk walk(staff, layer, from, 1); walk.next();) use(walk.measure, walk.entry);
class LayerWalk {
public:
    // From entry 0 on, all of the measure's entries are still to come.
    LayerWalk(int16_t staff, int16_t layer, EntryPlace from, int direction);
    bool next();

    EntryPlace place() const { return {measure, entry.entnum}; }
    int16_t measure;
    HENTRY entry;

private:
    void load();

    int16_t staff_, layer_;
    bool forward_;
    std::vector<HENTRY> left_;  // of the measure, the next one last
};
