#pragma once

#include <algorithm>
#include <array>
#include <cstring>

#include "engine/records/tags.h"
#include "engine/store/current_document.h"
#include "engine/store/parts/part_definition.h"
#include "engine/store/record_kinds.h"
#include "engine/store/tables/details.h"
#include "engine/store/tables/others.h"

// Walks that hand out all records of a tag to be changed in place, and store those that were:
//
//     ChangeRecords<ChordAssign>(kChordTag, kRecordsInARow, [](ChordAssign& chord) { chord.suffix = 0; });
//
// The function may take the key of the record's first inci as well. It must not add or delete any of the tag.
// What each linked part has for itself is visited in each of them.

enum RecordsOfANumber {
    kFirstRecordOnly,  // what follows it is something else
    kRecordsInARow,
};

namespace libraries {

inline bool next_record(eOtherKey& key, int16_t tag) { return key.SweepOthers(tag); }
inline bool next_record(eDetailKey& key, int16_t tag) { return key.SweepDetails(tag); }

inline int load_incis(const eOtherKey& key, int count, OTHERBLOCK* incis) {
    return LoadOthersBlock(key.tag, key.cmper, key.inci, int16_t(count), incis);
}
inline int load_incis(const eDetailKey& key, int count, DETAILBLOCK* incis) {
    return LoadDetailsBlock(key.tag, key.cmper1, key.cmper2, key.inci, int16_t(count), incis);
}

inline void save_inci(const eOtherKey& key, int offset, const OTHERBLOCK& inci) {
    SaveOther(key.tag, key.cmper, int16_t(key.inci + offset), &inci);
}
inline void save_inci(const eDetailKey& key, int offset, const DETAILBLOCK& inci) {
    SaveDetail(key.tag, key.cmper1, key.cmper2, int16_t(key.inci + offset), &inci);
}

// A record that older documents have in fewer incis is filled up with zeros, and stays as short.
template <class Record, class Key, class Block, class Change>
void change_in_current_part(int16_t tag, RecordsOfANumber which, Change& change) {
    static_assert(std::is_trivially_copyable_v<Record>);
    constexpr int kIncis = (sizeof(Record) + sizeof(Block) - 1) / sizeof(Block);
    Record record;
    for (Key key; next_record(key, tag);) {
        std::array<Block, kIncis> incis;
        const int stored = load_incis(key, kIncis, incis.data());
        std::memcpy(static_cast<void*>(&record), incis.data(), sizeof record);
        if constexpr (requires { change(record, key); }) {
            change(record, key);
        } else {
            change(record);
        }
        if (std::memcmp(&record, incis.data(), sizeof record)) {
            std::memcpy(static_cast<void*>(incis.data()), &record, sizeof record);
            for (int inci = 0; inci < stored; ++inci) save_inci(key, inci, incis[size_t(inci)]);
        }
        key.inci = which == kFirstRecordOnly ? kAfterLastInci
                                             : int16_t(std::min<int>(key.inci + kIncis - 1, kAfterLastInci));
    }
}

template <class Record, class Key, class Block, class Change>
void change_in_all_parts(int16_t tag, RecordsOfANumber which, Change& change) {
    {
        const StCurrentPart score(0);
        change_in_current_part<Record, Key, Block>(tag, which, change);
    }
    if (KindOf(tag).parts != Parts::kSeparate) return;
    for (int16_t part = 0; KCPartDefinition::Sweep(part);) {
        const StCurrentPart linked(part);
        change_in_current_part<Record, Key, Block>(tag, which, change);
    }
}

}  // namespace libraries

template <class Record, class Change>
void ChangeRecords(OtherTag tag, RecordsOfANumber which, Change change) {
    libraries::change_in_all_parts<Record, eOtherKey, OTHERBLOCK>(tag, which, change);
}

template <class Record, class Change>
void ChangeRecords(DetailTag tag, RecordsOfANumber which, Change change) {
    libraries::change_in_all_parts<Record, eDetailKey, DETAILBLOCK>(tag, which, change);
}
