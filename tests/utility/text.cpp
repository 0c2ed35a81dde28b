#include <gtest/gtest.h>

#include <vector>

#include "engine/utility/texts/char_string.h"
#include "engine/utility/texts/counted_string.h"
#include "engine/utility/texts/entities.h"
#include "engine/utility/texts/trim_string.h"
#include "engine/utility/texts/unicode.h"

namespace {

using Brightplay::CharString;

CharString changed(const char* text, void (CharString::*change)()) {
    CharString result = text;
    (result.*change)();
    return result;
}

TEST(CharString, KeepsCharactersWhole) {
    EXPECT_EQ(changed(" \t \u00A0\u00E0 due\u00A0\n", &CharString::Trim), "\u00E0 due");
    EXPECT_EQ(changed("\u00C0 \u00A0", &CharString::TrimRight), "\u00C0");
    EXPECT_EQ(changed("\u00A0\u0440", &CharString::TrimLeft), "\u0440");
    EXPECT_EQ(changed("\u00A0 ", &CharString::Trim), "");
    EXPECT_EQ(changed("fl\u00F6te \u0436\xFF", &CharString::toUpper), "FL\u00D6TE \u0416\xFF");
    EXPECT_EQ(changed("FL\u00D6TE", &CharString::toLower), "fl\u00F6te");
}

TEST(CharString, InsertsAndDeletesInsideOnly) {
    const auto inserted = [](int32_t index, int32_t count = 0) {
        CharString text = "abc";
        text.Insert("xy", index, count);
        return text;
    };
    EXPECT_EQ(inserted(1), "axybc");
    EXPECT_EQ(inserted(1, 1), "axbc");
    EXPECT_EQ(inserted(10), "abcxy");
    EXPECT_EQ(inserted(-1), "abc");
    const auto deleted = [](int32_t index, int32_t count) {
        CharString text = "abc";
        text.Delete(index, count);
        return text;
    };
    EXPECT_EQ(deleted(1, 5), "abc");
    EXPECT_EQ(deleted(1, 1), "ac");
    EXPECT_EQ(deleted(0, 3), "");
}

TEST(CharString, FindsPartsOfItself) {
    for (const auto& [name, extension] :
         {std::pair("song.mid", "mid"), {"a.b", ""}, {"x.musicx", ""}, {"x.music", "music"}, {"x", ""}}) {
        EXPECT_EQ(CharString(name).GetExtension(), extension) << name;
    }
    const CharString labels = "Strings,  High,,Violin";
    std::vector<std::string> tokens;
    for (int32_t at = 0; at < labels.size();) tokens.push_back(labels.NextToken(",", at).str());
    EXPECT_EQ(tokens, (std::vector<std::string>{"Strings", "High", "", "Violin"}));
    EXPECT_EQ(labels.Pos("i", 4), 11);
    EXPECT_EQ(labels.Pos("S", 1), -1);
    EXPECT_EQ(labels.Copy(16, 100), "Violin");
    EXPECT_EQ(CharString(" -12 bars").to_int(), -12);
}

TEST(CountedString, CutsBetweenCharacters) {
    uint8_t counted[256], more[256];
    pstrcpy(counted, std::string(250, 'a'));
    pstrcpy(more, "bcd\u00E9\u00E9");
    pstrcat(counted, more);
    EXPECT_EQ(pstr_text(counted), std::string(250, 'a') + "bcd\u00E9");
    pstrcpy(counted, "Page ");
    appendi2pstr(counted, 1203);
    EXPECT_EQ(pstr_text(counted), "Page 1203");

    std::string buffer = std::string(300, 'x') + '\0';
    EXPECT_EQ(pstr_text(ectops(buffer.data())), std::string(255, 'x'));
    EXPECT_EQ(eptocs(counted), 9);
    EXPECT_STREQ(reinterpret_cast<char*>(counted), "Page 1203");
}

TEST(Text, EntitiesComeBackAsWritten) {
    for (const char* plain : {"a & b < c", "\"it's\" &quot; &amp;lt;", ""}) {
        std::string text = plain;
        EscapeEntities(text);
        EXPECT_EQ(text.find_first_of("<>\"'"), std::string::npos);
        UnescapeEntities(text);
        EXPECT_EQ(text, plain);
    }
}

TEST(Text, ShortensToAWidth) {
    const auto measure = [](std::string_view text) { return 10.0 * to_utf16(text).size(); };
    for (const auto& [width, short_text] :
         {std::pair(61, "\u00C9tudes"), {60, "\u00C9tud\u2026"}, {21, "\u00C9\u2026"}, {5, "\u2026"}}) {
        std::string text = "\u00C9tudes";
        TrimString(text, width, measure);
        EXPECT_EQ(text, short_text) << width;
    }
}

}  // namespace
