#include "engine/containers/list.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <memory>
#include <random>
#include <span>
#include <string>
#include <vector>

#include "support/support.h"

using testing::ElementsAre;

namespace {

// The same value as a number, as an owner that moves as bytes, and as one that needs its move constructor.
int32_t value_of(int32_t value) { return value; }
int32_t value_of(const std::string& text) { return text.empty() ? 0 : std::stoi(text); }
int32_t value_of(const TMXLIST<int32_t>& list) { return list.count() ? list.storage()[0] : 0; }

template <class T>
T made_of(int32_t value) {
    if constexpr (std::is_same_v<T, std::string>) {
        return value ? std::to_string(value) : std::string();
    } else if constexpr (std::is_same_v<T, int32_t>) {
        return value;
    } else {
        T list;
        if (value) list.AddItem(value);
        return list;
    }
}

template <class T>
int compare(const T* a, const T* b) {
    return value_of(*a) / 10 - value_of(*b) / 10;
}

template <class T>
class ListAgainstVector : public testing::Test {};
using Elements = testing::Types<int32_t, std::string, TMXLIST<int32_t>>;
TYPED_TEST_SUITE(ListAgainstVector, Elements);

// Every operation is done to a list and, by the standard's own means, to a vector of numbers.
TYPED_TEST(ListAgainstVector, AgreesOverRandomOperations) {
    using T = TypeParam;
    const auto end = std::chrono::steady_clock::now() + support::soak_time() / 3;
    unsigned seed = 0;
    do {
        std::mt19937 random(++seed);
        const auto below = [&](int32_t n) { return int32_t(random() % unsigned(n)); };
        TMXLIST<T> list;
        std::vector<int32_t> vector;
        for (int step = 0; step < 2000; ++step) {
            const int32_t count = int32_t(vector.size()), index = below(count + 3), n = below(5);
            const int32_t old = below(5);
            const bool exact = below(4) == 0, shrink = below(4) != 0, own = n <= count && below(3) == 0;
            const int32_t from = own ? below(count - n + 1) : 0;
            std::vector<int32_t> values(n);
            TMXLIST<T> others;
            for (int32_t i = 0; i < n; ++i) {
                values[i] = own ? vector[from + i] : 1 + below(100000);
                others.AddItem(made_of<T>(values[i]));
            }
            const T* source = own ? list.storage() + from : others.storage();
            const auto insert = [&](int32_t at) {
                if (at > int32_t(vector.size())) vector.resize(at);
                vector.insert(vector.begin() + at, values.begin(), values.end());
            };
            const auto erase = [&] {
                const auto at = vector.begin() + std::min(index, count);
                vector.erase(at, at + std::clamp(count - index, 0, old));
            };
            switch (below(12)) {
                case 0:
                    ASSERT_EQ(list.SetSize(index, exact), true);
                    vector.resize(index);
                    break;
                case 1:
                    if (n == 0) break;
                    ASSERT_EQ(list.AddItem(*source, exact), count);
                    vector.push_back(values[0]);
                    break;
                case 2:
                    if (n == 0) break;
                    ASSERT_EQ(list.AddItems(n, source, exact), count);
                    insert(count);
                    break;
                case 3:
                case 4:
                    ASSERT_EQ(list.InsertItems(index, n, n ? source : nullptr, exact), true);
                    insert(index);
                    break;
                case 5:
                    ASSERT_EQ(list.ReplaceItems(index, old, n, n ? source : nullptr), true);
                    erase();
                    insert(index);
                    break;
                case 6:
                    ASSERT_EQ(list.DeleteItems(index, old, exact, shrink), index < count);
                    erase();
                    break;
                case 7:
                    ASSERT_EQ(list.DeleteItem(index, exact, shrink), index < count);
                    if (index < count) vector.erase(vector.begin() + index);
                    break;
                case 8: {
                    if (index >= count || from + n > count || (from < index && index < from + n)) break;
                    ASSERT_TRUE(list.MoveItems(from, n, index));
                    const auto run = vector.begin() + from, to = vector.begin() + index;
                    from < index ? std::rotate(run, run + n, to) : std::rotate(to, run, run + n);
                    break;
                }
                case 9: {
                    const auto first = vector.begin() + std::min(index, count);
                    const auto by_tens = [](int32_t a, int32_t b) { return a / 10 < b / 10; };
                    ASSERT_EQ(list.Sort(compare<T>, index), !std::is_sorted(first, vector.end(), by_tens));
                    std::stable_sort(first, vector.end(), by_tens);
                    break;
                }
                case 10: {
                    const TMXLIST<T> copy = list;
                    ASSERT_TRUE(copy == list);
                    ASSERT_EQ(copy.capacity(), copy.count() * int32_t(sizeof(T)));
                    list = copy;
                    list.Trim();
                    break;
                }
                case 11:
                    if (count > 300) {
                        list.SetSize(20);
                        vector.resize(20);
                    }
            }
            ASSERT_EQ(list.count(), int32_t(vector.size()));
            ASSERT_EQ(list.storage() == nullptr, vector.empty());
            ASSERT_TRUE(std::equal(list.begin(), list.end(), vector.begin(),
                                   [](const T& item, int32_t value) { return value_of(item) == value; }))
                << "seed " << seed << ", step " << step;
        }
    } while (std::chrono::steady_clock::now() < end);
}

}  // namespace
