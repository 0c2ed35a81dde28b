#pragma once

#include <array>
#include <atomic>
#include <cstddef>

// A queue from one thread to one other, in which neither ever waits: the way into and out of an audio thread.
template <class Item, size_t kRoom>
class LocklessRing {
public:
    // The writer's side. False when the ring is full.
    bool push(const Item& item) {
        const size_t at = written_.load(std::memory_order_relaxed);
        if (at - read_.load(std::memory_order_acquire) == kRoom) return false;
        items_[at % kRoom] = item;
        written_.store(at + 1, std::memory_order_release);
        return true;
    }

    // The reader's side. The oldest item, or null; it stays until pop().
    const Item* front() const {
        const size_t at = read_.load(std::memory_order_relaxed);
        return at == written_.load(std::memory_order_acquire) ? nullptr : &items_[at % kRoom];
    }
    void pop() { read_.fetch_add(1, std::memory_order_release); }

private:
    std::array<Item, kRoom> items_{};
    std::atomic<size_t> written_ = 0, read_ = 0;
};
