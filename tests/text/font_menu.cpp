#include "engine/text/font_menu.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "engine/graphics/fonts/default_fonts.h"
#include "engine/store/document_store.h"
#include "platform/drawing/fonts.h"
#include "platform/windows/menus.h"

namespace {

TEST(FontMenu, ListsTheFontsOfMachineAndDocumentOnceEach) {
    const StCurrentDocument document(1);
    DeleteAllDocumentRecords();
    SetupTamsorFonts();
    const int16_t missing = AddOrvenaFontName("Liberation Script", 1);
    const int16_t serif = AddOrvenaFontName(platform::kSerifFamily, 1);

    DOC_FONT_MENU fonts;
    platform::Menu menu;
    fonts.fill(menu, serif, false);
    const auto item = [&](int16_t font) { return menu.items.at(size_t(fonts.GetMenuItemNum(font) - 1)); };
    EXPECT_EQ(fonts.GetMenuItemNum(kMusicFontID), 1);
    EXPECT_TRUE(item(missing).italic);
    EXPECT_EQ(fonts.GetMenuItemNum(missing) + 1, fonts.GetMenuItemNum(serif));
    EXPECT_TRUE(item(serif).checked && !item(serif).italic);
    EXPECT_EQ(std::ranges::count(menu.items, platform::kSerifFamily, &platform::MenuItem::text), 1);

    const auto mono = std::ranges::find(menu.items, "Liberation Mono", &platform::MenuItem::text);
    const int16_t chosen = int16_t(mono - menu.items.begin() + 1);
    const int16_t added = fonts.AddFontToDoc(chosen);
    EXPECT_EQ(GetOrvenaFontName(added), "Liberation Mono");
    EXPECT_EQ(DOC_FONT_MENU().GetMenuItemNum(added), chosen);
}

}  // namespace
