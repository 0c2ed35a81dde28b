#pragma once

#include <cstdint>
#include <memory>
#include <type_traits>
#include <utility>
#include <vector>

namespace Brightplay {

// A list of objects that it owns: fCList<Staff*> holds Staff objects. InsertAt and DeleteAt count from 1,
// the index in brackets from 0.
template <class Pointer>
class fCList {
public:
    using Item = std::remove_pointer_t<Pointer>;

    int32_t count() const { return static_cast<int32_t>(items_.size()); }
    // Null outside the list.
    Item* operator[](int32_t index) const {
        return index >= 0 && index < count() ? items_[index].get() : nullptr;
    }

    // Before the item at this position; at the end for any other position, such as 0.
    void InsertAt(int32_t position, std::unique_ptr<Item> item) {
        if (!item) return;
        const bool inside = position >= 1 && position <= count();
        items_.insert(inside ? items_.begin() + position - 1 : items_.end(), std::move(item));
    }
    // Answers the new count.
    int32_t DeleteAt(int32_t position) {
        if (position >= 1 && position <= count()) items_.erase(items_.begin() + position - 1);
        return count();
    }
    // Makes room for so many items and deletes those beyond.
    void SetAllocationSize(int32_t slots) {
        if (slots < 0) return;
        if (slots < count()) items_.resize(slots);
        items_.reserve(slots);
    }
    void FreeAll() { items_.clear(); }

private:
    std::vector<std::unique_ptr<Item>> items_;
};

}  // namespace Brightplay
