#include "engine/score/tuplets.h"

#include <algorithm>
#include <cstring>
#include <vector>

#include "engine/records/tags.h"
#include "engine/score/durations.h"
#include "engine/store/asks.h"
#include "engine/store/details.h"
#include "engine/store/entry_details.h"
#include "engine/store/linked_fields.h"

namespace {

constexpr int kIncis = 3;  // of one definition

// The ratio and the style are always the score's.
constexpr LinkedFields kLinkedFields[] = {
    {offsetof(TupletData, tupHorz), offsetof(TupletData, brackVert), 1},
    {offsetof(TupletData, leftHook), offsetof(TupletData, slope), 2},
    {offsetof(TupletData, tupFlags), offsetof(TupletData, tupFlags), 3, kLinkHiddenFlags, kTupletHidden},
};
eDetailKey key_of(int32_t entry, int16_t index) {
    return eDetailKey::of_entry(kTupletTag, entry, index * kIncis);
}

bool write(const TupletData& definition, int32_t entry, int16_t index) {
    DETAILBLOCK incis[kIncis];
    static_assert(sizeof incis == sizeof definition);
    std::memcpy(static_cast<void*>(incis), &definition, sizeof incis);
    for (int i = 0; i < kIncis; ++i)
        if (!SaveEntryDetail(kTupletTag, entry, int16_t(index * kIncis + i), &incis[i])) return false;
    return true;
}

}  // namespace

bool TUPLETDEF::LoadTupletDef(int32_t entry, int16_t index) {
    eDetailKey key;
    key.SetEntryNumber(entry);
    if (entry > 0 && index >= 0 &&
        LoadDetailsBlock(kTupletTag, key.cmper1, key.cmper2, int16_t(index * kIncis), kIncis, this) == kIncis)
        return true;
    ResetTuplet();
    return false;
}

int16_t TUPLETDEF::CreateTupletDef(int32_t entry) const {
    if (entry <= 0) return -1;
    const int16_t index = int16_t(CountEntryDetailIncis(kTupletTag, entry) / kIncis);
    if (!write(*this, entry, index)) return -1;
    TimeChanged(false, false);
    return index;
}

void TUPLETDEF::SaveTupletDef(int32_t entry, int16_t index, bool force, LINK_ITEMS_TYPE items) const {
    UnlinkChangedFields(key_of(entry, index), this, kLinkedFields, force, items);
    TUPLETDEF before;
    before.LoadTupletDef(entry, index);
    if (entry > 0 && index >= 0 && write(*this, entry, index) &&
        !(total() == before.total() && reference() == before.reference()))
        TimeChanged(false, false);
}

LINK_STATE TUPLETDEF::GetLinkState(int32_t entry, int16_t index) {
    return GetFieldsLinkState(key_of(entry, index), kLinkedFields);
}
void TUPLETDEF::SetLinkState(LINK_STATE state, int32_t entry, int16_t index, LINK_ITEMS_TYPE items) {
    SetFieldsLinkState(state, key_of(entry, index), kLinkedFields, items);
}

bool TUPLETDEF::DeleteTupletDef(int32_t entry, int16_t index) {
    if (!ExistTupletDef(entry, index)) return false;
    for (int i = kIncis; i-- > 0;) DeleteEntryDetail(kTupletTag, entry, int16_t(index * kIncis + i));
    TimeChanged(false, false);
    return true;
}
bool TUPLETDEF::DeleteTupletDefs(int32_t entry) {
    if (!DeleteEntryDetailsMultiple(kTupletTag, entry)) return false;
    TimeChanged(false, false);
    return true;
}

bool TUPLETDEF::SweepAll(int32_t& entry, int16_t& index, bool forward) {
    eDetailKey key;
    if (entry) {
        key.tag = kTupletTag;
        key.SetEntryNumber(entry);
        key.inci = int16_t(index * kIncis + (forward ? kIncis - 1 : 0));
    } else if (!forward) {
        key = {kTupletTag, 0xFFFF, 0xFFFF, kAfterLastInci};
    }
    if (!key.SweepEntryDetails(kTupletTag, 0, forward)) return false;
    entry = key.GetEntryNumber();
    index = int16_t(key.inci / kIncis);
    return true;
}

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

bool TUPLETDEF::ExistTupletDef(int32_t entry, int16_t index) {
    return entry > 0 && index >= 0 &&
           ExistEntryDetail(kTupletTag, entry, int16_t(index * kIncis + kIncis - 1));
}
