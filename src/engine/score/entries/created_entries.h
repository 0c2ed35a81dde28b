#pragma once

#include <cstdint>
#include <vector>

struct TENTRY;

// Entries that are stored only for a frame that was cut for display, since tuplets need stored ones. They go
// with the last copy of the frame. Undo doesn't see them, and a clean document stays clean.
class CreatedEntries {
public:
    CreatedEntries();
    ~CreatedEntries();
    CreatedEntries(const CreatedEntries&) = delete;
    CreatedEntries& operator=(const CreatedEntries&) = delete;

    bool empty() const { return numbers_.empty(); }
    // Makes the entry one of these, with copies of its details; nothing when it is one.
    void take_over(TENTRY& entry);

private:
    int16_t document_;
    std::vector<int32_t> numbers_;
};

// Changes records of created entries: nothing is logged or marks the document changed.
class QuietStore {
public:
    QuietStore();
    ~QuietStore();
    QuietStore(const QuietStore&) = delete;
    QuietStore& operator=(const QuietStore&) = delete;

private:
    int32_t undo_before_, dirty_before_;
};
