#include "engine/libraries/packets/old_packets.h"

#include <gtest/gtest.h>

#include <random>
#include <vector>

#include "engine/engraving/expressions/shape_expression.h"
#include "engine/engraving/expressions/text_expression.h"
#include "engine/files/conversion/early/old_shapes.h"
#include "engine/graphics/fonts/document_fonts.h"
#include "engine/graphics/paths/shape_records.h"
#include "engine/libraries/branches/definitions.h"
#include "engine/libraries/branches/shapes.h"
#include "engine/libraries/kinds/kind_readers.h"
#include "engine/libraries/kinds/library_kinds.h"
#include "engine/playback/settings/output_channels.h"
#include "engine/records/playback_tags.h"
#include "engine/score/marks/articulations.h"
#include "engine/score/marks/chords.h"
#include "engine/score/marks/enclosure.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/options/options.h"
#include "engine/store/tables/others.h"
#include "engine/store/tags.h"
#include "engine/store/undo/edits.h"
#include "engine/utility/texts/texts.h"
#include "libraries/packets/packet_files.h"
#include "platform/windows/alerts.h"
#include "support/edit_checks.h"
#include "support/score_text.h"
#include "texts/4600-edits.h"

namespace {

constexpr uint32_t kReleaseTwo = 0;  // its files had no version

// One list, which stands at its first packet. The packets have today's tags here.
struct OldLibrary : PacketFile {
    OldLibrary(uint32_t version, const std::vector<OLD_LIBPACKET>& packets)
        : PacketFile(bytes_of(packets), false, version) {
        next();
    }

private:
    static std::string bytes_of(const std::vector<OLD_LIBPACKET>& packets) {
        std::string bytes;
        for (OLD_LIBPACKET packet : packets) {
            packet.tag =
                packet.tag < kFirstDetailTag ? NewToOldOtherTag(packet.tag) : NewToOldDetailTag(packet.tag);
            bytes.append(reinterpret_cast<const char*>(&packet), sizeof packet);
        }
        return bytes.append(2, '\0');
    }
};

TEST(OldLibraries, BringDefinitionsOfTheSecondRelease) {
    const support::Score score("4/4\ntreble: 1c5");
    OldLibrary articulations(kReleaseTwo, {{kArticulationTag, 1, {'.', 0x1800, 0x0302, 1, 0, 0x0101}}});
    const ARTICULATION dot(ReadArticulationLibraryBranch(articulations));
    EXPECT_EQ(dot.main_character(), '.');
    EXPECT_EQ(dot.altChar, '.');
    EXPECT_EQ(dot.defVert, 24);
    EXPECT_EQ(dot.velTop, 150);  // 3 to 2, in percent
    EXPECT_TRUE(dot.shapeFlags & kVelocityIsPercent);

    OldLibrary texts(kReleaseTwo, {{kTextExpressionTag, 1, {0x1801, 0, 0, 0, 0, 0x0100}},
                                   {kTextExpressionEnclosureTag, 1, {3, 4, 5, 1, 1, 100}},
                                   {kTextExpressionTag, 1, {'A'}}});
    const int16_t number = ReadExpressionLibraryBranch(texts, kTextExpressionTag);
    ENCLSPEC frame;
    ASSERT_TRUE(TextExprDef(number).has(kTextHasEnclosure));
    ASSERT_TRUE(LoadOther(kTextExpressionEnclosureTag, uint16_t(number), 0, &frame));
    EXPECT_EQ(frame.horzOffset, 3);
    EXPECT_EQ(frame.horzMargin, 5);
    EXPECT_EQ(frame.lineWidth, 256);

    OldLibrary chords(kReleaseTwo, {{kLearnedChordTag, 0x1234, {0x0F7F, 0x3123, 0xF045}}});
    ReadRecordTreeLibrary(chords);
    LearnedChordDef chord;
    ASSERT_TRUE(chord.LoadLearnedChord(0x0214, 0x0F5F, 0));
    EXPECT_EQ(chord.rootWord, 0x2123);
    EXPECT_EQ(chord.bassWord, 0x0045);
}

TEST(OldLibraries, BringShapesWithTheDataOfTheirExpression) {
    const support::Score score("4/4\ntreble: 1c5");
    const auto words_of = [](int16_t tag, uint16_t number) {
        OTHERBLOCK record;
        LoadOther(tag, number, 0, &record);
        return std::vector<uint16_t>(std::begin(record.words), std::end(record.words));
    };
    constexpr int16_t kCurvesAreSlurs = 0x4001;
    OldLibrary expressions(kReleaseTwo, {{kShapeExpressionTag, 1, {7, 9, 4, 5, 6, kCurvesAreSlurs}},
                                         {kShapeTag, 7, {3, 3}},
                                         {kOldShapeInstructionsTag, 3, {0x6376, 0x0206, 0x7374, 0x0200}},
                                         {kOldShapeDataTag, 3, {1, 0, 1, 0, 1, 0}},
                                         {kShapeExpressionTag, 1, {7, 0, 8, 0, 9, 0}}});
    const ShapeExprDef expression(ReadExpressionLibraryBranch(expressions, kShapeExpressionTag));
    EXPECT_EQ(expressions.current_id(), 0);
    EXPECT_EQ(expression.playValue2, 5);
    SHAPEDEF shape;
    ASSERT_TRUE(shape.LoadShapeDef(int16_t(expression.content)));
    EXPECT_EQ(words_of(kShapeInstructionsTag, shape.instructions),
              (std::vector<uint16_t>{0x736C, 0x0206, 0x6673, 0x0200, 0, 0}));
    EXPECT_EQ(words_of(kShapeDataTag, shape.data), (std::vector<uint16_t>{7, 0, 8, 0, 9, 0}));
    EXPECT_EQ(CountOtherCmpers(kShapeTag, 1, false), 1);

    constexpr uint16_t kTop = 200, kRight = 100;
    OldLibrary rectangle(kReleaseTwo, {{kShapeTag, 1, {0, 0, kTop, 0, 0, kRight}}});
    ASSERT_TRUE(shape.LoadShapeDef(int16_t(ReadShapeDefLibraryBranch(rectangle))));
    EXPECT_EQ(words_of(kShapeInstructionsTag, shape.instructions)[0], 0x736F);
    EXPECT_EQ(shape.shape_type, 0);
}

TEST(OldLibraries, NameFontsOnlyWhereTheyBringThem) {
    const support::Score score("4/4\ntreble: 1c5");
    const int16_t ours = AddOrvenaFontName("Liberation Sans", 1);
    OrvenaFonts[kFontVerses] = OrvenaFonts[kFontTextBlocks] = {ours, 11, 0};
    PackGlobals();
    // The font table of the second release had the names in records of twelve bytes.
    OldLibrary file(
        kReleaseTwo,
        {{40, kOptionsCmper, {9, 14, 0, 8, 15, 0}},
         {kFontTag,
          8,
          {'L' | 'i' << 8, 'b' | 'e' << 8, 'r' | 'a' << 8, 't' | 'i' << 8, 'o' | 'n' << 8, ' ' | 'S' << 8}},
         {kFontTag, 8, {'e' | 'r' << 8, 'i' | 'f' << 8}}});
    ReadOptionLibrary(file);
    EXPECT_EQ(file.error, 0);
    EXPECT_TRUE((OrvenaFonts[kFontTextBlocks] == ORVENAFONT{ours, 11, 0}));
    EXPECT_EQ(GetOrvenaFontName(OrvenaFonts[kFontVerses].id), "Liberation Serif");
    EXPECT_EQ(OrvenaFonts[kFontVerses].size, 15);
}

TEST(OldLibraries, BringSixInstrumentsARecord) {
    const support::Score score("4/4\ntreble: 1c5");
    OldLibrary file(kReleaseTwo, {{kOutputChannelTag, 0, {1, 2, 3, 4, 5, 0xC000}}, {142, 0, {40, 41, 42}}});
    ReadOutputRoutesLibrary(file);
    OutputChannel first, sixth;
    ASSERT_TRUE(first.LoadOutputChannel(1) && sixth.LoadOutputChannel(6));
    EXPECT_EQ(first.virtChan, 1);
    EXPECT_EQ(first.patch.GetPatchPC(), 41);
    EXPECT_EQ(sixth.virtChan, 0);
    EXPECT_EQ(sixth.patch.GetPatchPC(), 40);
    EXPECT_EQ(first.GetName(), "Instrument 1");
}

TEST(OldLibraries, BringOptionsInTodaysUnits) {
    const support::Score score("4/4\ntreble: 1c5");
    GRACEbackup = OVPU(31);  // which the library doesn't have
    PackGlobals();
    const std::string before = support::records_of_all_parts();
    OldLibrary file(0x03200000, {{34, kOptionsCmper, {1, 18, 0, 20, 7, 5}}});
    {
        Edit edit(kUndoRenameInstrument);
        ReadOptionLibrary(file);
        EXPECT_EQ(file.error, 0);
        OTHERBLOCK beams;
        ASSERT_TRUE(LoadOther(34, kOptionsCmper, 0, &beams));
        const uint16_t expected[] = {12, 18, 0, 20, 84, 60};
        EXPECT_TRUE(std::ranges::equal(beams.words, expected));
        EXPECT_EQ(GRACEbackup, OVPU(31));
    }
    EXPECT_EQ(support::records_of_all_parts(), before);
}

// Whatever they hold is read or refused, and can be taken back.
TEST(OldLibraries, MayHoldAnything) {
    const support::Score score("4/4\ntreble: 1c5");
    PackGlobals();
    const std::string before = support::records_of_all_parts();
    const platform::AlertRecorder alerts;
    constexpr int16_t kTags[] = {
        kArticulationTag,         kTextExpressionTag, kTextExpressionEnclosureTag, kShapeTag,
        kChordSuffixTag,          kLearnedChordTag,   kOutputChannelTag,           142,
        kTextRepeatDefinitionTag, kShapeExpressionTag};
    int accepted = 0;
    for (unsigned seed = 1; seed < 50; ++seed) {
        SCOPED_TRACE(seed);
        std::mt19937 random(seed);
        const auto below = [&random](int limit) { return int(random() % unsigned(limit)); };
        std::vector<OLD_LIBPACKET> packets(size_t(1 + below(12)));
        const bool options = below(2);
        for (OLD_LIBPACKET& packet : packets) {
            packet.tag = options ? int16_t(15 + below(99)) : kTags[below(std::size(kTags))];
            packet.cmper = options ? kOptionsCmper : uint16_t(below(3));
            constexpr int16_t kEdges[] = {0, 1, -1, INT16_MAX, INT16_MIN};
            for (uint16_t& word : packet.words)
                word = uint16_t(below(2) ? below(300) : below(2) ? kEdges[below(5)] : below(65536));
        }
        constexpr uint32_t kVersions[] = {0, 0x02000000, 0x03200209, 0x03500000, 0x03800203, 0x04000000};
        OldLibrary file(kVersions[below(std::size(kVersions))], packets);
        file.SetOrvenaFilePos(0);
        file.error = 0;
        LibraryChanges changes;
        Edit edit(kUndoRenameInstrument);
        accepted += ReadLibData(file, changes, [](int16_t) { return true; }) == 0;
    }
    EXPECT_GT(accepted, 0);
    EXPECT_EQ(support::records_of_all_parts(), before);
}

}  // namespace
