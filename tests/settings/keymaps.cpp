#include <gtest/gtest.h>

#include "app/settings/command_table.h"
#include "platform/event.h"
#include "platform/windows/menus.h"
#include "support/program.h"

using namespace platform;

namespace {

int32_t command_of(int16_t key, uint16_t modifiers = 0, KCMD_MODE mode = kSimpleEntryKeys) {
    KCCommandShortcut shortcut = KCCommandShortcut::Of(key, modifiers);
    gCommandTable.SearchTableByKey(shortcut, mode);
    return shortcut.command;
}

std::string stored_file() {
    std::string bytes;
    read_file(GetKeyMapsFile(), bytes);
    return bytes;
}

}  // namespace

TEST(Keymaps, TheFirstStartWritesTheDefaultKeysAndTheNextReadsThem) {
    support::Program program;
    EXPECT_NE(stored_file().find("2 10019 46 0 0 0 0=DUMMY"), std::string::npos);
    gCommandTable.Clear();
    ASSERT_TRUE(gCommandTable.Load(1, false));

    const struct {
        int16_t key;
        uint16_t modifiers;
        int32_t on_staff, on_tablature;
    } cases[] = {
        {'C', 0, 13011, 14072},
        {'C', kCapsLock, 13011, 14072},
        {'N', 0, 13005, 14082},
        {'8', kCommand | kOption | kShift, 10002, 10002},
        {kKeypad0Key + 5, 0, 10008, 14075},
        {kKeypadPlusKey, 0, 10021, 10021},
        {'/', 0, 10051, 10051},  // lent to tablature
        {'\\', 0, 13056, 0},     // but nothing about pitches
        {kDeleteKey, kOption, 10034, 10034},
        {'6', kOption | kShift, 10005, 14007},  // as French keyboards type Alt+6
        {'C', kControl, 0, 0},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(command_of(c.key, c.modifiers), c.on_staff) << c.key;
        EXPECT_EQ(command_of(c.key, c.modifiers, kTablatureKeys), c.on_tablature) << c.key;
    }
}

TEST(Keymaps, APersonsTableIsUsedAndOneThatCantBeReadIsLeftAlone) {
    const std::string head = "[ShortcutTableNames]\nTable Name 1=Mine\n[ShortcutTable:Mine]\n";
    const std::string own_key = "2 13011 81 0 0 0 0=DUMMY\n";
    const std::pair<std::string, bool> files[] = {
        {"; mine\n" + head + own_key + "7 1 1 0 0 0 0=no such mode\n", true},
        {head + own_key + "2 13012 87=DUMMY\n", false},
        {head, false},
        {"[ShortcutTable:Mine]\n" + own_key, false},
        {std::string("\0\xFF\xFE[", 4), false},
        {"", false},
    };
    support::Program program;
    for (const auto& [bytes, readable] : files) {
        ASSERT_FALSE(replace_file(GetKeyMapsFile(), bytes));
        program.restart();
        EXPECT_EQ(command_of('Q'), readable ? 13011 : 0) << bytes;
        EXPECT_EQ(command_of('C'), readable ? 0 : 13011) << bytes;
        EXPECT_EQ(stored_file(), bytes);
    }
}

TEST(Keymaps, MenusShowTheKeysOfTheStaffAtHand) {
    KCCommandTable table;
    table.LoadDefaults();
    Menu menu;
    for (const Command code : {command("SEqu"), command("SEuh"), command("ST10"), command("SEfb")})
        menu.items.push_back({.code = code});
    const auto shown = [&](KCMD_MODE mode) {
        table.UpdateMenuItemsText(menu, mode, false);
        std::string all;
        for (const MenuItem& item : menu.items) all += item.keys + '|';
        return all;
    };
    EXPECT_EQ(shown(kSimpleEntryKeys), "Alt+5|Num +|Ctrl+Num 0|Alt+/|");
    EXPECT_EQ(shown(kTablatureKeys), "Shift+5|Num +|Ctrl+Num 0|Alt+/|");
    table.Clear();
    EXPECT_EQ(shown(kSimpleEntryKeys), "||||");
    EXPECT_EQ(GetTmxCommandFromMenuID(command("ST10"), kTablatureKeys), 14080);
    EXPECT_EQ(GetTmxCommandFromMenuID(0, kSimpleEntryKeys), 0);
}
