#include "engine/store/parts/link_masks.h"

#include <array>

#include "engine/store/document_store.h"
#include "engine/store/parts/part_definition.h"

namespace {

template <int kSize>
using MaskBytes = std::array<uint8_t, kSize>;

// A linked record as its manager knows it.
template <int kSize>
struct Place {
    RecordManager<kSize>* manager;  // none: there is no such record
    uint32_t number;
    int inci;

    bool load_mask(void* mask) const { return manager && manager->load_mask(number, inci, mask); }
    bool save_mask(const void* mask) const { return manager && manager->save_mask(number, inci, mask); }
};

Place<kOtherSize> place(const eOtherKey& key) {
    const eDocRec* store = FindCurrentStore();
    return {store ? store->others.find(key.tag) : nullptr, key.cmper, key.inci};
}
Place<kDetailSize> place(const eDetailKey& key) {
    const eDocRec* store = FindCurrentStore();
    return {store ? store->details.find(key.tag) : nullptr, uint32_t{key.cmper1} << 16 | key.cmper2,
            key.inci};
}

template <int kSize>
MaskBytes<kSize> bits(RecordIn<kSize> record) {
    MaskBytes<kSize> bits{};
    if (record.bytes) std::memcpy(bits.data(), record.bytes, kSize);
    return bits;
}

// The current part, or all linked parts when it is the score.
template <class Visit>
void visit_parts(Visit visit) {
    if (CurrOrvenaDocClass::CurrentOrvenaPart) return visit();
    for (int16_t part = 0; KCPartDefinition::Sweep(part);) {
        const StCurrentPart scope(part);
        visit();
    }
}

template <int kSize>
LINK_STATE get_mask_state(const Place<kSize>& place, RecordIn<kSize> with_pattern,
                          RecordIn<kSize> with_ignore) {
    const MaskBytes<kSize> pattern = bits(with_pattern), ignore = bits(with_ignore);
    const bool compares = std::ranges::any_of(ignore, [](uint8_t byte) { return byte != 0xFF; });
    if (!place.manager || place.inci >= place.manager->count(place.number) || !compares) return kNoLink;
    bool any_linked = false, any_unlinked = false;
    visit_parts([&] {
        MaskBytes<kSize> mask;
        if (!place.load_mask(mask.data())) {
            any_linked = true;
            return;
        }
        for (int i = 0; i < kSize; ++i) {
            const int compared = ~ignore[i] & 0xFF, unlike = (mask[i] ^ pattern[i]) & compared;
            any_linked |= unlike != compared;
            any_unlinked |= unlike != 0;
        }
    });
    return !any_unlinked ? kLinked : any_linked ? kPartlyLinked : kUnlinked;
}

template <int kSize>
void set_mask_state(const Place<kSize>& place, RecordIn<kSize> with_mask, RecordIn<kSize> with_ignore) {
    const MaskBytes<kSize> wanted = bits(with_mask), ignore = bits(with_ignore);
    if (!place.manager) return;
    const LoggedChange change(FindCurrentStore()->history);
    visit_parts([&] {
        MaskBytes<kSize> mask{};
        place.load_mask(mask.data());
        for (int i = 0; i < kSize; ++i) mask[i] = (mask[i] & ignore[i]) | (wanted[i] & ~ignore[i]);
        place.save_mask(mask.data());
    });
}

}  // namespace

bool LoadOtherMask(const eOtherKey& key, OtherOut mask) {
    std::memset(mask.bytes, 0, kOtherSize);
    return place(key).load_mask(mask.bytes);
}
bool LoadDetailMask(const eDetailKey& key, DetailOut mask) {
    std::memset(mask.bytes, 0, kDetailSize);
    return place(key).load_mask(mask.bytes);
}
bool SaveOtherMask(const eOtherKey& key, OtherIn mask) { return place(key).save_mask(mask.bytes); }
bool SaveDetailMask(const eDetailKey& key, DetailIn mask) { return place(key).save_mask(mask.bytes); }

LINK_STATE GetOtherLinkState(const eOtherKey& key, OtherIn pattern, OtherIn ignore) {
    return get_mask_state(place(key), pattern, ignore);
}
LINK_STATE GetDetailLinkState(const eDetailKey& key, DetailIn pattern, DetailIn ignore) {
    return get_mask_state(place(key), pattern, ignore);
}
void SetOtherLinkState(const eOtherKey& key, OtherIn mask, OtherIn ignore) {
    set_mask_state(place(key), mask, ignore);
}
void SetDetailLinkState(const eDetailKey& key, DetailIn mask, DetailIn ignore) {
    set_mask_state(place(key), mask, ignore);
}
