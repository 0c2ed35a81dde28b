#pragma once

#include <type_traits>

#include "engine/store/tables/keys.h"

// Records that take several incis each. They are counted by index, as their classes do it, and a half one
// counts as missing. They lie under an entry, a measure or a definition, whose numbers begin at 1.
template <class Number>
struct WholeRecords {
    using Key = std::conditional_t<std::is_same_v<Number, int32_t>, eDetailKey, eOtherKey>;

    int16_t tag;
    int incis;  // of one record

    Key key(Number number, int16_t index) const;  // of its first inci
    int16_t count(Number number) const;
    // False: what the record then holds makes no sense.
    bool load(Number number, int16_t index, void* record) const;
    // A negative index appends. The index written, or -1.
    int16_t save(Number number, int16_t index, const void* record) const;
    bool exists(Number number, int16_t index) const;
    bool erase(Number number, int16_t index) const;  // later ones move down
    // To the next record of all; from 0 to the first, or backwards to the last. 0 at the end.
    bool sweep(Number& number, int16_t& index, bool forward) const;
    // The same for numbers that have one record each, whatever else lies there.
    bool sweep(Number& number, bool forward) const;
};

using EntryRecords = WholeRecords<int32_t>;  // details of entries
using OtherRecords = WholeRecords<int16_t>;
