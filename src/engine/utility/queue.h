#pragma once

#include <algorithm>
#include <cstdint>
#include <vector>

namespace Brightplay {

// First in, first out, for a fixed number of values; adding and removing never allocates. One thread at a
// time.
template <class T>
class QueueType {
public:
    explicit QueueType(int32_t capacity) : slots_(std::max(capacity, 0)) {}

    int32_t count() const { return count_; }

    // False when the queue is full or empty.
    bool AddItem(const T& value) { return Add(&value, 1); }
    bool RemoveItem(T& value) { return Remove(&value, 1); }

    // All n values or, with false, none.
    bool Add(const T* values, int32_t n) {
        if (!values || n < 0 || n > capacity() - count_) return false;
        for (int32_t i = 0; i < n; ++i) slots_[(first_ + count_ + i) % capacity()] = values[i];
        count_ += n;
        return true;
    }
    // Without an array the values are skipped.
    bool Remove(T* values, int32_t n) {
        if (n < 0 || n > count_) return false;
        for (int32_t i = 0; values && i < n; ++i) values[i] = slots_[(first_ + i) % capacity()];
        if (n > 0) first_ = (first_ + n) % capacity();
        count_ -= n;
        return true;
    }

private:
    int32_t capacity() const { return static_cast<int32_t>(slots_.size()); }

    std::vector<T> slots_;
    int32_t first_ = 0;
    int32_t count_ = 0;
};

}  // namespace Brightplay
