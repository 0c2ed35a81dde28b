#include "engine/utility/menu_items.h"

#include <gtest/gtest.h>

#include "engine/utility/texts/texts.h"

using platform::command;
using platform::Menu;
using platform::MenuItem;

TEST(MenuItems, one_menu_changes_the_first_item_of_a_command) {
    const auto item = [](platform::Command code) {
        MenuItem item;
        item.code = code;
        return item;
    };
    Menu menu;
    auto below = std::make_shared<Menu>();
    below->items = {item(command("two ")), item(command("one "))};
    menu.items = {item(0), item(command("one "))};
    menu.items[0].submenu = below;

    EXPECT_EQ(MenuCheck(&menu, command("one "), true), below.get());
    EXPECT_TRUE(below->items[1].checked);
    EXPECT_FALSE(menu.items[1].checked);
    EXPECT_EQ(MenuEnable(&menu, command("none"), false), nullptr);
    EXPECT_EQ(SetEMenuItemText(&menu, command("two "), text_id(306, 1)), below.get());
    EXPECT_EQ(below->items[0].text, "Yes");
}
