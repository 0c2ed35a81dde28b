#pragma once

#include <memory>

#include "engine/store/tables/record_set.h"

// What one part of the score keeps under a number, as documents have it on disk. Linked parts have a mask as
// long as the data.
struct RecordBlock {
    std::span<const uint8_t> data, mask;
};

// All records of one tag. How they relate to the linked parts of the score is the subclass's affair: reads
// answer what the current part sees, changes are made as from there.
template <int kSize>
class RecordManager {
public:
    virtual ~RecordManager() = default;

    // What sweeps, counts of numbers and searches for free numbers go by.
    virtual const RecordTable<kSize>& rows() const = 0;
    virtual int count(uint32_t number) const = 0;
    virtual int load(uint32_t number, int first, int n, void* records) const = 0;

    virtual bool save(uint32_t number, int inci, const void* record) = 0;
    // Puts a record before the one that has this inci; later ones move up.
    virtual bool insert(uint32_t number, int inci, const void* record) = 0;
    // Deletes up to `n` records; later ones move down. False when there was none.
    virtual bool erase(uint32_t number, int first, int n) = 0;
    virtual bool replace(uint32_t number, const void* records, int n) = 0;

    // Writes up to `n` records of `from`, starting with `first`, over those of `to` from `at` on.
    // Answers how many there were.
    virtual int copy(uint32_t from, int first, int n, uint32_t to, int at) {
        uint8_t record[kSize];
        int copied = 0;
        while (copied < n && load(from, first + copied, 1, record) && save(to, at + copied, record)) ++copied;
        return copied;
    }

    // Which bits of a record the current part has for itself. Only linked records have masks, and only in
    // parts.
    virtual bool load_mask(uint32_t, int, void*) const { return false; }
    virtual bool save_mask(uint32_t, int, const void*) { return false; }

    // Plays a change back or forward, in the part that it names, without logging.
    virtual void restore(const RecordAddress& record, RecordImage image) = 0;

    // Steps to the next block in the order of numbers and parts; part -1 stands before the first of a number.
    virtual bool next_block(uint32_t& number, int16_t& part, RecordBlock& block) const = 0;
    // Takes a block from a file. One that such records don't have is left out.
    virtual void take_block(uint32_t number, int16_t part, const RecordBlock& block) = 0;
    // Forgets what other parts than these and the score keep.
    virtual void keep_parts(std::span<const int16_t>) {}

    // Deletes what a part keeps for itself; the score's records stay.
    virtual void delete_part(int16_t) {}

    // All copies of them, the score's first if it is among them.
    virtual std::vector<RecordSet<kSize>*> sets() = 0;

    virtual StoreFigures figures() const = 0;
};

// Records that the score and all parts share.
template <int kSize>
class SharedRecords : public RecordManager<kSize> {
public:
    SharedRecords(UndoTransactionList& history, int16_t tag) : records_(history, tag) {}

    const RecordTable<kSize>& rows() const override { return records_.rows(); }
    int count(uint32_t number) const override { return records_.count(number); }
    int load(uint32_t number, int first, int n, void* records) const override {
        return records_.load(number, first, n, records);
    }

    bool save(uint32_t number, int inci, const void* record) override {
        return records_.save(number, inci, record);
    }
    bool insert(uint32_t number, int inci, const void* record) override {
        return records_.insert(number, inci, record);
    }
    bool erase(uint32_t number, int first, int n) override { return records_.erase(number, first, n); }
    bool replace(uint32_t number, const void* records, int n) override {
        return records_.replace(number, records, n);
    }

    void restore(const RecordAddress& record, RecordImage image) override {
        records_.restore(record.number, record.inci, image);
    }

    bool next_block(uint32_t& number, int16_t& part, RecordBlock& block) const override {
        if (part >= 0 && ++number == 0) return false;
        const auto row = records_.rows().first_from(number);
        if (!row) return false;
        number = row.cmper;
        part = 0;
        block = {row.array->all(), {}};
        return true;
    }
    void take_block(uint32_t number, int16_t part, const RecordBlock& block) override {
        if (part == 0 && block.mask.empty()) records_.replace_from(number, 0, block.data);
    }

    std::vector<RecordSet<kSize>*> sets() override { return {&records_}; }

    StoreFigures figures() const override { return records_.rows().figures(); }

private:
    RecordSet<kSize> records_;
};
