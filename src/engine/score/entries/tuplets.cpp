#include "engine/score/entries/tuplets.h"

#include <algorithm>
#include <vector>

#include "engine/records/tags.h"
#include "engine/score/entries/durations.h"
#include "engine/score/whole_records.h"
#include "engine/store/notices.h"
#include "engine/store/parts/linked_fields.h"
#include "engine/store/tables/entry_details.h"
#include "engine/utility/files/byte_order.h"

namespace {

constexpr EntryRecords kTuplets{kTupletTag, 3};

// The ratio and the style are always the score's.
constexpr LinkedFields kLinkedFieldsOfTuplets[] = {
    {offsetof(TupletData, tupHorz), offsetof(TupletData, brackVert), 1},
    {offsetof(TupletData, leftHook), offsetof(TupletData, slope), 2},
    {offsetof(TupletData, tupFlags), offsetof(TupletData, tupFlags), 3, kLinkHiddenFlags, kTupletHidden},
};

}  // namespace

bool TUPLETDEF::LoadTupletDef(int32_t entry, int16_t index) {
    if (kTuplets.load(entry, index, this)) return true;
    ResetTuplet();
    return false;
}

int16_t TUPLETDEF::CreateTupletDef(int32_t entry) const {
    const int16_t index = kTuplets.save(entry, -1, this);
    if (index >= 0) notices::times_changed(false);
    return index;
}

void TUPLETDEF::SaveTupletDef(int32_t entry, int16_t index, bool force, LINK_ITEMS_TYPE items) const {
    TUPLETDEF before;
    if (!before.LoadTupletDef(entry, index)) {
        CreateTupletDef(entry);
        return;
    }
    UnlinkChangedFields(kTuplets.key(entry, index), this, kLinkedFieldsOfTuplets, force, items);
    kTuplets.save(entry, index, this);
    if (total() != before.total() || reference() != before.reference()) notices::times_changed(false);
}

LINK_STATE TUPLETDEF::GetLinkState(int32_t entry, int16_t index) {
    return GetFieldsLinkState(kTuplets.key(entry, index), kLinkedFieldsOfTuplets);
}
void TUPLETDEF::SetLinkState(LINK_STATE state, int32_t entry, int16_t index, LINK_ITEMS_TYPE items) {
    SetFieldsLinkState(state, kTuplets.key(entry, index), kLinkedFieldsOfTuplets, items);
}

bool TUPLETDEF::ExistTupletDef(int32_t entry, int16_t index) { return kTuplets.exists(entry, index); }
bool TUPLETDEF::DeleteTupletDef(int32_t entry, int16_t index) {
    if (!kTuplets.erase(entry, index)) return false;
    notices::times_changed(false);
    return true;
}
bool TUPLETDEF::DeleteTupletDefs(int32_t entry) {
    if (!DeleteEntryDetailsMultiple(kTupletTag, entry)) return false;
    notices::times_changed(false);
    return true;
}
bool TUPLETDEF::SweepAll(int32_t& entry, int16_t& index, bool forward) {
    return kTuplets.sweep(entry, index, forward);
}
void TUPLETDEF::ReverseBytes() { reverse_words(*this); }

void TUPLETDEF::MakeTuplet(ODU nominal, ODU real) {
    if (nominal <= 0 || real <= 0) return;
    const auto unit_of = [](int32_t lengths) { return std::min(lengths & -lengths, kLongestNote.value); };
    int32_t unit = unit_of(nominal.value | real.value), real_unit = unit;
    if (std::max(nominal, real) / ODU(unit) > INT16_MAX) {
        unit = unit_of(nominal.value);
        real_unit = unit_of(real.value);
    }
    symbolicNum = uint16_t(nominal / ODU(unit));
    symbolicDur = int16_t(unit);
    refNum = uint16_t(real / ODU(real_unit));
    refDur = int16_t(real_unit);
}

int16_t LoadTupletList(int32_t entry, int16_t* indexes, int16_t most) {
    struct Found {
        int16_t index;
        ODU reference, total;
    };
    std::vector<Found> found;
    TUPLETDEF definition;
    for (int16_t i = 0; i < TUPLETDEF::kMostOnEntry && definition.LoadTupletDef(entry, i); ++i)
        found.push_back({i, definition.reference(), definition.total()});
    std::ranges::stable_sort(found, [](const Found& a, const Found& b) {
        return a.reference != b.reference ? a.reference > b.reference : a.total > b.total;
    });
    const int16_t count = std::min(int16_t(found.size()), most);
    for (int16_t i = 0; i < count; ++i) indexes[i] = found[size_t(i)].index;
    return count;
}
