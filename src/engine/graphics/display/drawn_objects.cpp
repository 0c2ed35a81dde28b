#include "engine/graphics/display/drawn_objects.h"

#include <algorithm>

template <class Key>
int32_t DrawnObjects::find(const Index<Key>& index, const Key& key) {
    const auto after = std::ranges::upper_bound(index, key, {}, &std::pair<Key, int32_t>::first);
    return after != index.begin() && after[-1].first == key ? after[-1].second : -1;
}
template int32_t DrawnObjects::find(const Index<uint32_t>&, const uint32_t&);
template int32_t DrawnObjects::find(const Index<Place>&, const Place&);

template <class Entry>
static void insert(std::vector<Entry>& index, const Entry& entry) {
    index.insert(std::ranges::upper_bound(index, entry), entry);
}

template <class Entry>
static void erase(std::vector<Entry>& index, const Entry& entry) {
    const auto found = std::ranges::lower_bound(index, entry);
    if (found != index.end() && *found == entry) index.erase(found);
}

bool DrawnObjects::has_place(const ObjInfo& object) {
    return object.code >= DLOBJ_MEASURE && object.code <= DLOBJ_STAFF_MEASURE_LAYER;
}

int32_t DrawnObjects::add(const ObjInfo& object) {
    const int32_t number = int32_t(all_.size());
    all_.push_back(object);
    insert(by_id_, {object.id, number});
    if (has_place(object)) insert(by_place_, {{object.measure, object.staff, object.layer}, number});
    return number;
}

void DrawnObjects::remove(int32_t number) {
    ObjInfo& object = all_[number];
    erase(by_id_, {object.id, number});
    if (has_place(object)) erase(by_place_, {{object.measure, object.staff, object.layer}, number});
    object = {};
}

void DrawnObjects::clear() {
    all_.clear();
    by_id_.clear();
    by_place_.clear();
}

std::vector<int32_t> DrawnObjects::compact() {
    std::vector<int32_t> numbers;
    int32_t next = 0;
    for (const ObjInfo& object : all_) numbers.push_back(object.id ? next++ : -1);
    std::erase_if(all_, [](const ObjInfo& object) { return object.id == 0; });
    for (auto& [id, number] : by_id_) number = numbers[number];
    for (auto& [place, number] : by_place_) number = numbers[number];
    return numbers;
}
