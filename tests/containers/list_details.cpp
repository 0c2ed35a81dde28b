#include <gmock/gmock.h>

#include <array>
#include <span>
#include <stdexcept>
#include <string>

#include "engine/containers/list.h"

using testing::ElementsAre;
using testing::ElementsAreArray;

namespace {

template <class T>
TMXLIST<T> list_of(std::initializer_list<T> items) {
    TMXLIST<T> list;
    list.AddItems(int32_t(items.size()), std::data(items));
    return list;
}

int by_value(const int32_t* a, const int32_t* b) { return (*a > *b) - (*a < *b); }

// An element that counts the living and can refuse to be copied.
struct Counted {
    Counted() : text("new") { ++alive; }
    explicit Counted(std::string t) : text(std::move(t)) { ++alive; }
    Counted(const Counted& other) : text(other.text) {
        if (copies_left-- == 0) throw std::runtime_error("no copy");
        ++alive;
    }
    Counted(Counted&& other) noexcept : text(std::move(other.text)) { ++alive; }
    Counted& operator=(const Counted&) = default;
    ~Counted() { --alive; }

    std::string text;
    static inline int alive = 0;
    static inline int copies_left = -1;
};

TEST(List, CapacityFollowsTheCount) {
    struct Step {
        int32_t count;
        bool exact, shrink;
        int32_t capacity;
    };
    const auto capacities = [](auto element, std::initializer_list<Step> steps) {
        TMXLIST<decltype(element)> list;
        for (const Step& step : steps) {
            EXPECT_TRUE(list.ResizeArray(step.count, step.exact, step.shrink));
            EXPECT_EQ(list.count(), step.count);
            EXPECT_EQ(list.capacity(), step.capacity) << step.count << " of " << sizeof element;
        }
    };
    capacities(int16_t(), {{1, false, true, 32},
                           {17, false, true, 64},
                           {65, false, true, 256},
                           {64, false, false, 128},
                           {65, false, true, 256},
                           {64, false, true, 128},
                           {64, true, true, 128},
                           {3, true, true, 6},
                           {4, false, true, 12},
                           {4, true, true, 8},
                           {3, false, true, 32},
                           {0, false, false, 0},
                           {1, true, true, 2}});
    capacities(std::array<char, 12>(), {{1, false, true, 24}, {3, false, true, 48}});
    capacities(std::array<char, 44>(), {{1, false, true, 44}, {3, false, true, 176}});
}

TEST(List, RefusesWhatCantBe) {
    auto list = list_of<int32_t>({1, 2, 3});
    const int32_t source[] = {9}, huge = 1 << 30;
    int32_t out = 5;
    EXPECT_FALSE(list.SetSize(-1));
    EXPECT_FALSE(list.SetSize(huge));
    EXPECT_FALSE(list.SetSizeRaw(-1));
    EXPECT_FALSE(list.ResizeArray(huge, true, true));
    EXPECT_EQ(list.AddItems(-1, source), -1);
    EXPECT_EQ(list.AddItems(INT32_MAX, nullptr), -1);
    EXPECT_EQ(list.AddItems(TMXLIST<int32_t>()), -1);
    EXPECT_FALSE(list.InsertItems(1, -1, source));
    EXPECT_FALSE(list.InsertItems(INT32_MAX, 1, source));
    EXPECT_FALSE(list.InsertItems(0, TMXLIST<int32_t>()));
    EXPECT_FALSE(list.ReplaceItems(-1, 1, 1, source));
    EXPECT_FALSE(list.ReplaceItems(0, 3, huge, nullptr));
    EXPECT_FALSE(list.DeleteItems(3, 1));
    EXPECT_FALSE(list.DeleteItems(0, -1));
    EXPECT_FALSE(list.MoveItems(0, 1, 3));
    EXPECT_FALSE(list.MoveItems(0, 3, 1));
    EXPECT_FALSE(list.MoveItems(2, 2, 0));
    EXPECT_FALSE(list.MoveItemsRaw(2, 2, 0));
    EXPECT_FALSE(list.GetItem(3, out) || list.GetItem(-1, out) || list.PutItem(3, out));
    EXPECT_EQ(list.GetItemPtr(-1), nullptr);
    EXPECT_TRUE(list.Append(TMXLIST<int32_t>()));
    EXPECT_EQ(out, 5);
    EXPECT_THAT(list, ElementsAre(1, 2, 3));
}

TEST(List, NewSlotsNeverShowRemovedElements) {
    auto list = list_of<int32_t>({1, 2, 3, 4, 5});
    list.SetSize(2);
    list.SetSize(3);
    list.AddItem();
    list.InsertItems(1, 1, nullptr);
    list.SetSizeRaw(3);
    list.SetSizeRaw(6);
    list.InsertItems(7, 0, nullptr);
    EXPECT_THAT(list, ElementsAre(1, 0, 2, 0, 0, 0, 0));
}

TEST(List, ABadIndexGivesAFreshDefault) {
    TMXLIST<std::string> list, other;
    list[3] = "lost";
    EXPECT_EQ(&list[-1], &other[0]);
    EXPECT_EQ(other[0], "");
    list[0] = "kept";
    EXPECT_EQ(std::as_const(list)[0], "");
    EXPECT_EQ(list.GetItemRef(0), "");
}

TEST(List, AFailedCopyLeavesASoundList) {
    {
        TMXLIST<Counted> list, more;
        for (const char* text : {"a", "b", "c"}) list.AddItem(Counted(text)), more.AddItem(Counted(text));
        const auto fails = [&](auto change) {
            Counted::copies_left = 1;
            EXPECT_THROW(change(), std::runtime_error);
            Counted::copies_left = -1;
            EXPECT_EQ(Counted::alive, list.count() + more.count());
        };
        const auto texts = [&] {
            std::string all;
            for (const Counted& item : list) all += item.text;
            return all;
        };
        fails([&] { list.InsertItems(1, more); });
        EXPECT_EQ(texts(), "aabc");
        fails([&] { list.AddItems(more); });
        EXPECT_EQ(texts(), "aabca");
        fails([&] { list = more; });
        fails([&] { TMXLIST<Counted> copy(more); });
        EXPECT_EQ(texts(), "aabca");
        list.KillItems(3, 9);
        EXPECT_EQ(texts(), "aabnewnew");
    }
    EXPECT_EQ(Counted::alive, 0);
}

TEST(List, SearchesASortedList) {
    const auto list = list_of<int32_t>({1, 3, 3, 3, 5});
    struct Case {
        int32_t key, gte, lte;
        bool found;
    };
    for (const Case& c : {Case{0, 0, -1, false},
                          {1, 0, 0, true},
                          {2, 1, 0, false},
                          {3, 2, 2, true},
                          {4, 4, 3, false},
                          {6, 5, 4, false}}) {
        int32_t above = -9, below = -9;
        bool found = !c.found;
        EXPECT_EQ(list.GTESearch(by_value, c.key, &above, &found), c.gte) << c.key;
        EXPECT_EQ(found, c.found) << c.key;
        EXPECT_EQ(list.LTESearch(by_value, c.key, &below, &found), c.lte) << c.key;
        EXPECT_EQ(above, c.gte < 5 ? list[c.gte] : -9);
        EXPECT_EQ(below, c.lte >= 0 ? list[c.lte] : -9);
    }
}

TEST(List, FindsByEquivalenceOrByATest) {
    struct Style {
        int32_t font, size;
        bool Equivalent(const Style& other) const { return font == other.font; }
    };
    const auto list = list_of<Style>({{1, 10}, {2, 20}, {2, 30}});
    Style out{};
    EXPECT_EQ(list.FindItem({2, 0}, &out), 1);
    EXPECT_EQ(out.size, 20);
    EXPECT_EQ(list.FindItem({0, 15}, &out,
                            [](const Style& item, const Style& key) { return item.size > key.size; }),
              1);
    EXPECT_EQ(list.FindItem({3, 30}, &out, nullptr), -1);
}

TEST(List, AVisitorStopsTheWalkAndMayThenChangeTheList) {
    auto list = list_of<int32_t>({1, 2, 3, 4});
    int32_t calls = 0;
    const auto remove_three = [](TMXLIST<int32_t>& l, int32_t index, int32_t* item, void* data) {
        ++*static_cast<int32_t*>(data);
        return *item != 3 || !l.DeleteItem(index);
    };
    EXPECT_FALSE(list.Iterate(remove_three, &calls));
    EXPECT_EQ(calls, 3);
    EXPECT_THAT(std::span<int32_t>(list), ElementsAre(1, 2, 4));
    EXPECT_TRUE(list.Iterate(remove_three, &calls));
}

TEST(List, SortSurvivesAComparisonThatContradictsItselfOrThrows) {
    TMXLIST<std::string> list;
    for (int i = 100; i < 300; ++i) list.AddItem(std::to_string(i) + " is a text that needs the heap");
    const TMXLIST<std::string> before = list;
    int calls = 0;
    list.Sort([&](auto*, auto*) { return ++calls % 3 - 1; });
    EXPECT_THROW(
        list.Sort([&](auto*, auto*) { return ++calls % 500 ? 1 : throw std::runtime_error("stop"); }),
        std::runtime_error);
    list.Sort([](const std::string* a, const std::string* b) { return a->compare(*b); });
    EXPECT_TRUE(list == before);
}

}  // namespace
