// Fonts as PostScript gets them, judged by the tools for Type 1 fonts and by what the machine draws.
#include <gmock/gmock.h>

#include <chrono>
#include <cmath>
#include <map>
#include <random>

#include "engine/graphics/fonts/character_set.h"
#include "engine/graphics/fonts/font_metrics.h"
#include "engine/postscript/fonts/charmap.h"
#include "engine/postscript/fonts/font_file_stream.h"
#include "engine/postscript/fonts/page_fonts.h"
#include "engine/postscript/fonts/standard_fonts.h"
#include "engine/postscript/fonts/truetype.h"
#include "engine/postscript/ps_text.h"
#include "engine/records/fonts.h"
#include "postscript/judges.h"
#include "support/support.h"

namespace {

using testing::HasSubstr;
using testing::Not;
using Bytes = std::vector<std::byte>;

Bytes words(std::initializer_list<int> numbers) {
    Bytes bytes;
    for (const int n : numbers) bytes.insert(bytes.end(), {std::byte(n >> 8), std::byte(n)});
    return bytes;
}

// A table with one map for Microsoft's Unicode.
Bytes cmap(const Bytes& map) {
    Bytes table = words({0, 1, 3, 1, 0, 12});
    table.insert(table.end(), map.begin(), map.end());
    return table;
}

TEST(CharacterMaps, ReadTheirFormatsAndRefuseDamagedOnes) {
    constexpr int kDelta = 0x10000 - 29;
    const Bytes segments = words({4, 32, 0, 4, 0, 0, 0, 0x7E, 0xFFFF, 0, 0x20, 0xFFFF, kDelta, 1, 0, 0});
    Bytes beyond = segments;  // the first segment's glyphs would lie behind the table
    beyond[beyond.size() - 3] = std::byte(40);
    Bytes odd = segments;
    odd[7] = std::byte(3);
    const struct {
        Bytes map;
        FontError error;
        std::map<int, int> glyphs;
    } cases[] = {
        {segments, kFontOk, {{0x41, 36}, {0x1F, 0}, {0x7F, 0}}},
        {beyond, kNoUsableSubtable, {}},
        {odd, kNoUsableSubtable, {}},
        {words({6, 14, 0, 32, 2, 7, 9}), kFontOk, {{31, 0}, {32, 7}, {33, 9}, {34, 0}}},
        {words({6, 14, 0, 32, 3, 7, 9}), kNoUsableSubtable, {}},
        {words({0, 260, 0}), kNoUsableSubtable, {}},
        {words({12, 0, 0, 0}), kNoUsableSubtable, {}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(&c - cases);
        CSfntCharmapTable table;
        EXPECT_EQ(table.ReadFromStream(cmap(c.map)), c.error);
        const CSfntCmapSubtable* map =
            table.find(CSfntCharmapTable::kMicrosoft, CSfntCharmapTable::kMicrosoftUnicode);
        ASSERT_EQ(map != nullptr, c.error == kFontOk);
        for (const auto& [code, glyph] : c.glyphs)
            EXPECT_EQ(map->FindMappedGlyphIndex(uint16_t(code)), glyph);
    }
}

CTTtoT1::Tables tables_of(const platform::Font& font) {
    return [&font](const char* tag) { return font.table(tag); };
}

// Around the ink: some fonts keep lone points as marks.
platform::Rect ink(const platform::Path& outline) {
    using Verb = platform::Path::Verb;
    platform::Path drawn;
    const platform::Point* next = outline.points().data();
    for (size_t i = 0; i < outline.verbs().size(); ++i) {
        const Verb verb = outline.verbs()[i];
        const bool draws = i + 1 < outline.verbs().size() && outline.verbs()[i + 1] != Verb::close;
        if (verb == Verb::move && draws) drawn.move_to(next->x, next->y);
        if (verb == Verb::line) drawn.line_to(next->x, next->y);
        if (verb == Verb::cubic)
            drawn.cubic_to(next[0].x, next[0].y, next[1].x, next[1].y, next[2].x, next[2].y);
        next += verb == Verb::close ? 0 : verb == Verb::cubic ? 3 : 1;
    }
    return drawn.bounds();
}

// Liberation Serif has letters made of others, DejaVu turns and scales some.
TEST(TrueType, GivesTheOutlinesThatTheMachineDraws) {
    for (const char* family : {"Liberation Serif", "DejaVu Sans"}) {
        const platform::Font font(family, 2048);
        const CTTtoT1 file(tables_of(font));
        ASSERT_TRUE(file.ReadCurrentFont());
        ASSERT_EQ(file.units_per_em(), 2048);
        for (char16_t c = 0x21; c < 0x600; ++c) {
            const uint16_t glyph = file.glyph(c);
            if (!glyph) continue;
            ASSERT_EQ(glyph, font.glyph(c)) << int(c);
            EXPECT_NEAR(file.advance(glyph), font.advance(glyph), 0.6) << int(c);
            const platform::Rect ours = ink(file.outline(glyph)), theirs = ink(font.outline(glyph));
            EXPECT_NEAR(ours.left, theirs.left, 1.5) << int(c);
            EXPECT_NEAR(ours.right, theirs.right, 1.5) << int(c);
            EXPECT_NEAR(ours.bottom, -theirs.top, 1.5) << int(c);
            EXPECT_NEAR(ours.top, -theirs.bottom, 1.5) << int(c);
        }
    }
}

TEST(TrueType, DamagedTablesCrashNothing) {
    const platform::Font font("Liberation Sans", 2048);
    std::map<std::string, Bytes> whole;
    for (const char* tag : {"head", "glyf", "maxp", "hhea", "loca", "hmtx", "post", "cmap"})
        whole[tag] = font.table(tag);
    std::mt19937 random(1);
    const auto end = std::chrono::steady_clock::now() + support::soak_time();
    do {
        std::map<std::string, Bytes> damaged = whole;
        for (auto& [tag, table] : damaged) {
            if (random() % 2) continue;
            for (size_t i = 0; i <= random() % 200; ++i) table[random() % table.size()] = std::byte(random());
            if (random() % 4 == 0) table.resize(random() % table.size());
        }
        const CTTtoT1 file([&damaged](const char* tag) { return damaged[tag]; });
        for (int i = 0; i < 100; ++i) {
            const uint16_t glyph = i % 2 ? uint16_t(random()) : file.glyph(char16_t(random() % 0x500));
            file.outline(glyph).bounds();
            file.advance(glyph);
            file.GlyphIndexToGlyphName(glyph);
        }
    } while (std::chrono::steady_clock::now() < end);
}

// Character by character: a Windows font whose bytes mean other letters, the slanted form of a font without
// one, the music font, which isn't TrueType.
TEST(Type1, FontsAreReadByOthersAndHoldOnlyWhatIsUsed) {
    const CharacterSet &mac = CharacterSet::of(kMacCharacterSets),
                       &windows = CharacterSet::of(kWindowsCharacterSets);
    const struct {
        const CFontMetrics& metrics;
        std::vector<int> codes;
        std::vector<const char*> names;
    } cases[] = {
        {CFontMetrics::of("Liberation Serif", mac, 0),
         {'A', 0x8A, 0xA7},
         {"/A", "/adieresis", "/germandbls"}},
        {CFontMetrics::of("Liberation Serif", windows, 0), {0xE4, 0xDF}, {"/adieresis", "/germandbls"}},
        {CFontMetrics::of("VL Gothic", mac, kFontItalic), {'A'}, {"/uni0041"}},
        {CFontMetrics::of(platform::kMusicFamily, CharacterSet::music(), 0), {0x26, 0xCF}, {"/uniF026"}},
    };
    PSFonts fonts(true);
    std::vector<std::string> known;
    for (const auto& c : cases) {
        const PSFont& font = fonts.of(c.metrics);
        SCOPED_TRACE(font.name());
        EXPECT_THAT(known, Not(testing::Contains(font.name())));
        known.push_back(font.name());
        PSFont::Codes codes;
        for (const int code : c.codes) codes.set(size_t(code));
        PSText text;
        font.write(text, codes);
        const std::string clear = judged("t1disasm", text.str());
        for (const char* name : c.names) {
            EXPECT_THAT(clear, HasSubstr(std::string(name) + " put"));
            EXPECT_THAT(clear, HasSubstr(std::string(name) + " {"));
        }
        EXPECT_THAT(clear, HasSubstr("/CharStrings " + std::to_string(c.codes.size() + 1)));
    }
}

TEST(Type1, NumbersTakeTheirShortestForm) {
    const std::pair<int32_t, std::vector<int>> cases[] = {{0, {139}},
                                                          {107, {246}},
                                                          {108, {247, 0}},
                                                          {1131, {250, 255}},
                                                          {-108, {251, 0}},
                                                          {-1131, {254, 255}},
                                                          {1132, {255, 0, 0, 4, 108}},
                                                          {-32768, {255, 255, 255, 128, 0}}};
    for (const auto& [number, expected] : cases) {
        std::string bytes;
        CFontFileStream file(bytes);
        file.WriteCSEncodedNumber(number);
        EXPECT_EQ(std::vector<int>(reinterpret_cast<const uint8_t*>(bytes.data()),
                                   reinterpret_cast<const uint8_t*>(bytes.data()) + bytes.size()),
                  expected)
            << number;
    }
}

// Only named, a font is the printer's own, with the characters that the document means; some of them a
// printer has in its font "Symbol".
TEST(NamedFonts, AreThoseOfThePrinter) {
    const CharacterSet& mac = CharacterSet::of(kMacCharacterSets);
    PSFonts fonts(false);
    const PSFont& times = fonts.of(CFontMetrics::of("Times", mac, kFontBold));
    PSFont::Codes codes;
    codes.set(0x8A);
    PSText text;
    times.write(text, codes);
    EXPECT_EQ(text.str(), "%%IncludeFont: Times-Bold\n/Times-Bold /Times-Bold [ 138 /adieresis ] getfont\n");
    EXPECT_TRUE(times.needs_symbol(0xB0));
    EXPECT_FALSE(times.needs_symbol(0x8A));
    EXPECT_FALSE(fonts.of(CFontMetrics::of("DejaVu Sans", mac, 0)).needs_symbol(0xB0));
    EXPECT_EQ(GetAvailFontDataTypes("DejaVu Sans"), kHasType1 + kIsTrueType);
    EXPECT_EQ(GetAvailFontDataTypes("No Such Font"), 0);
}

}  // namespace
