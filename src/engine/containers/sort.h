#pragma once

#include "engine/containers/elements.h"

// Sorting by a three-way comparison of element addresses. Equivalent elements keep their order, and a
// comparison that contradicts itself or throws costs the order, never an element.
namespace containers {

template <class T, class Compare>
void insertion_sort(T* first, T* last, Compare& compare) {
    // The element that is being placed; back in the slot that is free when this ends, however it ends.
    struct Placed {
        explicit Placed(T* from) : slot(from) { relocate(item(), from); }
        ~Placed() { relocate(slot, item()); }
        T* item() { return reinterpret_cast<T*>(bytes); }
        T* slot;
        alignas(T) std::byte bytes[sizeof(T)];
    };
    for (T* next = first + 1; next < last; ++next) {
        if (!(compare(next - 1, next) > 0)) continue;
        Placed placed(next);
        do {
            relocate(placed.slot, placed.slot - 1);
            --placed.slot;
        } while (placed.slot != first && compare(placed.slot - 1, placed.item()) > 0);
    }
}

// Merges the sorted runs [first, middle) and [middle, last); scratch has room for the first of them.
template <class T, class Compare>
void merge(T* first, T* middle, T* last, T* scratch, Compare& compare) {
    // The gap between `out` and the right run is always as large as the rest of the left run.
    struct Left {
        ~Left() { relocate(out, next, end - next); }
        T* out;
        T* next;
        T* end;
    };
    relocate(scratch, first, middle - first);
    Left left{first, scratch, scratch + (middle - first)};
    for (T* right = middle; left.next != left.end && right != last; ++left.out) {
        const bool from_right = compare(left.next, right) > 0;
        relocate(left.out, from_right ? right : left.next);
        right += from_right;
        left.next += !from_right;
    }
}

template <class T, class Compare>
void merge_sort(T* first, T* last, T* scratch, Compare& compare) {
    constexpr std::ptrdiff_t kShortRun = 12;
    if (last - first <= kShortRun) return insertion_sort(first, last, compare);
    T* middle = first + (last - first) / 2;
    merge_sort(first, middle, scratch, compare);
    merge_sort(middle, last, scratch, compare);
    if (compare(middle - 1, middle) > 0) merge(first, middle, last, scratch, compare);
}

template <class T, class Compare>
void sort(T* first, T* last, Compare compare) {
    Scratch<T> scratch((last - first) / 2);
    merge_sort(first, last, scratch.slots(), compare);
}

}  // namespace containers
