#include "platform/windows/menu_letters.h"

#include <gtest/gtest.h>

TEST(MenuLetters, EachItemGetsAKeyOfItsOwnWhileThereAreAny) {
    using Texts = std::vector<std::string>;
    const std::pair<Texts, Texts> kCases[] = {
        {{"Save", "Save As…", "", "Sound"}, {"&Save", "Save &As…", "", "S&ound"}},
        {{"Layer 1", "Layer 2"}, {"Layer &1", "Layer &2"}},
        {{"Zoom In", "Zoom Out", "Margins", "Zoom"}, {"Zoom &In", "Zoom &Out", "&Margins", "&Zoom"}},
        {{"Étude & Air", "ab", "ab", "ab"}, {"É&tude && Air", "&ab", "a&b", "ab"}},
    };
    for (const auto& [texts, marked] : kCases) EXPECT_EQ(platform::with_letters(texts), marked);
}
