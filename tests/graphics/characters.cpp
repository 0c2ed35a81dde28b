#include "engine/graphics/fonts/characters.h"

#include <gtest/gtest.h>

#include "engine/graphics/fonts/character_set.h"

TEST(Characters, two_bytes_in_the_sets_of_east_asia) {
    const CharacterSet& japanese = CharacterSet::of(kMacCharacterSets | 1);
    EXPECT_TRUE(japanese.begins_two_bytes('\x83'));
    EXPECT_FALSE(japanese.begins_two_bytes('A'));
    EXPECT_FALSE(japanese.begins_two_bytes('\xB1'));  // a letter of one byte
    EXPECT_FALSE(CharacterSet::of(kMacCharacterSets).begins_two_bytes('\x83'));

    uint16_t code;
    EXPECT_EQ(HardNextChar("\x83\x41", 0, 0, code), 1);  // the music font has one byte for each glyph
    EXPECT_EQ(code, 0x83);
    EXPECT_EQ(HardNextChar("A", 1, 0, code), 1);
    EXPECT_EQ(code, 0);
    EXPECT_EQ(HardWideCharToStr(0x4183), "\x83\x41");
    EXPECT_EQ(HardWideCharToStr(0xFF83), "\x83");
    EXPECT_EQ(HardWideCharToStr(0x4100), "");
}
