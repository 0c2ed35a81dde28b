#pragma once

#include <cstdint>
#include <set>
#include <span>
#include <vector>

#include "engine/layout/changes.h"

class EPage;

// A system that can stay, but for some of its staves and smart shapes.
struct StayingSystem {
    int16_t system = 0;
    std::set<int16_t> staves = {};
    std::set<uint16_t> shapes = {};
};

// The systems of a drawn page that needn't be drawn whole after these changes. When in doubt a system is left
// out. Whether they still stand where they stood is not looked at, nor which shapes have come or gone.
std::vector<StayingSystem> StayingSystems(const EPage& page, std::span<const RecordChange> changes);
