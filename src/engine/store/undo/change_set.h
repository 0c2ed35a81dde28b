#pragma once

#include <compare>
#include <cstdint>
#include <span>
#include <vector>

#include "engine/store/figures.h"

// Names any record that undo can put back. The tag says what `number` is:
//   1 to 999     other records: the cmper
//   1000 to 1999 detail records: cmper1 in the high half, cmper2 in the low one
//   2001 to 2007 texts of that kind: the text's number
//   kEntryTag    entries: the entry's number
//   kGraphicTag  placed graphics: the graphic's number
struct RecordAddress {
    int16_t tag = 0;
    uint32_t number = 0;
    int16_t part = 0;   // whose copy of the record; 0 = the score's
    bool mask = false;  // the part's link mask of the record
    int16_t inci = 0;

    friend auto operator<=>(const RecordAddress&, const RecordAddress&) = default;
};

constexpr int16_t kEntryTag = 3000;
constexpr int16_t kGraphicTag = 3001;
// No record, and never kept: notes or syllables have changed in the cell of this number.
constexpr int16_t kMusicMark = 3002;

// The bytes of a record at one moment; without data() there was none.
using RecordImage = std::span<const uint8_t>;

// What an edit did to each record: how it was before the edit, and how it is after it. Any number of changes
// to a record are one, and a record that is again as it was doesn't count.
class ChangeSet {
public:
    // Before finish() only.
    void note(const RecordAddress& record, RecordImage before, RecordImage after);
    // Forgets what cancelled out and sorts the rest by address.
    void finish();
    // Makes this set and a later one, both finished, into one.
    void merge(const ChangeSet& later);

    // How many records differ now from before the edit.
    size_t size() const { return differing_; }
    StoreFigures figures() const;

    // Calls visit(address, before, after) in ascending order; after finish().
    template <class Visit>
    void for_each(Visit visit) const {
        for (const Change& change : changes_) visit(change.record, image(change.before), image(change.after));
    }

private:
    static constexpr uint32_t kNone = 0xFFFFFFFF;

    struct Change {
        RecordAddress record;
        uint32_t before = kNone;  // where its image lies in images_
        uint32_t after = kNone;
    };

    RecordImage image(uint32_t at) const;
    uint32_t keep(RecordImage image);
    bool differs(const Change& change) const;
    Change& find_or_add(const RecordAddress& record);
    void index_all(size_t slots);
    void drop_unused_images();

    std::vector<Change> changes_;
    std::vector<uint8_t> images_;  // each after its length in four bytes
    std::vector<uint32_t> slots_;  // hash table of places in changes_, from 1; none for small sets
    size_t differing_ = 0;
};
