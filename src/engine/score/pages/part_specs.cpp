#include "engine/score/pages/part_specs.h"

#include <algorithm>

#include "engine/score/marks/text_blocks.h"
#include "engine/store/current_document.h"
#include "engine/store/options/option_variables.h"

namespace {

// Of the current part, by slot; 0 for a staff in no group of several.
std::vector<int16_t> widest_groups(int slots) {
    std::vector<int16_t> groups(size_t(slots) + 1), spans(groups.size());
    for (int16_t id = 0, first, last; NEWGROUP::SweepGroups(kScoreStaves, id);) {
        if (!NEWGROUP(kScoreStaves, id).GetSlots(kScoreStaves, first, last)) continue;
        for (auto slot = size_t(first); slot <= size_t(last); ++slot)
            if (last - first > spans[slot]) groups[slot] = id, spans[slot] = int16_t(last - first);
    }
    return groups;
}

std::vector<KCPartNode> nodes_of_part(uint16_t part) {
    const StCurrentPart looking{int16_t(part)};
    IULIST staves;
    const int16_t slots = staves.Load(kScoreStaves);
    const std::vector<int16_t> groups = widest_groups(slots);
    std::vector<KCPartNode> nodes;
    for (int16_t slot = 1; slot <= slots; ++slot) {
        const int16_t id = groups[size_t(slot)];
        if (!id || id != groups[size_t(slot - 1)]) {
            nodes.emplace_back();
            if (id) nodes.back().groups.push_back({NEWGROUP(kScoreStaves, id), id});
        }
        nodes.back().staves.push_back(staves.GetInstFromIUSlot(slot));
    }
    return nodes;
}

// With their names.
void delete_groups(uint16_t part) {
    const StCurrentPart in_part{int16_t(part)};
    int16_t group = 0;
    for (uint16_t list = 0; NEWGROUP::SweepAllGroups(list, group);) NEWGROUP::DeleteGroup(list, group);
}

}  // namespace

void KCPartNode::AddStavesToIUList(IULIST& list) const {
    // The setting is also the room above the lines of a printed part, where less is enough.
    constexpr int16_t kClosest = -240;
    const OVPU apart(std::min(ExtractPartsInfo.staffSpacing, kClosest));
    for (const int16_t staff : staves) list.AddItem({.staff = staff, .separation = list.count() * apart});
}

std::vector<KCPartSpec> LoadLinkedPartSpecs(bool definitions_only) {
    std::vector<KCPartSpec> specs;
    for (uint16_t part = 0; KCPartDefinition::Sweep(part);) {
        KCPartSpec& spec = specs.emplace_back();
        spec.part = part;
        spec.LoadPartDefinition(part);
        if (!definitions_only) spec.nodes = nodes_of_part(part);
    }
    std::ranges::stable_sort(specs, {}, &KCPartSpec::order);
    return specs;
}

void RemovePart(uint16_t part) {
    if (part == 0) return;
    if (CurrOrvenaDocClass::CurrentOrvenaPart == int16_t(part)) SetCurrentOrvenaPart(0, true);
    KCPartDefinition definition;
    if (definition.LoadPartDefinition(part) && definition.name) DeleteTextBlock(definition.name);
    delete_groups(part);
    KCPartDefinition::Delete(part);
    RemoveAllOrvenaRecordsForPart(int16_t(part));
}

void RemoveAllParts() {
    for (uint16_t part = 0; KCPartDefinition::Sweep(part);) RemovePart(part);
}
