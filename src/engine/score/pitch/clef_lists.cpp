#include <algorithm>
#include <set>
#include <vector>

#include "engine/records/tags.h"
#include "engine/score/frames/cells.h"
#include "engine/store/tables/others.h"

namespace {

std::vector<CLEFENUM> load_list(uint16_t list) {
    std::vector<CLEFENUM> changes(size_t(CountOtherIncis(kClefListTag, list)));
    LoadOthersBlock(kClefListTag, list, 0, int16_t(changes.size()), changes.data());
    return changes;
}

// Whether the cell's list is its own, and there. `owned` gathers the lists of the cells before it.
bool repair_cell(int16_t staff, int16_t measure, std::set<int16_t>& owned, bool repair) {
    GFHOLD cell(staff, measure);
    if (!(cell.flags & kCellHasClefList) || (cell.TestClefList() && owned.insert(cell.clef).second))
        return false;
    if (!repair) return true;
    const uint16_t own = cell.TestClefList() ? GetNewOthersCmper(kClefListTag, 1, 65533, true) : uint16_t(0);
    if (own) {
        CopyOthers(kClefListTag, uint16_t(cell.clef), own);
        cell.clef = int16_t(own);
        owned.insert(cell.clef);
    } else {
        cell.clef = GetCurrentClef(staff, int16_t(measure - 1), ODU::max());
        set_bits(cell.flags, kCellHasClefList, false);
    }
    cell.SaveGFHOLD(staff, measure);
    return true;
}

}  // namespace

void SortClefList(uint16_t list, bool drop_repeats) {
    std::vector<CLEFENUM> changes = load_list(list);
    if (changes.empty()) return;
    std::ranges::stable_sort(changes, {}, &CLEFENUM::position);
    std::vector<CLEFENUM> sorted;
    for (const CLEFENUM& change : changes) {
        if (!sorted.empty() && sorted.back().position == change.position) sorted.pop_back();
        if (!drop_repeats || sorted.empty() || sorted.back().clef != change.clef) sorted.push_back(change);
    }
    sorted[0].position = 0;
    SaveAllOthers(kClefListTag, list, sorted.data(), int(sorted.size()));
}

int16_t GFHOLD::CheckClefCorruption(bool repair) {
    std::set<int16_t> owned;
    int16_t damaged = 0;
    for (int16_t staff = 0, measure = 0; SweepGFHOLD(staff, measure);)
        damaged += repair_cell(staff, measure, owned, repair);
    return damaged;
}
