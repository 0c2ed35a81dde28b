#pragma once

#include <cstdint>
#include <vector>

#include "engine/score/staves/staff_groups.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/store/parts/part_definition.h"

// The linked parts of a document as one list, as dialogs show and change it.

struct KCPartNodeGroup {
    NEWGROUP group;
    int16_t id = 0;  // 0: not stored yet
};

// A lone staff of a part, or the staves of a group with that group.
struct KCPartNode {
    std::vector<KCPartNodeGroup> groups;
    std::vector<int16_t> staves;

    // At the end of a list whose staves stand as far apart as those of new parts.
    void AddStavesToIUList(IULIST& list) const;
};

struct KCPartSpec : KCPartDefinition {
    uint16_t part = 0;
    std::vector<KCPartNode> nodes;  // from the top down
};

// In their order, without the score. Of groups within one another only the widest makes a node.
std::vector<KCPartSpec> LoadLinkedPartSpecs(bool definitions_only);

// A linked part goes with all that it kept for itself; if it was current, the score is shown. Inside the
// caller's Edit.
void RemovePart(uint16_t part);
void RemoveAllParts();
