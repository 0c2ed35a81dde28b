#include "engine/score/tuplets.h"

#include <cstring>

#include "engine/records/tags.h"
#include "engine/store/asks.h"
#include "engine/store/details.h"
#include "engine/store/entry_details.h"

namespace {

constexpr int kIncis = 3;  // of one definition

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
    DETAILBLOCK incis[kIncis];
    static_assert(sizeof incis == sizeof(TupletData));
    std::memcpy(static_cast<void*>(incis), static_cast<const TupletData*>(this), sizeof incis);
    const int16_t index = int16_t(CountEntryDetailIncis(kTupletTag, entry) / kIncis);
    for (int i = 0; i < kIncis; ++i)
        if (!SaveEntryDetail(kTupletTag, entry, int16_t(index * kIncis + i), &incis[i])) return -1;
    TimeChanged(false, false);
    return index;
}

bool TUPLETDEF::ExistTupletDef(int32_t entry, int16_t index) {
    return entry > 0 && index >= 0 &&
           ExistEntryDetail(kTupletTag, entry, int16_t(index * kIncis + kIncis - 1));
}
