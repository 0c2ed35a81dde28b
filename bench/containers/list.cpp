#include "engine/containers/list.h"

#include <algorithm>
#include <random>
#include <string>
#include <vector>

#include "support/bench.h"

namespace {

struct Record {
    int32_t key;
    int16_t fields[14];
    bool operator<(const Record& other) const { return key < other.key; }
};

constexpr int32_t kCount = 100000;

template <class T>
int compare(const T* a, const T* b) {
    return *a < *b ? -1 : *b < *a;
}

template <class T, class Make>
void compare_with_vector(const std::string& name, Make make) {
    bench::compare(
        "TMXLIST append " + name,
        [make] {
            TMXLIST<T> list;
            for (int32_t i = 0; i < kCount; ++i) list.AddItem(make(i));
            bench::keep(list.storage());
        },
        [make] {
            std::vector<T> vector;
            for (int32_t i = 0; i < kCount; ++i) vector.push_back(make(i));
            bench::keep(vector.data());
        },
        2);

    std::mt19937 random(1);
    TMXLIST<T> list;
    for (int32_t i = 0; i < kCount; ++i) list.AddItem(make(int32_t(random() >> 1)));
    const std::vector<T> vector(list.begin(), list.end());
    bench::compare(
        "TMXLIST sort " + name,
        [list] {
            TMXLIST<T> sorted = list;
            sorted.Sort([](const T* a, const T* b) { return compare(a, b); });
            bench::keep(sorted.storage());
        },
        [vector] {
            std::vector<T> sorted = vector;
            std::sort(sorted.begin(), sorted.end());
            bench::keep(sorted.data());
        },
        2);
}

}  // namespace

BENCHES {
    compare_with_vector<int32_t>("numbers", [](int32_t i) { return i; });
    compare_with_vector<Record>("records", [](int32_t i) { return Record{i, {}}; });
    compare_with_vector<std::string>("strings", [](int32_t i) { return std::to_string(i); });
}
