#pragma once

#include <span>

#include "engine/store/asks.h"
#include "engine/store/tables/record_table.h"
#include "engine/store/tags.h"
#include "engine/store/undo/undo_history.h"

inline void NoteRecordChange(int16_t tag, uint32_t number, int16_t part) {
    if (tag < kFirstDetailTag)
        NoteLayoutChange(LayoutChange::kOther, tag, static_cast<int32_t>(number), 0, part);
    else
        NoteLayoutChange(LayoutChange::kDetail, tag, number >> 16, number & 0xFFFF, part);
}

// One copy of a tag's records: the score's, a part's, or a part's link masks. Each change is logged for undo,
// marks the document changed and is told to the layout.
template <int kSize>
class RecordSet {
public:
    RecordSet(UndoTransactionList& history, int16_t tag, int16_t part = 0, bool mask = false)
        : history_(history), address_{.tag = tag, .part = part, .mask = mask} {}

    const RecordTable<kSize>& rows() const { return rows_; }

    int count(uint32_t number) const {
        const auto* array = rows_.find(number);
        return array ? array->size() : 0;
    }

    // Copies up to `n` records from `first` on; answers how many.
    int load(uint32_t number, int first, int n, void* records) const {
        const auto* array = rows_.find(number);
        if (!array || first < 0 || first >= array->size() || n <= 0) return 0;
        if (n == 1) {
            std::memcpy(records, array->at(first), kSize);
            return 1;
        }
        n = std::min(n, array->size() - first);
        std::memcpy(records, array->at(first), n * kSize);
        return n;
    }

    // Missing records before it are created as zeros. False when there can't be so many.
    bool save(uint32_t number, int inci, const void* record);
    // Puts a record before the one that has this inci; later ones move up.
    bool insert(uint32_t number, int inci, const void* record);
    // Deletes up to `n` records; later ones move down. False when there was none.
    bool erase(uint32_t number, int first, int n);
    // From `first` on, the number then holds these records and nothing else. A number without records is
    // gone.
    bool replace_from(uint32_t number, int first, std::span<const uint8_t> records);
    bool replace(uint32_t number, const void* records, int n) {
        return n >= 0 && replace_from(number, 0, {static_cast<const uint8_t*>(records), size_t(n) * kSize});
    }
    void erase_all() {
        const LoggedChange change(history_);
        while (const auto row = rows_.last_to(0xFFFFFFFF)) replace_from(row.cmper, 0, {});
    }

    // Puts a record back as it was, or takes it away; without logging.
    void restore(uint32_t number, int inci, RecordImage image);
    // For changes that are logged and told as a whole.
    RecordTable<kSize>& unlogged() { return rows_; }

private:
    void log(uint32_t number, int inci, RecordImage before, RecordImage after) {
        address_.number = number;
        address_.inci = static_cast<int16_t>(inci);
        history_.log(address_, before, after);
    }
    void tell(uint32_t number) {
        if (MarksDocumentChanged(address_.tag)) SetCurrentOrvenaDocumentDirtyFlag(kDocumentChanged);
        NoteRecordChange(address_.tag, number, address_.part);
    }

    RecordTable<kSize> rows_;
    UndoTransactionList& history_;
    RecordAddress address_;
};

template <int kSize>
bool RecordSet<kSize>::save(uint32_t number, int inci, const void* record) {
    if (inci < 0 || inci >= kMaxIncis) return false;
    uint8_t bytes[kSize] = {};
    if (record) std::memcpy(bytes, record, kSize);

    auto* array = rows_.find(number);
    const int count = array ? array->size() : 0;
    if (inci > count) {
        std::vector<uint8_t> filled((inci + 1 - count) * kSize);
        std::memcpy(&filled[filled.size() - kSize], bytes, kSize);
        return replace_from(number, count, filled);
    }
    if (inci == count) return replace_from(number, count, bytes);

    uint8_t* stored = array->at(inci);
    if (std::memcmp(stored, bytes, kSize) == 0) return true;
    const LoggedChange change(history_);
    log(number, inci, {stored, kSize}, bytes);
    std::memcpy(stored, bytes, kSize);
    tell(number);
    return true;
}

template <int kSize>
bool RecordSet<kSize>::insert(uint32_t number, int inci, const void* record) {
    const int count = this->count(number);
    if (inci < 0 || inci >= count) return save(number, inci, record);
    std::vector<uint8_t> tail((count - inci + 1) * kSize);
    if (record) std::memcpy(tail.data(), record, kSize);
    load(number, inci, count - inci, &tail[kSize]);
    return replace_from(number, inci, tail);
}

template <int kSize>
bool RecordSet<kSize>::erase(uint32_t number, int first, int n) {
    const int count = this->count(number);
    if (first < 0 || first >= count || n <= 0) return false;
    const int kept = std::max(count - first - n, 0);
    std::vector<uint8_t> tail(kept * kSize);
    load(number, first + n, kept, tail.data());
    return replace_from(number, first, tail);
}

template <int kSize>
bool RecordSet<kSize>::replace_from(uint32_t number, int first, std::span<const uint8_t> records) {
    const int after = first + static_cast<int>(records.size() / kSize);
    if (first < 0 || after > kMaxIncis) return false;
    const auto* old = rows_.find(number);
    const int before = old ? old->size() : 0;
    if (after == before &&
        (first == after || std::memcmp(old->at(first), records.data(), records.size()) == 0))
        return true;

    const LoggedChange change(history_);
    for (int inci = first; inci < std::max(before, after); ++inci)
        log(number, inci, inci < before ? RecordImage{old->at(inci), kSize} : RecordImage{},
            inci < after ? records.subspan((inci - first) * kSize, kSize) : RecordImage{});
    if (after == 0) {
        rows_.remove(number);
    } else {
        auto& array = rows_.make(number);
        array.resize(after);
        if (first < after) std::memcpy(array.at(first), records.data(), records.size());
    }
    tell(number);
    return true;
}

// The records of a number have no gaps, so steps create and delete at their end only. Played in ascending
// order, a record that goes takes all after it along, and a record that comes finds the one before it.
template <int kSize>
void RecordSet<kSize>::restore(uint32_t number, int inci, RecordImage image) {
    NoteRecordChange(address_.tag, number, address_.part);
    if (image.data()) {
        auto& array = rows_.make(number);
        if (inci >= array.size()) array.resize(inci + 1);
        std::memcpy(array.at(inci), image.data(), std::min<size_t>(image.size(), kSize));
    } else if (auto* array = rows_.find(number); array && inci < array->size()) {
        if (inci == 0)
            rows_.remove(number);
        else
            array->resize(inci);
    }
}
