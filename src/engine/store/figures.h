#pragma once

#include <cstddef>

// What a part of the store takes of the memory.
struct StoreFigures {
    size_t records = 0;
    size_t bytes = 0;
    size_t spare = 0;  // of the bytes, those that are kept for records to come

    StoreFigures& operator+=(const StoreFigures& other) {
        records += other.records;
        bytes += other.bytes;
        spare += other.spare;
        return *this;
    }
};
