#pragma once

#include <memory>
#include <vector>

#include "engine/store/figures.h"
#include "engine/store/tables/entries.h"
#include "engine/store/undo/undo_history.h"

// The entries of a document by their numbers.
//
// Numbers are given out without gaps, so entries lie side by side in blocks; an entry with up to two notes
// lies there whole. Neither loading nor saving one grows with the document, beyond the search for its block.
class EntryPool {
public:
    // Entries that come from files have no higher numbers: new ones must find some.
    static constexpr int32_t kHighestInFiles = INT32_MAX - 0x01000000;

    explicit EntryPool(UndoTransactionList& history) : history_(history) {}

    bool exists(int32_t entry) const { return find(entry) != nullptr; }
    bool load(int32_t entry, HENTRY& out) const;
    // Makes the entry when there is none.
    void save(int32_t entry, const HENTRY& record);
    bool erase(int32_t entry);
    void clear();

    int32_t highest() const;
    // The nearest entry at or above a number, at or below it; 0 when there is none.
    int32_t first_from(int32_t entry) const;
    int32_t last_to(int32_t entry) const;
    size_t count() const { return count_; }
    StoreFigures figures() const;

    // Puts an entry back as it was, or takes it away; without logging.
    void restore(int32_t entry, RecordImage image);
    // HENTRY::flags of an entry as undo keeps it.
    static uint32_t flags_in(RecordImage image);

private:
    static constexpr int kBlockSize = 256;
    static constexpr uint8_t kFree = 0xFF;

    // An entry without its number. With more notes than fit, `notes` holds a pointer to them, aligned so that
    // leak checkers find it.
    static constexpr int kFar = 4;
    struct Slot {
        int32_t prev = 0, next = 0;
        uint32_t flags = 0;
        int16_t duration = 0, posOffset = 0;
        uint16_t flags2 = 0;
        uint8_t count = kFree;
        uint8_t reserved = 0;
        uint8_t notes[2 * sizeof(ENOTE)];
    };
    static_assert(sizeof(Slot) == 32);

    struct Block {
        int32_t number;  // of the entries from number * kBlockSize on
        int32_t used = 0;
        Slot slots[kBlockSize];

        explicit Block(int32_t number) : number(number) {}
        ~Block();
        Block(const Block&) = delete;
        Block& operator=(const Block&) = delete;
    };

    // The bytes of an entry as undo keeps them: its header, then its notes.
    struct Image {
        uint8_t bytes[20 + sizeof(HENTRY::notes)];
        size_t size;
        operator RecordImage() const { return {bytes, size}; }
    };

    static const ENOTE* notes(const Slot& slot);
    static void set_notes(Slot& slot, const ENOTE* notes, int count);
    static Image image(const Slot& slot);
    static Image image(const HENTRY& record);
    size_t place(int32_t block) const;
    const Slot* find(int32_t entry) const;
    void write(int32_t entry, RecordImage image);
    void remove(int32_t entry);
    void tell(int32_t entry) const;

    std::vector<std::unique_ptr<Block>> blocks_;  // by number
    mutable size_t recent_ = 0;
    size_t count_ = 0;
    UndoTransactionList& history_;
};
