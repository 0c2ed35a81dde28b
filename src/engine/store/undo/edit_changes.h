#pragma once

#include <cstring>
#include <optional>
#include <vector>

#include "engine/store/tables/measure_move.h"
#include "engine/store/undo/change_set.h"

// Nothing where there is no such record.
template <class Record>
std::optional<Record> RecordOfImage(RecordImage image) {
    if (image.size() != sizeof(Record)) return {};
    Record record;
    std::memcpy(static_cast<void*>(&record), image.data(), sizeof record);
    return record;
}

// What an edit did, in its order: changes of records, and between them measures that came or went. Each
// record has the number that it had at the time.
class EditChanges {
public:
    // Before finish() only.
    void note(const RecordAddress& record, RecordImage before, RecordImage after) {
        phases_.back().changes.note(record, before, after);
    }
    void note(MeasureMove move) { phases_.push_back({move, {}}); }
    void finish();
    // Makes these and later ones, both finished, into one.
    void merge(const EditChanges& later);

    bool empty() const;
    StoreFigures figures() const;
    size_t bytes() const { return bytes_; }  // after finish()

    // Calls change(address, before, after) and move(move) for all that was done, or from the end on for what
    // takes it back; after finish(), or else with what has cancelled out, too.
    template <class Change, class Move>
    void play(bool forward, Change change, Move move) const {
        if (forward)
            for (const Phase& phase : phases_) {
                if (phase.move.by) move(phase.move);
                phase.changes.for_each(change);
            }
        else
            for (auto phase = phases_.rbegin(); phase != phases_.rend(); ++phase) {
                phase->changes.for_each(change);
                if (phase->move.by) move(phase->move.reversed());
            }
    }

private:
    struct Phase {
        MeasureMove move;  // comes first; the first phase has none
        ChangeSet changes;
    };
    std::vector<Phase> phases_{1};
    size_t bytes_ = 0;
};
