#pragma once

#include <memory>

#include "engine/store/record_set.h"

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
    virtual int copy(uint32_t from, int first, int n, uint32_t to, int at) = 0;

    // Plays a change back or forward, in the part that it names, without logging.
    virtual void restore(const RecordAddress& record, RecordImage image) = 0;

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
        if (n < 0) return false;
        return records_.replace_from(number, 0, {static_cast<const uint8_t*>(records), size_t(n) * kSize});
    }
    int copy(uint32_t from, int first, int n, uint32_t to, int at) override {
        uint8_t record[kSize];
        int copied = 0;
        while (copied < n && load(from, first + copied, 1, record) && save(to, at + copied, record)) ++copied;
        return copied;
    }

    void restore(const RecordAddress& record, RecordImage image) override {
        records_.restore(record.number, record.inci, image);
    }

    StoreFigures figures() const override { return records_.rows().figures(); }

private:
    RecordSet<kSize> records_;
};
