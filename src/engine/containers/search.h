#pragma once

#include <cstdint>

// In a sorted array: the index of an element equivalent to the key (found is true), else of the first one
// after it, which is where the key belongs. compare(&key, &element) answers below, at or above 0.
template <class Key, class T, class Compare>
int32_t BinaryGTESearch(const Key& key, const T* array, int32_t n, Compare compare, bool* found) {
    *found = false;
    int32_t low = 0;
    for (int32_t high = n; low < high;) {
        const int32_t middle = low + (high - low - 1) / 2;
        const auto order = compare(&key, array + middle);
        if (order == 0) {
            *found = true;
            return middle;
        }
        if (order < 0)
            high = middle;
        else
            low = middle + 1;
    }
    return low;
}
