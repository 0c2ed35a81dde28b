#include <gmock/gmock.h>

#include <string>

#include "engine/containers/pointer_list.h"
#include "engine/containers/smart_pointer.h"

namespace {

struct Item {
    explicit Item(std::string n = "new") : name(std::move(n)) {}
    Item(const Item& other) : name(other.name) {
        if (name == "uncopyable") throw 1;
    }
    virtual ~Item() { deleted += name; }
    std::string name;
    static inline std::string deleted;
};

std::string deleted() { return std::exchange(Item::deleted, ""); }

TEST(PointerList, DeletesWhatItDrops) {
    {
        PTRLIST<Item> list;
        for (const char* name : {"a", "b", "c", "d", "e", "f", "g"}) list.AddItem(new Item(name));
        EXPECT_TRUE(list.InsertItems(7, 1, nullptr));
        EXPECT_TRUE(list.SetSize(6) && list.SetSize(9));
        EXPECT_EQ(list.AddItems(2, nullptr), -1);
        EXPECT_EQ(list.count(), 6);
        EXPECT_EQ(deleted(), "g");
        delete list.RemoveItem(1);
        EXPECT_EQ(deleted(), "b");
        EXPECT_EQ(list.RemoveItem(5), nullptr);
        EXPECT_TRUE(list.DeleteItems(0, 1) && list.DeleteItems(99, 0));
        EXPECT_FALSE(list.DeleteItems(2, 4));
        EXPECT_EQ(deleted(), "aef");
    }
    EXPECT_EQ(deleted(), "cd");
}

TEST(SmartPointer, CopiesItsObject) {
    const Item original("x");
    TmxSmartPtr<Item> a(original), b(a), empty(static_cast<const Item*>(nullptr));
    b->name = "y";
    EXPECT_EQ(a->name, "x");
    const Item* held = a.get();
    a = *&a;
    EXPECT_EQ(a.get(), held);
    EXPECT_EQ(deleted(), "");
    a = empty;
    EXPECT_FALSE(a);
    EXPECT_EQ(deleted(), "x");
}

TEST(SmartPointer, TheStrictOneAlwaysHoldsOne) {
    TMXLIST<TmxStrictSmartPtr<Item>> list;
    list.SetSize(2);
    TmxStrictSmartPtr<Item> a(Item("a")), b(std::move(a)), bad;
    a = TmxStrictSmartPtr<Item>(a);
    EXPECT_EQ(a->name, "new");
    bad->name = "uncopyable";
    EXPECT_THROW(b = bad, int);
    EXPECT_EQ(b->name, "a");
    list.InsertItems(1, 1, &b);
    for (int i = 0; i < 9; ++i) list.AddItem(list[1]);
    deleted();
    list.DeleteItems(1, 3);
    EXPECT_EQ(deleted(), "anewa");
    EXPECT_EQ(list[0]->name + list[1]->name, "newa");
}

}  // namespace
