#pragma once

#include <cstdint>

#include "engine/containers/elements.h"
#include "engine/containers/search.h"
#include "engine/containers/sort.h"

// Lets a list be deleted without knowing what it holds.
class TMXLIST_BASE {
public:
    virtual ~TMXLIST_BASE() = default;

protected:
    TMXLIST_BASE() = default;
    TMXLIST_BASE(const TMXLIST_BASE&) = default;
    TMXLIST_BASE& operator=(const TMXLIST_BASE&) = default;
};

// A growable array of elements held by value.
//
// - Indexes and counts are checked: a bad one is answered with false, -1 or null, and nothing changes.
// - `exact` asks for a capacity without spare room; else the capacity doubles.
// - New elements are T(): numbers and plain records are zero.
// - Whatever adds or removes elements makes pointers and references to elements invalid. What is added
//   may lie in the list itself.
// - Ranges: `for (T& item : list)`, and a list converts to std::span<T>.
template <class T>
class TMXLIST : public TMXLIST_BASE {
public:
    using value_type = T;
    using MovesAsBytes = TMXLIST;

    TMXLIST() = default;
    explicit TMXLIST(int32_t) {}  // an empty list too: the number reserves nothing
    TMXLIST(const TMXLIST& other) : TMXLIST() { copy_in(other.count_, other.storage_, true); }
    TMXLIST(TMXLIST&& other) noexcept : TMXLIST() { swap_storage(other); }
    ~TMXLIST() override { release(); }

    TMXLIST& operator=(const TMXLIST& other) {
        if (this != &other) *this = TMXLIST(other);
        return *this;
    }
    TMXLIST& operator=(TMXLIST&& other) noexcept {
        if (this != &other) {
            SetSize(0, false);
            swap_storage(other);
        }
        return *this;
    }

    int32_t count() const { return count_; }
    int32_t capacity() const { return capacity_; }  // in bytes
    T* storage() { return storage_; }               // null while the list is empty
    const T* storage() const { return storage_; }
    T* begin() { return storage_; }
    T* end() { return storage_ + count_; }
    const T* begin() const { return storage_; }
    const T* end() const { return storage_ + count_; }

    // ---- size

    // Ends the elements from n on, or adds new ones up to n.
    virtual bool SetSize(int32_t n, bool exact = false) {
        if (n < 0) return false;
        if (n < count_) {
            containers::destroy(storage_ + n, count_ - n);
            settle(n, exact, true);
        } else if (n > count_) {
            if (!make_room(n, exact, true)) return false;
            add_new(n - count_);
        }
        return true;
    }

    // Changes the count alone: dropped elements aren't ended, new slots are zero bytes that the caller
    // makes into elements.
    virtual bool SetSizeRaw(int32_t n) { return ResizeArray(n, false, true); }

    // SetSizeRaw with a say in the capacity. Without `shrink` a smaller capacity leaves the elements in
    // place.
    bool ResizeArray(int32_t n, bool exact, bool shrink) {
        if (n < 0) return false;
        if (n <= count_) {
            settle(n, exact, shrink);
            return true;
        }
        if (!make_room(n, exact, shrink)) return false;
        std::memset(static_cast<void*>(storage_ + count_), 0, std::size_t(n - count_) * sizeof(T));
        count_ = n;
        return true;
    }

    // Gives spare room back.
    bool Trim() {
        settle(count_, true, true);
        return true;
    }

    // ---- adding: the index of the first new element, or -1

    int32_t AddItem(const T& item, bool exact = false) { return add(item, exact); }
    int32_t AddItem(T&& item, bool exact = false) requires(!std::is_trivially_copyable_v<T>) {
        return add(std::move(item), exact);
    }

    // A new element. Only a true bool is the flag: AddItem(5) on a list of shorts adds 5.
    int32_t AddItem() {
        if (!make_room(int64_t(count_) + 1, false, true)) return -1;
        add_new(1);
        return count_ - 1;
    }
    template <class Flag>
    int32_t AddItem(Flag exact) requires(std::is_same_v<Flag, bool> && !std::is_same_v<T, bool>) {
        if (!make_room(int64_t(count_) + 1, exact, true)) return -1;
        add_new(1);
        return count_ - 1;
    }

    // Copies of n elements from source; without one, n new elements.
    int32_t AddItems(int32_t n, const T* source, bool exact = false) {
        const int32_t first = count_;
        if (n < 0 || n > kMost - count_) return -1;
        if (!source) return SetSize(first + n, exact) && count_ == first + n ? first : -1;
        return copy_in(n, source, exact) ? first : -1;
    }
    int32_t AddItems(const TMXLIST& other, bool exact = false) {
        return other.count_ == 0 ? -1 : AddItems(other.count_, other.storage_, exact);
    }

    // True also when the other list is empty.
    bool Append(const TMXLIST& other, bool exact = false) {
        return other.count_ == 0 || AddItems(other, exact) >= 0;
    }

    // Before the element at index. A negative index adds at the end; one beyond the end fills up with
    // new elements first.
    bool InsertItems(int32_t index, int32_t n, const T* source, bool exact = false) {
        if (n < 0) return false;
        return index < 0 ? AddItems(n, source, exact) >= 0 : splice(index, 0, n, source, exact);
    }
    bool InsertItems(int32_t index, const TMXLIST& other, bool exact = false) {
        return other.count_ != 0 && InsertItems(index, other.count_, other.storage_, exact);
    }

    // Puts n elements in the place of `old` ones.
    bool ReplaceItems(int32_t index, int32_t old, int32_t n, const T* source) {
        return index >= 0 && splice(index, old, n < 0 ? 0 : n, source, false);
    }

    // ---- single elements

    bool GetItem(int32_t index, T& out) const {
        if (!has(index)) return false;
        out = storage_[index];
        return true;
    }
    bool PutItem(int32_t index, const T& item) {
        if (!has(index)) return false;
        storage_[index] = item;
        return true;
    }
    T* GetItemPtr(int32_t index) { return has(index) ? storage_ + index : nullptr; }
    const T* GetItemPtr(int32_t index) const { return has(index) ? storage_ + index : nullptr; }

    // A bad index gives a T() that belongs to no list and is made new at each such call.
    T& operator[](int32_t index) { return has(index) ? storage_[index] : stand_in<0>(); }
    const T& operator[](int32_t index) const { return has(index) ? storage_[index] : stand_in<1>(); }
    T& GetItemRef(int32_t index) { return has(index) ? storage_[index] : stand_in<2>(); }

    // The element after this one, or null.
    T* NextItemPtr(T* item) { return item && item + 1 < end() ? item + 1 : nullptr; }
    const T* NextItemPtr(const T* item) const { return item && item + 1 < end() ? item + 1 : nullptr; }

    // ---- removing and moving

    bool DeleteItem(int32_t index, bool exact = false, bool shrink = true) {
        return DeleteItems(index, 1, exact, shrink);
    }
    // Up to n elements from index on.
    bool DeleteItems(int32_t index, int32_t n, bool exact = false, bool shrink = true) {
        if (!has(index) || n < 0) return false;
        if (n > count_ - index) n = count_ - index;
        containers::destroy(storage_ + index, n);
        containers::relocate(storage_ + index, storage_ + index + n, count_ - index - n);
        settle(count_ - n, exact, shrink);
        return true;
    }

    // Ends up to n elements and leaves new ones in their slots.
    void KillItems(int32_t index, int32_t n) {
        if (!has(index)) return;
        for (T* item = storage_ + index; n > 0 && item != end(); --n, ++item) {
            item->~T();
            ::new (static_cast<void*>(item)) T();
        }
    }

    // Moves n elements so that they stand right before the one that is at `to`.
    bool MoveItems(int32_t from, int32_t n, int32_t to) {
        if (from == to) return true;
        if (!has(to) || !has_run(from, n) || (from < to && to < from + n)) return false;
        containers::Scratch<T> run(n);
        containers::relocate(run.slots(), storage_ + from, n);
        if (from < to) {
            containers::relocate(storage_ + from, storage_ + from + n, to - from - n);
            containers::relocate(storage_ + to - n, run.slots(), n);
        } else {
            containers::relocate(storage_ + to + n, storage_ + to, from - to);
            containers::relocate(storage_ + to, run.slots(), n);
        }
        return true;
    }

    // Lays the bytes of n elements over other slots, and ends nothing: afterwards slots can hold the same
    // owner twice, until the caller overwrites the old slot or cuts it off with ResizeArray.
    bool MoveItemsRaw(int32_t from, int32_t n, int32_t to) {
        static_assert(containers::MovesAsBytes<T>);
        if (from == to) return true;
        if (!has_run(from, n) || !has_run(to, n)) return false;
        containers::relocate(storage_ + to, storage_ + from, n);
        return true;
    }

    // ---- searching, sorting, visiting

    // What FindItem looks for: the element's own `bool Equivalent(const T&) const`, else ==.
    bool Equivalent(const T& item, const T& key) const {
        if constexpr (requires { item.Equivalent(key); })
            return item.Equivalent(key);
        else
            return item == key;
    }

    // The first element that is equivalent to the key, or for which matches(element, key) is true; -1 if
    // none.
    int32_t FindItem(const T& key, T* out = nullptr) const {
        return FindItem(key, out, [this](const T& item, const T& k) { return Equivalent(item, k); });
    }
    int32_t FindItem(const T& key, T* out, std::nullptr_t) const { return FindItem(key, out); }
    template <class Matches>
    int32_t FindItem(const T& key, T* out, Matches matches) const {
        for (int32_t i = 0, n = count_; i < n; ++i) {
            if (!matches(storage_[i], key)) continue;
            if (out) *out = storage_[i];
            return i;
        }
        return -1;
    }

    // Calls visit(list, index, element, data) until it answers false; false then. A visitor that adds or
    // removes elements must answer false.
    template <class Visit>
    bool Iterate(Visit visit, void* data = nullptr) {
        return iterate(*this, storage_, visit, data);
    }
    template <class Visit>
    bool Iterate(Visit visit, void* data = nullptr) const {
        return iterate(*this, static_cast<const T*>(storage_), visit, data);
    }

    // Sorts [first, end), end < 0: all from first on. compare(a, b) gets addresses of elements and answers
    // below, at or above 0. False if all was in order already.
    template <class Compare>
    bool Sort(Compare compare, int32_t first = 0, int32_t end = -1) {
        if (end < 0 || end > count_) end = count_;
        if (first < 0) return false;
        for (int32_t i = first; i < end - 1; ++i) {
            if (!(compare(storage_ + i, storage_ + i + 1) > 0)) continue;
            containers::sort<T>(storage_ + first, storage_ + end, compare);
            return true;
        }
        return false;
    }

    // See BinaryGTESearch.
    template <class Compare>
    static int32_t ListBinaryGTESearch(const T& key, const T* array, int32_t n, Compare compare,
                                       bool* found) {
        return BinaryGTESearch(key, array, n, compare, found);
    }
    template <class Compare>
    int32_t GTESearch(Compare compare, const T& key, T* out, bool* found) const {
        const int32_t index = ListBinaryGTESearch(key, storage_, count_, compare, found);
        if (out) GetItem(index, *out);
        return index;
    }
    // The same, but without an equivalent element the last one before the key, or -1.
    template <class Compare>
    int32_t LTESearch(Compare compare, const T& key, T* out, bool* found) const {
        const int32_t after = GTESearch(compare, key, nullptr, found);
        const int32_t index = *found ? after : after - 1;
        if (out) GetItem(index, *out);
        return index;
    }

private:
    static constexpr int32_t kMost = (1 << 30) / sizeof(T);  // elements
    static constexpr int32_t kFirstCapacity = (sizeof(T) < 32 ? 32 / sizeof(T) : 1) * sizeof(T);

    bool has(int32_t index) const { return uint32_t(index) < uint32_t(count_); }
    bool has_run(int32_t index, int32_t n) const { return index >= 0 && n >= 0 && n <= count_ - index; }
    bool holds(const T* item) const { return item >= storage_ && item < storage_ + count_; }

    void swap_storage(TMXLIST& other) noexcept {
        std::swap(count_, other.count_);
        std::swap(capacity_, other.capacity_);
        std::swap(storage_, other.storage_);
    }

    void release() {
        containers::destroy(storage_, count_);
        std::free(static_cast<void*>(storage_));
    }

    // The capacity in bytes that a new count leads to.
    int32_t capacity_for(int32_t n, bool exact) const {
        const int32_t need = n * int32_t(sizeof(T));
        if (exact || n == 0) return need;
        if (n == count_) return capacity_;
        int64_t capacity = capacity_ > 0 && n > count_ ? capacity_ : kFirstCapacity;
        while (capacity < need) capacity *= 2;
        return int32_t(capacity);
    }

    // Moves the elements to a block of this size; false, and nothing changed, if there is none.
    bool rehouse(int32_t capacity) noexcept {
        void* block = nullptr;
        if (capacity == 0) {
            std::free(static_cast<void*>(storage_));
        } else if constexpr (containers::MovesAsBytes<T>) {
            block = std::realloc(static_cast<void*>(storage_), std::size_t(capacity));
            if (!block) return false;
        } else {
            block = std::malloc(std::size_t(capacity));
            if (!block) return false;
            containers::relocate(static_cast<T*>(block), storage_, count_);
            std::free(static_cast<void*>(storage_));
        }
        storage_ = static_cast<T*>(block);
        capacity_ = capacity;
        return true;
    }

    // Before the count grows to n, or stays.
    bool make_room(int64_t n, bool exact, bool shrink) {
        static_assert(alignof(T) <= alignof(std::max_align_t));
        if (n > kMost) return false;
        const int32_t capacity = capacity_for(int32_t(n), exact);
        if (capacity < capacity_ && !shrink)
            capacity_ = capacity;
        else if (capacity != capacity_ && !rehouse(capacity) && capacity > capacity_)
            throw std::bad_alloc();
        return true;
    }

    // Lowers the count to n, or keeps it, and fits the capacity. Without a smaller block the old one stays.
    void settle(int32_t n, bool exact, bool shrink) noexcept {
        const int32_t capacity = capacity_for(n, exact);
        count_ = n;
        if (capacity < capacity_ && capacity > 0 && !shrink)
            capacity_ = capacity;
        else if (capacity != capacity_)
            rehouse(capacity);
    }

    // The following fill slots that there is room for. The count follows each element, so that one that
    // can't be made leaves a sound list.

    void add_new(int32_t n) {
        if constexpr (std::is_trivially_default_constructible_v<T>) {
            if (n > 0) std::memset(static_cast<void*>(end()), 0, std::size_t(n) * sizeof(T));
            count_ += n;
        } else {
            for (; n > 0; --n, ++count_) ::new (static_cast<void*>(end())) T();
        }
    }

    void add_copies(int32_t n, const T* source) {
        if constexpr (std::is_trivially_copyable_v<T>) {
            if (n > 0) std::memcpy(static_cast<void*>(end()), source, std::size_t(n) * sizeof(T));
            count_ += n;
        } else {
            for (; n > 0; --n, ++count_, ++source) ::new (static_cast<void*>(end())) T(*source);
        }
    }

    bool copy_in(int32_t n, const T* source, bool exact) {
        const std::ptrdiff_t own = holds(source) ? source - storage_ : -1;
        if (!make_room(int64_t(count_) + n, exact, true)) return false;
        add_copies(n, own < 0 ? source : storage_ + own);
        return true;
    }

    template <class Item>
    int32_t add(Item&& item, bool exact) {
        if (exact || std::size_t(count_ + 1) * sizeof(T) > std::size_t(capacity_)) [[unlikely]]
            return add_growing(std::forward<Item>(item), exact);
        ::new (static_cast<void*>(end())) T(std::forward<Item>(item));
        return count_++;
    }

    template <class Item>
    [[gnu::noinline]] int32_t add_growing(Item&& item, bool exact) {
        auto* source = &item;
        const std::ptrdiff_t own = holds(source) ? source - storage_ : -1;
        if (!make_room(int64_t(count_) + 1, exact, true)) return -1;
        if (own >= 0) source = storage_ + own;
        ::new (static_cast<void*>(end())) T(static_cast<Item&&>(*source));
        return count_++;
    }

    // Takes `old` elements out at index and puts n in their place: copies, or new ones without a source.
    bool splice(int32_t index, int32_t old, int32_t n, const T* source, bool exact) {
        if (n > 0 && holds(source)) return splice(index, old, n, TMXLIST(source, n).storage_, exact);
        const int32_t before = count_;
        if (old > before - index) old = before - index;
        if (old < 0) old = 0;
        const int64_t after = int64_t(index > before ? index : before) - old + n;
        if (after > kMost) return false;
        if (after >= before) make_room(after, exact, true);
        if (index > before) add_new(index - before);

        // While the elements behind the gap wait at their new place, the count ends before it.
        struct Gap {
            Gap(TMXLIST& l, int32_t index, int32_t old, int32_t n) : list(l), tail(l.count_ - index - old) {
                containers::destroy(list.storage_ + index, old);
                containers::relocate(list.storage_ + index + n, list.storage_ + index + old, tail);
                waiting = list.storage_ + index + n;
                list.count_ = index;
            }
            ~Gap() {
                containers::relocate(list.end(), waiting, tail);
                list.count_ += tail;
            }
            TMXLIST& list;
            int32_t tail;
            T* waiting;
        };
        {
            Gap gap(*this, index, old, n);
            source ? add_copies(n, source) : add_new(n);
        }
        if (after < before) {
            count_ = before;
            settle(int32_t(after), exact, true);
        }
        return true;
    }

    TMXLIST(const T* source, int32_t n) : TMXLIST() { copy_in(n, source, true); }

    template <int Call>
    [[gnu::cold, gnu::noinline]] static T& stand_in() {
        static thread_local T item = T();
        item = T();
        return item;
    }

    template <class List, class Element, class Visit>
    static bool iterate(List& list, Element* item, Visit& visit, void* data) {
        for (int32_t i = 0, n = list.count_; i < n; ++i, ++item)
            if (!visit(list, i, item, data)) return false;
        return true;
    }

    int32_t count_ = 0;
    int32_t capacity_ = 0;  // bytes
    T* storage_ = nullptr;  // null exactly when the capacity is 0
};

// Equal elements in the same order.
template <class T>
bool operator==(const TMXLIST<T>& a, const TMXLIST<T>& b) {
    if (a.count() != b.count()) return false;
    for (int32_t i = 0; i < a.count(); ++i)
        if (!(a.storage()[i] == b.storage()[i])) return false;
    return true;
}
