#pragma once

#include <cstdint>
#include <span>

#include "engine/store/asks.h"
#include "engine/store/tables/measure_move.h"
#include "engine/store/tags.h"

// One record that was created, changed or deleted. The keys are those of NoteLayoutChange.
struct RecordChange {
    int32_t key1 = 0, key2 = 0;
    int16_t tag = 0;  // 0: the document was emptied
    int16_t part = 0;
    LayoutChange kind = LayoutChange::kOther;
    bool operator==(const RecordChange&) const = default;

    // Measures came or went: later changes have the new numbers.
    bool moves_measures() const { return kind == LayoutChange::kOther && tag == kMeasureTag && key2; }
    MeasureMove move() const { return {int16_t(key1), int16_t(key2)}; }
};

// Remembers up to where somebody has seen the changes of a document, to bring up to date what follows from
// its records. The store only notes each change; all thinking is done here, and only when somebody asks.
//
//     ChangeReader reader;
//     if (const auto changes = reader.read())
//         for (const RecordChange& change : *changes) ...
//     else
//         everything may have changed
class ChangeReader {
public:
    struct Changes {
        std::span<const RecordChange> changes;
        bool all = false;  // more changed than is remembered; also the first time
        explicit operator bool() const { return !all; }
        std::span<const RecordChange> operator*() const { return changes; }
    };
    // Those of the current document since the last call. Good until the next change.
    Changes read();
    // As if all of them were read: for who has made them.
    void skip() { read(); }

private:
    int16_t document_ = -1;
    uint64_t seen_ = 0;
};
