#pragma once

#include <vector>

#include "engine/store/tables/details.h"
#include "engine/store/tables/others.h"

// All records of a number, as they lie there.
namespace conversion {

template <class Record = OTHERBLOCK>
std::vector<Record> records_of(int16_t tag, uint16_t cmper) {
    static_assert(sizeof(Record) == kOtherSize);
    std::vector<Record> records(size_t(CountOtherIncis(tag, cmper)));
    LoadOthersBlock(tag, cmper, 0, int16_t(records.size()), records.data());
    return records;
}
template <class Record>
bool save_records(int16_t tag, uint16_t cmper, const std::vector<Record>& records) {
    return SaveAllOthers(tag, cmper, records.data(), int(records.size()));
}

// Deletes the records that goes(record) names, and answers how many stay.
template <class Record, class Goes>
size_t erase_records(int16_t tag, uint16_t cmper, Goes goes) {
    std::vector<Record> records = records_of<Record>(tag, cmper);
    if (std::erase_if(records, goes) > 0) save_records(tag, cmper, records);
    return records.size();
}

// Calls change(record) for each record of a tag, and stores it.
template <class Record = OTHERBLOCK, class Change>
void change_others(int16_t tag, Change change) {
    for (eOtherKey key; key.SweepOthers(tag);) {
        Record record;
        LoadOther(key, &record);
        change(record);
        SaveOther(key.tag, key.cmper, key.inci, &record);
    }
}
template <class Record = DETAILBLOCK, class Change>
void change_details(int16_t tag, Change change) {
    for (eDetailKey key; key.SweepDetails(tag);) {
        Record record;
        LoadDetail(key, &record);
        change(record);
        SaveDetail(key.tag, key.cmper1, key.cmper2, key.inci, &record);
    }
}

// Numbers of lists that records name, while there are any. 0: none is free.
inline uint16_t free_number(int16_t tag, uint16_t most = INT16_MAX) {
    return GetNewOthersCmper(tag, 1, most, false);
}

// They get another tag and keep their numbers.
void move_details(int16_t from_tag, int16_t to_tag);

}  // namespace conversion
