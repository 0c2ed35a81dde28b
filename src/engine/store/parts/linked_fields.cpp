#include "engine/store/parts/linked_fields.h"

#include <algorithm>
#include <cstring>
#include <stdexcept>
#include <vector>

#include "engine/store/current_document.h"
#include "engine/store/parts/link_masks.h"
#include "engine/store/record_kinds.h"
#include "engine/store/tables/details.h"
#include "engine/store/tables/others.h"

namespace {

// The calls for other records and for details, so that all below can be written once.
struct Others {
    using Record = OTHERBLOCK;
    eOtherKey key;

    Others at(int inci) const { return {{key.tag, key.cmper, int16_t(key.inci + inci)}}; }
    bool load(Record* record) const { return LoadOther(key, record); }
    bool load_mask(Record* mask) const { return LoadOtherMask(key, mask); }
    void save_mask(const Record* mask) const { SaveOtherMask(key, mask); }
    LINK_STATE state(const Record* ignore) const { return GetOtherLinkState(key, nullptr, ignore); }
    void set_state(const Record* mask, const Record* ignore) const { SetOtherLinkState(key, mask, ignore); }
};
struct Details {
    using Record = DETAILBLOCK;
    eDetailKey key;

    Details at(int inci) const { return {{key.tag, key.cmper1, key.cmper2, int16_t(key.inci + inci)}}; }
    bool load(Record* record) const { return LoadDetail(key, record); }
    bool load_mask(Record* mask) const { return LoadDetailMask(key, mask); }
    void save_mask(const Record* mask) const { SaveDetailMask(key, mask); }
    LINK_STATE state(const Record* ignore) const { return GetDetailLinkState(key, nullptr, ignore); }
    void set_state(const Record* mask, const Record* ignore) const { SetDetailLinkState(key, mask, ignore); }
};

using Fields = std::span<const LinkedFields>;

// Some bits of each inci that a record takes.
template <class Records>
using Bits = std::vector<typename Records::Record>;

template <class Records>
Bits<Records> no_bits(Fields fields) {
    const size_t last = std::ranges::max(fields, {}, &LinkedFields::last).last;
    return Bits<Records>(last / sizeof(typename Records::Record) + 1);
}

template <class Records>
uint16_t& word(Bits<Records>& bits, size_t place) {
    constexpr size_t kSize = sizeof(typename Records::Record);
    return bits[place / kSize].words[place % kSize / sizeof(uint16_t)];
}

template <class Visit>
void for_each_word(const LinkedFields& fields, Visit visit) {
    for (size_t place = fields.first; place <= fields.last; place += sizeof(uint16_t)) visit(place);
}

template <class Records>
Bits<Records> bits_of(Fields fields, LINK_ITEMS_TYPE items) {
    auto bits = no_bits<Records>(fields);
    for (const LinkedFields& some : fields)
        if (items == kLinkAll || items == some.items)
            for_each_word(some, [&](size_t place) { word<Records>(bits, place) |= some.bits; });
    return bits;
}

template <class Record>
Record inverted(Record bits) {
    for (uint16_t& word : bits.words) word = uint16_t(~word);
    return bits;
}

template <class Records>
void set_state(LINK_STATE state, const Records& records, Fields fields, LINK_ITEMS_TYPE items) {
    if (state != kLinked && state != kUnlinked) return;
    const auto bits = bits_of<Records>(fields, items);
    for (size_t inci = 0; inci < bits.size(); ++inci) {
        const auto ignore = inverted(bits[inci]);
        records.at(int(inci)).set_state(state == kLinked ? nullptr : &bits[inci], &ignore);
    }
}

template <class Records>
LINK_STATE get_state(const Records& records, Fields fields) {
    const auto bits = bits_of<Records>(fields, kLinkAll);
    LINK_STATE all = kNoLink;
    for (size_t inci = 0; inci < bits.size(); ++inci) {
        const auto ignore = inverted(bits[inci]);
        const LINK_STATE state = records.at(int(inci)).state(&ignore);
        if (state == kNoLink || state == all) continue;
        all = all == kNoLink ? state : kPartlyLinked;
    }
    return all;
}

template <class Records>
void unlink_changes(const Records& records, const void* changed, Fields fields, bool force,
                    LINK_ITEMS_TYPE items) {
    if (KindOf(records.key.tag).parts != Parts::kLinked)
        throw std::logic_error("parts can't differ in a record whose row lacks Parts::kLinked");
    if (CurrOrvenaDocClass::CurrentOrvenaPart == 0) {
        if (force) set_state(kUnlinked, records, fields, items);
        return;
    }
    if (force) return;
    auto stored = no_bits<Records>(fields), masks = stored;
    for (size_t inci = 0; inci < stored.size(); ++inci) {
        records.at(int(inci)).load(&stored[inci]);
        records.at(int(inci)).load_mask(&masks[inci]);
    }
    std::vector<int> groups;
    for (const LinkedFields& some : fields)
        for_each_word(some, [&](size_t place) {
            uint16_t now;
            std::memcpy(&now, static_cast<const uint8_t*>(changed) + place, sizeof now);
            if ((now ^ word<Records>(stored, place)) & some.bits) groups.push_back(some.group);
        });
    if (groups.empty()) return;
    for (const LinkedFields& some : fields)
        if (std::ranges::find(groups, some.group) != groups.end())
            for_each_word(some, [&](size_t place) { word<Records>(masks, place) |= some.bits; });
    for (size_t inci = 0; inci < masks.size(); ++inci) records.at(int(inci)).save_mask(&masks[inci]);
}

}  // namespace

void UnlinkChangedFields(const eOtherKey& key, const void* changed, Fields fields, bool force,
                         LINK_ITEMS_TYPE items) {
    unlink_changes(Others{key}, changed, fields, force, items);
}
void UnlinkChangedFields(const eDetailKey& key, const void* changed, Fields fields, bool force,
                         LINK_ITEMS_TYPE items) {
    unlink_changes(Details{key}, changed, fields, force, items);
}
LINK_STATE GetFieldsLinkState(const eOtherKey& key, Fields fields) { return get_state(Others{key}, fields); }
LINK_STATE GetFieldsLinkState(const eDetailKey& key, Fields fields) {
    return get_state(Details{key}, fields);
}
void SetFieldsLinkState(LINK_STATE state, const eOtherKey& key, Fields fields, LINK_ITEMS_TYPE items) {
    set_state(state, Others{key}, fields, items);
}
void SetFieldsLinkState(LINK_STATE state, const eDetailKey& key, Fields fields, LINK_ITEMS_TYPE items) {
    set_state(state, Details{key}, fields, items);
}
bool HasOwnField(const eOtherKey& key, size_t place, uint16_t bits) {
    const int inci = int(place / kOtherSize);
    OTHERBLOCK mask;
    Others{key}.at(inci).load_mask(&mask);
    return mask.words[place % kOtherSize / sizeof(uint16_t)] & bits;
}
