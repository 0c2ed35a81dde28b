#pragma once

#include <array>
#include <map>
#include <optional>

#include "engine/store/tables/record_manager.h"

// Records that linked parts have for themselves, wholly or in part.

// Forgets the copies of all parts but these and the score.
template <class Copies>
void EraseOtherParts(std::map<int16_t, Copies>& copies, std::span<const int16_t> parts) {
    std::erase_if(copies, [parts](const auto& copy) {
        return copy.first && std::ranges::find(parts, copy.first) == parts.end();
    });
}

// Each part has records of its own; none sees those of another one or of the score.
template <int kSize>
class SeparateRecords : public RecordManager<kSize> {
public:
    SeparateRecords(UndoTransactionList& history, int16_t tag) : history_(history), tag_(tag) {}

    const RecordTable<kSize>& rows() const override { return seen().rows(); }
    int count(uint32_t number) const override { return seen().count(number); }
    int load(uint32_t number, int first, int n, void* records) const override {
        return seen().load(number, first, n, records);
    }

    bool save(uint32_t number, int inci, const void* record) override {
        return changed().save(number, inci, record);
    }
    bool insert(uint32_t number, int inci, const void* record) override {
        return changed().insert(number, inci, record);
    }
    bool erase(uint32_t number, int first, int n) override { return changed().erase(number, first, n); }
    bool replace(uint32_t number, const void* records, int n) override {
        return changed().replace(number, records, n);
    }

    void restore(const RecordAddress& record, RecordImage image) override {
        make(record.part).restore(record.number, record.inci, image);
    }

    bool next_block(uint32_t& number, int16_t& part, RecordBlock& block) const override;
    void take_block(uint32_t number, int16_t part, const RecordBlock& block) override {
        if (block.mask.empty()) make(part).replace_from(number, 0, block.data);
    }
    void keep_parts(std::span<const int16_t> parts) override { EraseOtherParts(copies_, parts); }
    void delete_part(int16_t part) override {
        if (const auto copy = copies_.find(part); copy != copies_.end()) copy->second.erase_all();
    }

    std::vector<RecordSet<kSize>*> sets() override {
        std::vector<RecordSet<kSize>*> sets;
        for (auto& [part, copy] : copies_) sets.push_back(&copy);
        return sets;
    }

    StoreFigures figures() const override {
        StoreFigures figures;
        for (const auto& [part, copy] : copies_) figures += copy.rows().figures();
        return figures;
    }

private:
    const RecordSet<kSize>& seen() const {
        const auto copy = copies_.find(CurrOrvenaDocClass::CurrentOrvenaPart);
        return copy != copies_.end() ? copy->second : none_;
    }
    RecordSet<kSize>& changed() { return make(CurrOrvenaDocClass::CurrentOrvenaPart); }
    RecordSet<kSize>& make(int16_t part) {
        return copies_.try_emplace(part, history_, tag_, part).first->second;
    }

    UndoTransactionList& history_;
    int16_t tag_;
    std::map<int16_t, RecordSet<kSize>> copies_;  // of parts that have some, and of the score
    const RecordSet<kSize> none_{history_, tag_};
};

// Parts see the score's records, except for the bits that they have set themselves: those that are 1 in the
// part's mask of the record. All others go to the score when a part saves a record.
//
// The score says which records there are. A part has copies only of those that have a mask, and of records
// before them; copies and masks are equally many.
template <int kSize>
class LinkedRecords : public RecordManager<kSize> {
public:
    LinkedRecords(UndoTransactionList& history, int16_t tag)
        : history_(history), tag_(tag), score_(history, tag) {}

    const RecordTable<kSize>& rows() const override { return score_.rows(); }
    int count(uint32_t number) const override { return score_.count(number); }
    int load(uint32_t number, int first, int n, void* records) const override;

    bool save(uint32_t number, int inci, const void* record) override;
    bool insert(uint32_t number, int inci, const void* record) override;
    bool erase(uint32_t number, int first, int n) override;
    bool replace(uint32_t number, const void* records, int n) override;
    int copy(uint32_t from, int first, int n, uint32_t to, int at) override;

    bool load_mask(uint32_t number, int inci, void* mask) const override {
        const Own* own = seen();
        return own && own->masks.load(number, inci, 1, mask);
    }
    bool save_mask(uint32_t number, int inci, const void* mask) override;

    void restore(const RecordAddress& record, RecordImage image) override {
        RecordSet<kSize>* set = &score_;
        if (record.part) set = record.mask ? &make(record.part).masks : &make(record.part).records;
        set->restore(record.number, record.inci, image);
    }

    bool next_block(uint32_t& number, int16_t& part, RecordBlock& block) const override;
    void take_block(uint32_t number, int16_t part, const RecordBlock& block) override;
    void keep_parts(std::span<const int16_t> parts) override { EraseOtherParts(parts_, parts); }
    void delete_part(int16_t part) override {
        const auto own = parts_.find(part);
        if (own == parts_.end()) return;
        own->second.records.erase_all();
        own->second.masks.erase_all();
    }

    std::vector<RecordSet<kSize>*> sets() override {
        std::vector<RecordSet<kSize>*> sets{&score_};
        for (auto& [part, own] : parts_) sets.insert(sets.end(), {&own.records, &own.masks});
        return sets;
    }

    StoreFigures figures() const override {
        StoreFigures figures = score_.rows().figures();
        for (const auto& [part, own] : parts_) {
            figures += own.records.rows().figures();
            figures += own.masks.rows().figures();
        }
        return figures;
    }

private:
    using Record = std::array<uint8_t, kSize>;
    struct Own {
        Own(UndoTransactionList& history, int16_t tag, int16_t part)
            : records(history, tag, part), masks(history, tag, part, true) {}
        RecordSet<kSize> records, masks;
    };

    // Bits that are 1 in the mask come from the first record.
    static void mix(const uint8_t* mask, const uint8_t* where_1, const uint8_t* where_0, uint8_t* out) {
        for (int i = 0; i < kSize; ++i) out[i] = (mask[i] & where_1[i]) | (~mask[i] & where_0[i]);
    }

    // None in the score, and for a part that has set nothing.
    const Own* seen() const {
        const int16_t part = CurrOrvenaDocClass::CurrentOrvenaPart;
        const auto own = part ? parts_.find(part) : parts_.end();
        return own != parts_.end() ? &own->second : nullptr;
    }
    Own* changed() { return const_cast<Own*>(seen()); }
    Own& make(int16_t part) { return parts_.try_emplace(part, history_, tag_, part).first->second; }

    UndoTransactionList& history_;
    int16_t tag_;
    RecordSet<kSize> score_;
    std::map<int16_t, Own> parts_;
};

template <int kSize>
bool SeparateRecords<kSize>::next_block(uint32_t& number, int16_t& part, RecordBlock& block) const {
    for (;;) {
        for (auto copy = copies_.upper_bound(part); copy != copies_.end(); ++copy)
            if (const auto* array = copy->second.rows().find(number)) {
                part = copy->first;
                block = {array->all(), {}};
                return true;
            }
        // No further part has this number: on to the next one that any part has.
        if (++number == 0) return false;
        std::optional<uint32_t> next;
        for (const auto& [of, copy] : copies_)
            if (const auto row = copy.rows().first_from(number))
                next = std::min(row.cmper, next.value_or(row.cmper));
        if (!next) return false;
        number = *next;
        part = -1;
    }
}

template <int kSize>
int LinkedRecords<kSize>::load(uint32_t number, int first, int n, void* records) const {
    const int loaded = score_.load(number, first, n, records);
    const Own* own = loaded ? seen() : nullptr;
    const auto* masks = own ? own->masks.rows().find(number) : nullptr;
    if (!masks) return loaded;
    const auto* copies = own->records.rows().find(number);
    auto* out = static_cast<uint8_t*>(records);
    for (int inci = first; inci < std::min(first + loaded, masks->size()); ++inci, out += kSize)
        mix(masks->at(inci), copies->at(inci), out, out);
    return loaded;
}

template <int kSize>
bool LinkedRecords<kSize>::save(uint32_t number, int inci, const void* record) {
    Own* own = changed();
    Record mask;
    if (!own || !own->masks.load(number, inci, 1, mask.data())) return score_.save(number, inci, record);
    Record given{}, score;
    if (record) std::memcpy(given.data(), record, kSize);
    score_.load(number, inci, 1, score.data());
    mix(mask.data(), score.data(), given.data(), score.data());
    const LoggedChange change(history_);
    own->records.save(number, inci, given.data());
    return score_.save(number, inci, score.data());
}

template <int kSize>
bool LinkedRecords<kSize>::save_mask(uint32_t number, int inci, const void* mask) {
    const int16_t part = CurrOrvenaDocClass::CurrentOrvenaPart;
    Record shown, wanted{}, old{};
    if (part <= 0 || !load(number, inci, 1, shown.data())) return false;
    if (mask) std::memcpy(wanted.data(), mask, kSize);
    load_mask(number, inci, old.data());
    if (wanted == old) return true;
    const LoggedChange change(history_);
    // What the part keeps from now on is what it has shown until now.
    Own& own = make(part);
    return own.records.save(number, inci, shown.data()) && own.masks.save(number, inci, wanted.data());
}

template <int kSize>
bool LinkedRecords<kSize>::insert(uint32_t number, int inci, const void* record) {
    if (inci < 0 || inci >= count(number)) return save(number, inci, record);
    const LoggedChange change(history_);
    if (!score_.insert(number, inci, record)) return false;
    for (auto& [part, own] : parts_)
        if (inci < own.masks.count(number)) {
            own.records.insert(number, inci, record);
            own.masks.insert(number, inci, nullptr);
        }
    return true;
}

template <int kSize>
bool LinkedRecords<kSize>::erase(uint32_t number, int first, int n) {
    const LoggedChange change(history_);
    if (!score_.erase(number, first, n)) return false;
    for (auto& [part, own] : parts_) {
        own.records.erase(number, first, n);
        own.masks.erase(number, first, n);
    }
    return true;
}

template <int kSize>
bool LinkedRecords<kSize>::replace(uint32_t number, const void* records, int n) {
    if (n < 0 || n > kMaxIncis) return false;
    const LoggedChange change(history_);
    erase(number, n, kMaxIncis);
    const auto* record = static_cast<const uint8_t*>(records);
    for (int inci = 0; inci < n; ++inci, record += kSize) save(number, inci, record);
    return true;
}

template <int kSize>
int LinkedRecords<kSize>::copy(uint32_t from, int first, int n, uint32_t to, int at) {
    const LoggedChange change(history_);
    Record record;
    int copied = 0;
    while (copied < n && score_.load(from, first + copied, 1, record.data()) &&
           score_.save(to, at + copied, record.data()))
        ++copied;
    for (auto& [part, own] : parts_) {
        const int stop = std::min(copied, std::max(own.masks.count(from) - first, own.masks.count(to) - at));
        for (int i = 0; i < stop; ++i)
            for (RecordSet<kSize>* set : {&own.records, &own.masks}) {
                record = {};
                set->load(from, first + i, 1, record.data());
                set->save(to, at + i, record.data());
            }
    }
    return copied;
}

template <int kSize>
bool LinkedRecords<kSize>::next_block(uint32_t& number, int16_t& part, RecordBlock& block) const {
    if (part >= 0) {
        for (auto own = parts_.upper_bound(part); own != parts_.end(); ++own)
            if (const auto* masks = own->second.masks.rows().find(number)) {
                part = own->first;
                block = {own->second.records.rows().find(number)->all(), masks->all()};
                return true;
            }
        if (++number == 0) return false;
    }
    const auto row = score_.rows().first_from(number);
    if (!row) return false;
    number = row.cmper;
    part = 0;
    block = {row.array->all(), {}};
    return true;
}

template <int kSize>
void LinkedRecords<kSize>::take_block(uint32_t number, int16_t part, const RecordBlock& block) {
    if (part == 0) {
        score_.replace_from(number, 0, block.data);
        return;
    }
    // The score has all records that any part has.
    const size_t shared = size_t(score_.count(number)) * kSize;
    if (block.data.size() > shared)
        score_.replace_from(number, int(shared / kSize), block.data.subspan(shared));
    Own& own = make(part);
    own.records.replace_from(number, 0, block.data);
    const std::vector<uint8_t> all_linked(block.mask.empty() ? block.data.size() : 0);
    own.masks.replace_from(number, 0, block.mask.empty() ? all_linked : block.mask);
}
