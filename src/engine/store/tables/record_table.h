#pragma once

#include <algorithm>
#include <cstdint>
#include <cstdlib>
#include <cstring>
#include <new>
#include <span>
#include <vector>

#include "engine/store/figures.h"
#include "engine/store/tables/inci_array.h"

// Cmpers in ascending order, each with its records. The two numbers of a detail record are one here, the
// first in the high half.
//
// The cmpers lie in leaves of up to kLeafSize, so that neither a search nor an insertion grows noticeably
// with the table; filled in ascending order the leaves are full. A step to the next cmper needs no search.
// Pointers to arrays hold until the next cmper is added or removed.
template <int kSize>
class RecordTable {
public:
    using Array = InciArray<kSize>;
    struct Row {
        uint32_t cmper = 0;
        const Array* array = nullptr;  // none: no such row
        explicit operator bool() const { return array; }
    };

    RecordTable() = default;
    ~RecordTable() { clear(); }
    RecordTable(RecordTable&& other) noexcept = default;
    RecordTable& operator=(RecordTable&& other) noexcept = delete;

    size_t size() const { return size_; }

    const Array* find(uint32_t cmper) const {
        const Place place = lower_bound(cmper);
        return at(place, cmper) ? &leaves_[place.leaf].arrays()[place.row] : nullptr;
    }
    Array* find(uint32_t cmper) { return const_cast<Array*>(std::as_const(*this).find(cmper)); }

    // The cmper's array; a new one is empty.
    Array& make(uint32_t cmper);
    void remove(uint32_t cmper);
    void clear();

    // Gives every cmper another one. Their order must stay.
    template <class Change>
    void renumber(Change change);
    template <class Visit>
    void for_each(Visit visit);

    // The first row at or above a cmper, and the last at or below it.
    Row first_from(uint32_t cmper) const { return row(lower_bound(cmper)); }
    Row last_to(uint32_t cmper) const {
        Place place = lower_bound(cmper);
        if (at(place, cmper)) return row(place);
        if (place.row == 0) {
            if (place.leaf == 0) return {};
            place = {place.leaf - 1, leaves_[place.leaf - 1].count};
        }
        return row({place.leaf, place.row - 1});
    }

    // How many cmpers follow one another without a gap from this one on.
    size_t run_from(uint32_t cmper) const;
    // How many cmpers there are from this one on.
    size_t count_from(uint32_t cmper) const;

    StoreFigures figures() const;

private:
    static constexpr uint32_t kLeafSize = 256;

    // One block of memory: the arrays, then their cmpers.
    struct Leaf {
        uint8_t* block = nullptr;
        uint32_t count = 0;
        uint32_t capacity = 0;

        Array* arrays() const { return reinterpret_cast<Array*>(block); }
        uint32_t* cmpers() const { return reinterpret_cast<uint32_t*>(block + capacity * sizeof(Array)); }
        uint32_t last() const { return cmpers()[count - 1]; }

        void grow(uint32_t capacity);
        void open(uint32_t row);
        void close(uint32_t row);
    };
    struct Place {
        uint32_t leaf = 0;
        uint32_t row = 0;
    };

    // In ascending numbers, of which the last one isn't below. A search that never guesses wrong is twice as
    // fast as std::lower_bound here.
    static uint32_t first_not_below(const uint32_t* numbers, uint32_t count, uint32_t wanted) {
        if (numbers[0] >= wanted) return 0;
        const uint32_t* first = numbers;
        while (count > 1) {
            const uint32_t half = count / 2;
            first += half * (first[half - 1] < wanted);
            count -= half;
        }
        return static_cast<uint32_t>(first - numbers);
    }
    Place lower_bound(uint32_t cmper) const;
    bool at(Place place, uint32_t cmper) const {
        return place.leaf < leaves_.size() && leaves_[place.leaf].cmpers()[place.row] == cmper;
    }
    Row row(Place place) const {
        if (place.leaf >= leaves_.size()) return {};
        const Leaf& leaf = leaves_[place.leaf];
        return {leaf.cmpers()[place.row], &leaf.arrays()[place.row]};
    }
    void split(uint32_t leaf);

    std::vector<Leaf> leaves_;    // none is empty
    std::vector<uint32_t> last_;  // the highest cmper of each leaf
    size_t size_ = 0;
    mutable Place recent_;  // where the last search ended
};

template <int kSize>
void RecordTable<kSize>::Leaf::grow(uint32_t wanted) {
    Leaf bigger{static_cast<uint8_t*>(std::malloc(wanted * (sizeof(Array) + sizeof(uint32_t)))), count,
                wanted};
    if (!bigger.block) throw std::bad_alloc();
    if (block) {
        std::memcpy(bigger.block, block, count * sizeof(Array));
        std::memcpy(bigger.cmpers(), cmpers(), count * sizeof(uint32_t));
        std::free(block);
    }
    *this = bigger;
}

template <int kSize>
void RecordTable<kSize>::Leaf::open(uint32_t row) {
    if (count == capacity) grow(capacity ? std::min(capacity * 2, kLeafSize) : 4);
    std::memmove(static_cast<void*>(arrays() + row + 1), arrays() + row, (count - row) * sizeof(Array));
    std::memmove(cmpers() + row + 1, cmpers() + row, (count - row) * sizeof(uint32_t));
    new (arrays() + row) Array;
    ++count;
}

template <int kSize>
void RecordTable<kSize>::Leaf::close(uint32_t row) {
    arrays()[row].~Array();
    --count;
    std::memmove(static_cast<void*>(arrays() + row), arrays() + row + 1, (count - row) * sizeof(Array));
    std::memmove(cmpers() + row, cmpers() + row + 1, (count - row) * sizeof(uint32_t));
}

// The place of the first cmper at or above the given one; past the last leaf when there is none.
template <int kSize>
auto RecordTable<kSize>::lower_bound(uint32_t cmper) const -> Place {
    if (last_.empty() || cmper > last_.back()) return {static_cast<uint32_t>(leaves_.size()), 0};
    // Most searches ask for the row of the last one, or for the next.
    if (recent_.leaf < leaves_.size()) {
        const Leaf& leaf = leaves_[recent_.leaf];
        const uint32_t* cmpers = leaf.cmpers();
        if (recent_.row < leaf.count && cmpers[recent_.row] <= cmper) {
            if (cmpers[recent_.row] == cmper) return recent_;
            if (recent_.row + 1 < leaf.count && cmper <= cmpers[recent_.row + 1])
                return recent_ = {recent_.leaf, recent_.row + 1};
        }
    }
    const uint32_t found = first_not_below(last_.data(), static_cast<uint32_t>(last_.size()), cmper);
    const Leaf& leaf = leaves_[found];
    // Cmpers are mostly given out without gaps: then the distance from the last one tells the row. Gaps can
    // only move it up.
    const uint32_t below_last = last_[found] - cmper;
    const uint32_t guess = below_last < leaf.count ? leaf.count - 1 - below_last : 0;
    return recent_ = {found, guess + first_not_below(leaf.cmpers() + guess, leaf.count - guess, cmper)};
}

template <int kSize>
auto RecordTable<kSize>::make(uint32_t cmper) -> Array& {
    Place place = lower_bound(cmper);
    if (at(place, cmper)) return leaves_[place.leaf].arrays()[place.row];
    if (place.leaf == leaves_.size()) {
        // Above all others: the last leaf is filled to the end before a new one starts.
        if (leaves_.empty() || leaves_.back().count == kLeafSize) {
            last_.reserve(leaves_.size() + 1);
            leaves_.emplace_back();
            last_.push_back(cmper);
        }
        place = {static_cast<uint32_t>(leaves_.size() - 1), leaves_.back().count};
    } else if (leaves_[place.leaf].count == kLeafSize) {
        split(place.leaf);
        if (place.row > kLeafSize / 2) place = {place.leaf + 1, place.row - kLeafSize / 2};
    }
    Leaf& leaf = leaves_[place.leaf];
    leaf.open(place.row);
    leaf.cmpers()[place.row] = cmper;
    last_[place.leaf] = leaf.last();
    ++size_;
    recent_ = place;
    return leaf.arrays()[place.row];
}

template <int kSize>
void RecordTable<kSize>::split(uint32_t index) {
    constexpr uint32_t kHalf = kLeafSize / 2;
    Leaf upper;
    upper.grow(kLeafSize);
    Leaf& lower = leaves_[index];
    std::memcpy(upper.block, static_cast<void*>(lower.arrays() + kHalf), kHalf * sizeof(Array));
    std::memcpy(upper.cmpers(), lower.cmpers() + kHalf, kHalf * sizeof(uint32_t));
    lower.count = upper.count = kHalf;
    last_.insert(last_.begin() + index, lower.last());
    leaves_.insert(leaves_.begin() + index + 1, upper);
}

template <int kSize>
void RecordTable<kSize>::remove(uint32_t cmper) {
    const Place place = lower_bound(cmper);
    if (!at(place, cmper)) return;
    Leaf& leaf = leaves_[place.leaf];
    leaf.close(place.row);
    --size_;
    if (leaf.count) {
        last_[place.leaf] = leaf.last();
        return;
    }
    std::free(leaf.block);
    leaves_.erase(leaves_.begin() + place.leaf);
    last_.erase(last_.begin() + place.leaf);
}

template <int kSize>
void RecordTable<kSize>::clear() {
    for (Leaf& leaf : leaves_) {
        for (uint32_t row = 0; row < leaf.count; ++row) leaf.arrays()[row].~Array();
        std::free(leaf.block);
    }
    leaves_.clear();
    last_.clear();
    size_ = 0;
}

template <int kSize>
template <class Change>
void RecordTable<kSize>::renumber(Change change) {
    for (size_t leaf = 0; leaf < leaves_.size(); ++leaf) {
        for (uint32_t& cmper : std::span(leaves_[leaf].cmpers(), leaves_[leaf].count)) cmper = change(cmper);
        last_[leaf] = leaves_[leaf].last();
    }
}

template <int kSize>
template <class Visit>
void RecordTable<kSize>::for_each(Visit visit) {
    for (Leaf& leaf : leaves_)
        for (uint32_t row = 0; row < leaf.count; ++row) visit(leaf.cmpers()[row], leaf.arrays()[row]);
}

template <int kSize>
size_t RecordTable<kSize>::run_from(uint32_t cmper) const {
    Place place = lower_bound(cmper);
    if (!at(place, cmper)) return 0;
    size_t run = 0;
    for (; place.leaf < leaves_.size(); ++place.leaf, place.row = 0) {
        const Leaf& leaf = leaves_[place.leaf];
        const uint32_t* first = leaf.cmpers() + place.row;
        const uint32_t* end = leaf.cmpers() + leaf.count;
        if (*first != cmper + run) break;
        // In a run the cmpers rise as fast as their places; after its end they are ahead for good.
        const uint32_t* gap =
            std::partition_point(first, end, [&](const uint32_t& at) { return at - *first == &at - first; });
        run += gap - first;
        if (gap != end) break;
    }
    return run;
}

template <int kSize>
size_t RecordTable<kSize>::count_from(uint32_t cmper) const {
    const Place place = lower_bound(cmper);
    size_t count = 0;
    for (uint32_t leaf = place.leaf; leaf < leaves_.size(); ++leaf) count += leaves_[leaf].count;
    return count - place.row;
}

template <int kSize>
StoreFigures RecordTable<kSize>::figures() const {
    StoreFigures figures{.bytes = leaves_.capacity() * sizeof(Leaf) + last_.capacity() * sizeof(uint32_t)};
    for (const Leaf& leaf : leaves_) {
        constexpr size_t kRow = sizeof(Array) + sizeof(uint32_t);
        figures.bytes += leaf.capacity * kRow;
        figures.spare += (leaf.capacity - leaf.count) * kRow;
        for (uint32_t row = 0; row < leaf.count; ++row) {
            const Array& array = leaf.arrays()[row];
            figures.records += array.size();
            figures.bytes += array.heap_size();
            if (array.heap_size()) figures.spare += array.heap_size() - size_t(array.size()) * kSize;
        }
    }
    return figures;
}
