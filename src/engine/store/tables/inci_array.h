#pragma once

#include <algorithm>
#include <cstdint>
#include <cstdlib>
#include <cstring>
#include <new>
#include <span>

#include "engine/store/tables/keys.h"

// The records of one cmper, one after another. Most cmpers have one record: it lies in the object itself.
// Objects may be moved as bytes.
template <int kSize>
class InciArray {
public:
    InciArray() = default;
    ~InciArray() { std::free(heap()); }
    InciArray(InciArray&& other) noexcept {
        std::memcpy(static_cast<void*>(this), &other, sizeof other);
        other.count_ = other.capacity_ = 0;
    }
    InciArray& operator=(InciArray&&) = delete;

    int size() const { return count_; }
    uint8_t* at(int inci) { return bytes() + inci * kSize; }
    const uint8_t* at(int inci) const { return const_cast<InciArray*>(this)->at(inci); }
    std::span<const uint8_t> all() const { return {at(0), size_t(count_) * kSize}; }

    // New records are zeros. At most kMaxIncis.
    void resize(int count) {
        if (count > std::max<int>(capacity_, 1))
            reserve(std::clamp(count_ + count_ / 2, count, kMaxIncis));
        else if (count <= 1 && capacity_)
            go_inside();
        if (count > count_) std::memset(at(count_), 0, (count - count_) * kSize);
        count_ = static_cast<uint16_t>(count);
    }

    // Bytes outside of the object.
    size_t heap_size() const { return size_t{capacity_} * kSize; }

private:
    static constexpr int kHeap = 4;  // where the pointer lies in `inside_`

    uint8_t* heap() const {
        uint8_t* pointer = nullptr;
        if (capacity_) std::memcpy(&pointer, inside_ + kHeap, sizeof pointer);
        return pointer;
    }
    uint8_t* bytes() { return capacity_ ? heap() : inside_; }

    void reserve(int capacity) {
        uint8_t* old = heap();
        auto* block = static_cast<uint8_t*>(std::realloc(old, size_t(capacity) * kSize));
        if (!block) throw std::bad_alloc();
        if (!old) std::memcpy(block, inside_, count_ * kSize);
        std::memcpy(inside_ + kHeap, &block, sizeof block);
        capacity_ = static_cast<uint16_t>(capacity);
    }
    void go_inside() {
        uint8_t* old = heap();
        std::memcpy(inside_, old, std::min<int>(count_, 1) * kSize);
        capacity_ = 0;
        std::free(old);
    }

    uint16_t count_ = 0;
    uint16_t capacity_ = 0;  // 0: the record lies inside
    uint8_t inside_[12];
};
static_assert(sizeof(InciArray<kOtherSize>) == 16 && sizeof(InciArray<kDetailSize>) == 16);
