#pragma once

#include <compare>
#include <cstdint>
#include <utility>
#include <vector>

#include "engine/graphics/display/object_marks.h"

// An object in a display list: the offsets of its marks among the records. `end` is -1 while it is open.
struct ObjInfo {
    DISPLIST_INSTRUCTION code = DLOBJ_NONE;
    uint32_t id = 0;  // 0: deleted
    int32_t start = -1, end = -1;
    bool selected = false;
    // Of the objects of a measure, a staff in it, or a layer there: staff 0 and layer -1 mean all of them.
    int16_t staff = 0, measure = 0, layer = -1;
};

// The closed objects of a list, in the order in which they were closed, found by id or by place in the score.
// Numbers of objects stay until compact().
class DrawnObjects {
public:
    int32_t add(const ObjInfo& object);
    void remove(int32_t number);
    void clear();

    // -1 when there is none; the latest where several share a place.
    int32_t find(uint32_t id) const { return find(by_id_, id); }
    int32_t find(int16_t staff, int16_t measure, int16_t layer) const {
        return find(by_place_, {measure, staff, layer});
    }

    bool empty() const { return by_id_.empty(); }
    // Deleted ones too.
    std::vector<ObjInfo>& all() { return all_; }
    const std::vector<ObjInfo>& all() const { return all_; }
    ObjInfo& operator[](int32_t number) { return all_[number]; }
    const ObjInfo& operator[](int32_t number) const { return all_[number]; }

    // Forgets the deleted ones. Answers the new number of each.
    std::vector<int32_t> compact();

private:
    struct Place {
        int16_t measure, staff, layer;
        auto operator<=>(const Place&) const = default;
    };
    // Sorted. Objects mostly come in this order already.
    template <class Key>
    using Index = std::vector<std::pair<Key, int32_t>>;
    template <class Key>
    static int32_t find(const Index<Key>& index, const Key& key);
    static bool has_place(const ObjInfo& object);

    std::vector<ObjInfo> all_;
    Index<uint32_t> by_id_;
    Index<Place> by_place_;
};
