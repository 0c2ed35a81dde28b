#include "engine/score/whole_records.h"

#include "engine/store/tables/entry_details.h"
#include "engine/store/tables/others.h"

namespace {

// The calls of the store for both kinds.
eDetailKey key_of(int16_t tag, int32_t entry, int inci) { return eDetailKey::of_entry(tag, entry, inci); }
eOtherKey key_of(int16_t tag, int16_t cmper, int inci) { return {tag, uint16_t(cmper), int16_t(inci)}; }

int count_incis(int16_t tag, int32_t entry) { return CountEntryDetailIncis(tag, entry); }
int count_incis(int16_t tag, int16_t cmper) { return CountOtherIncis(tag, uint16_t(cmper)); }

bool load_inci(const eDetailKey& key, DETAILBLOCK* inci) {
    return LoadEntryDetail(key.tag, key.GetEntryNumber(), key.inci, inci);
}
bool load_inci(const eOtherKey& key, OTHERBLOCK* inci) { return LoadOther(key, inci); }
bool save_inci(const eDetailKey& key, const DETAILBLOCK* inci) {
    return SaveEntryDetail(key.tag, key.GetEntryNumber(), key.inci, inci);
}
bool save_inci(const eOtherKey& key, const OTHERBLOCK* inci) {
    return SaveOther(key.tag, key.cmper, key.inci, inci);
}
void erase_inci(const eDetailKey& key) { DeleteEntryDetail(key.tag, key.GetEntryNumber(), key.inci); }
void erase_inci(const eOtherKey& key) { DeleteOther(key.tag, key.cmper, key.inci); }

bool sweep_incis(eDetailKey& key, bool forward) { return key.SweepEntryDetails(key.tag, 0, forward); }
bool sweep_incis(eOtherKey& key, bool forward) { return key.SweepOthers(key.tag, 0, forward); }
int32_t number_of(const eDetailKey& key) { return key.GetEntryNumber(); }
int16_t number_of(const eOtherKey& key) { return int16_t(key.cmper); }

template <class Key>
using Block = std::conditional_t<std::is_same_v<Key, eDetailKey>, DETAILBLOCK, OTHERBLOCK>;

}  // namespace

template <class Number>
typename WholeRecords<Number>::Key WholeRecords<Number>::key(Number number, int16_t index) const {
    return key_of(tag, number, index * incis);
}

template <class Number>
int16_t WholeRecords<Number>::count(Number number) const {
    return number > 0 ? int16_t(count_incis(tag, number) / incis) : int16_t(0);
}

template <class Number>
bool WholeRecords<Number>::exists(Number number, int16_t index) const {
    return index >= 0 && index < count(number);
}

template <class Number>
bool WholeRecords<Number>::load(Number number, int16_t index, void* record) const {
    if (!exists(number, index)) return false;
    auto* const blocks = static_cast<Block<Key>*>(record);
    for (int i = 0; i < incis; ++i)
        if (!load_inci(key_of(tag, number, index * incis + i), blocks + i)) return false;
    return true;
}

template <class Number>
int16_t WholeRecords<Number>::save(Number number, int16_t index, const void* record) const {
    if (number <= 0) return -1;
    if (index < 0) index = count(number);
    const auto* const blocks = static_cast<const Block<Key>*>(record);
    for (int i = 0; i < incis; ++i)
        if (!save_inci(key_of(tag, number, index * incis + i), blocks + i)) return -1;
    return index;
}

template <class Number>
bool WholeRecords<Number>::erase(Number number, int16_t index) const {
    if (!exists(number, index)) return false;
    for (int i = incis; i-- > 0;) erase_inci(key_of(tag, number, index * incis + i));
    return true;
}

template <class Number>
bool WholeRecords<Number>::sweep(Number& number, int16_t& index, bool forward) const {
    constexpr Number kLast = Number(-1);
    Key at = number    ? key_of(tag, number, index * incis + (forward ? incis - 1 : 0))
             : forward ? key_of(tag, number, kAfterLastInci)
                       : key_of(tag, kLast, kAfterLastInci);
    const bool found = sweep_incis(at, forward);
    number = found ? number_of(at) : Number(0);
    index = found ? int16_t(at.inci / incis) : int16_t(0);
    return found;
}

template <class Number>
bool WholeRecords<Number>::sweep(Number& number, bool forward) const {
    int16_t index = forward ? int16_t(kMaxIncis / incis) : int16_t(0);
    return sweep(number, index, forward);
}

template struct WholeRecords<int32_t>;
template struct WholeRecords<int16_t>;
