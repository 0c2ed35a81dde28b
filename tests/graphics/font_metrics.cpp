#include "engine/graphics/fonts/font_metrics.h"

#include <gtest/gtest.h>

#include "engine/graphics/fonts/character_set.h"
#include "engine/records/fonts.h"

namespace {

constexpr uint16_t kRoman = kMacCharacterSets, kJapanese = kMacCharacterSets | 1;

}  // namespace

TEST(CharacterSet, converts_document_texts_both_ways) {
    struct Case {
        uint16_t set;
        const char* family;
        std::string bytes;
        std::u16string text;
    };
    for (const Case& c : std::initializer_list<Case>{
             {kRoman, "Serif", "H\x8Andel", u"Händel"},
             {uint16_t(kWindowsCharacterSets | 238), "Serif", "Dvo\xF8\xE1k", u"Dvořák"},
             {kJapanese, "Serif", "a\x89\xB9\xB1", u"a音ｱ"},
             {uint16_t(kMacCharacterSets | 4), "Serif", "\x8E", u"é"},  // no converter: Mac Roman
             {kSymbolCharacterSet, "Symbol", "ab\xA5", u"αβ∞"},
             {kSymbolCharacterSet, "Quillet Music", "\x26\xCF", u"\uF026\uF0CF"},
         }) {
        const CharacterSet& set = CharacterSet::of(c.set, c.family);
        EXPECT_EQ(set.to_unicode(std::string_view(c.bytes)), c.text);
        EXPECT_EQ(set.from_unicode(c.text), c.bytes);
    }
    EXPECT_EQ(CharacterSet::of(kJapanese).to_unicode(uint16_t{0xB989}), u'音');
    EXPECT_EQ(CharacterSet::of(kRoman).from_unicode(u"ab音"), std::nullopt);
    EXPECT_EQ(CharacterSet::music().from_unicode(u"&"), "&");  // a typed letter is the glyph at its code
}

TEST(FontMetrics, are_those_of_the_character_set_and_grow_with_the_size) {
    const CFontMetrics& serif =
        CFontMetrics::of("Liberation Serif", CharacterSet::of(kRoman), kFontUnderline);
    EXPECT_EQ(&serif, &CFontMetrics::of("Liberation Serif", CharacterSet::of(kRoman), 0));
    EXPECT_FLOAT_EQ(serif.GetCharWidth(0x8E, 10), serif.GetCharWidth('e', 10));  // é
    EXPECT_FLOAT_EQ(serif.GetCharWidth('e', 1000), 100 * serif.GetCharWidth('e', 10));
    EXPECT_LT(serif.GetKerning('A', 'V', 12), -0.5);

    const CFontMetrics& japanese = CFontMetrics::of("Liberation Serif", CharacterSet::of(kJapanese), 0);
    EXPECT_GT(japanese.GetCharWidth(0xB989, 10), 0);

    // Notes stay notes when their font is missing; a notehead is 1.18 spaces wide, 24 points are four spaces.
    const CFontMetrics& music = CFontMetrics::of("Old Notes", CharacterSet::music(), 0);
    EXPECT_EQ(music.font().family(), "Quillet Music");
    EXPECT_NEAR(music.GetCharWidth(207, 24), 1.18 * 6, 0.01);
}
