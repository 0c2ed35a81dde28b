#include <gtest/gtest.h>

#include <random>

#include "engine/files/document_saving.h"
#include "engine/graphics/fonts/document_fonts.h"
#include "engine/libraries/branches/definitions.h"
#include "engine/libraries/branches/shapes.h"
#include "engine/libraries/branches/texts.h"
#include "engine/libraries/kinds/library_kinds.h"
#include "engine/libraries/packets/definition_packets.h"
#include "engine/libraries/packets/library_file.h"
#include "engine/libraries/packets/old_packets.h"
#include "engine/libraries/packets/option_packets.h"
#include "engine/playback/settings/output_channels.h"
#include "engine/playback/settings/staff_play_spec.h"
#include "engine/records/playback_tags.h"
#include "engine/reports/page.h"
#include "engine/score/marks/articulations.h"
#include "engine/score/marks/chords.h"
#include "engine/score/marks/expression_assignments.h"
#include "engine/score/marks/expressions.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/entries.h"
#include "engine/store/tables/others.h"
#include "engine/store/tags.h"
#include "engine/store/undo/edits.h"
#include "libraries/score_of_uses.h"
#include "platform/windows/alerts.h"
#include "support/edit_checks.h"
#include "support/records.h"
#include "support/score_picture.h"
#include "support/score_text.h"
#include "support/support.h"

namespace {

constexpr int16_t kWrittenKinds[] = {kChordSuffixTag, kPercussionMapTag, kClefChartOption, kFretStyleTag};
constexpr int16_t kOtherKinds[] = {
    kArticulationTag, kTextExpressionTag, kShapeExpressionTag, kExecShapeTag, kTextRepeatDefinitionTag,
    kLineStyleTag,    kShapeTag,          kKeyFormatTag,       kFontsOption,  kStemConnectionsOption,
    kNumberedOptions, kPageFormatPacket,  kStaffStyleTag};

void write_definition(LIBFILE& file, int16_t kind, uint16_t number) {
    switch (kind) {
        case kArticulationTag:
            WriteArticulationLibraryBranch(file, int16_t(number));
            break;
        case kTextExpressionTag:
        case kShapeExpressionTag:
            WriteExpressionLibraryBranch(file, kind, int16_t(number));
            break;
        case kExecShapeTag:
            WriteExecShapeLibraryBranch(file, int16_t(number));
            break;
        case kTextRepeatDefinitionTag:
            WriteLibTextRepeatDef(file, int16_t(number));
            break;
        case kLineStyleTag:
            WriteLineStyleLibraryBranch(file, number);
            break;
        case kShapeTag:
            WriteShapeDefLibraryBranch(file, number);
            break;
        case kKeyFormatTag:
            WriteKeySigLibraryBranch(file, number);
            break;
        case kStaffStyleTag:
            WriteStaffStyleLibraryBranch(file, int16_t(number));
    }
}

void write_option(LIBFILE& file, int16_t tag) {
    OTHERBLOCK record;
    for (int16_t inci = 0; LoadOther(tag, kOptionsCmper, inci, &record); ++inci)
        file.write(OTLIB(tag, kOptionsCmper, record));
    for (const int16_t number : {1, 2}) {
        if (tag != kMeasureRestOption) WriteFontName(file, int16_t(kOwnFonts + number));
        if (tag == kMeasureRestOption || tag == kClefChartOption)
            WriteShapeDefLibraryBranch(file, uint16_t(number));
    }
}

void write_page_format(LIBFILE& file) {
    PAGEFORMATLIB format;
    format.record = uPageFormat;
    PAGEFORMATLIB2 rest;
    rest.systemPercent = uPageFormat.systemPercent, rest.staffHeight = uPageFormat.staffHeight;
    file.write(format), file.write(rest);
}

// Of the kinds that no command writes, as the program wrote them that had them.
void write_other_kind(LIBFILE& file, int16_t kind) {
    if (kind == kNumberedOptions)
        for (int16_t tag = kNumberedOptions; tag <= kClefChartOption; ++tag) write_option(file, tag);
    else if (kind == kPageFormatPacket)
        write_page_format(file);
    else if (kind < kClefChartOption)
        write_option(file, kind);
    else
        for (eOtherKey key; key.SweepOthers(kind); key.inci = kAfterLastInci)
            write_definition(file, kind, key.cmper);
    file.write(NULLPACKET());
}

class Libraries : public testing::Test {
protected:
    ~Libraries() override { library.DeleteOrvenaFile(); }

    void write(const std::function<void(LIBFILE&)>& lists, bool swapped = false) {
        LIBFILE file(library);
        if (swapped) return write_swapped(file, lists);
        ASSERT_EQ(WritePacketFile(file, kLibrarySegment, [&] { lists(file); }), 0);
    }
    // As programs of other machines did.
    static void write_swapped(LIBFILE& file, const std::function<void(LIBFILE&)>& lists) {
        OrvenaFileHeader header;
        file.OpenOrvenaFile(EFILE_WRITE);
        header.WriteNewOrvenaFileHeader(file, kCurrentFileVersion);
        file.version = kCurrentFileVersion, file.programVersion = kCurrentProgramVersion;
        file.platform = 1, file.swapped = true;
        header.WriteOrvenaFileHeader(file);
        const int32_t head = file.GetOrvenaFilePos();
        WriteOrvenaFileSegmentHeader(file, head, kLibrarySegment, 0, false);
        lists(file);
        const auto length = uint32_t(file.GetOrvenaFilePos() - head) - kSegmentHeadSize;
        WriteOrvenaFileSegmentHeader(file, head, kLibrarySegment, length, true);
        file.CloseOrvenaFile();
    }
    void write_all_kinds(bool swapped = false) {
        const auto lists = [](LIBFILE& file) {
            for (const int16_t kind : kWrittenKinds) WriteLibraryKind(file, kind);
            for (const int16_t kind : kOtherKinds) write_other_kind(file, kind);
        };
        write(lists, swapped);
    }
    std::string bytes() const {
        std::string all;
        platform::read_file(library.GetFullPath(), all);
        return all;
    }
    ORVENA_ERROR load() const {
        LIBFILE file(library);
        ORVENA_ERROR error = OpenTamsorLibrary(file, kLibraryFile);
        if (error) return error;
        Edit edit(1, kNoTool, true);
        LibraryChanges changes;
        error = ReadLibData(file, changes, [](int16_t) { return true; });
        file.CloseOrvenaFile();
        if (!error) edit.end();
        return error;
    }

    ORVENAFILE library{platform::temporary_folder() / "test.tql"};
};

}  // namespace

TEST_F(Libraries, AScoreTakesNothingFromALibraryOfItsOwn) {
    const ScoreOfUses score;
    const std::string before = support::records_of_all_parts();
    for (const int16_t kind : kWrittenKinds) {
        SCOPED_TRACE(kind);
        write([=](LIBFILE& file) { WriteLibraryKind(file, kind), WriteLibraryKind(file, kind); });
        EXPECT_EQ(load(), 0);
        EXPECT_EQ(support::records_of_all_parts(), before);
    }
    for (const int16_t kind : kOtherKinds) {
        SCOPED_TRACE(kind);
        write([=](LIBFILE& file) { write_other_kind(file, kind); });
        EXPECT_EQ(load(), 0);
        EXPECT_EQ(support::records_of_all_parts(), before);
    }
}

TEST_F(Libraries, StavesKeepInstrumentsOfTheSameName) {
    const support::Score score("4/4\ntreble: 1c5\nbass: 1c3");
    InstrumentRecords::StoreName(0, "Violin"), InstrumentRecords::StoreName(1, "Cello");
    write([](LIBFILE& file) { WriteLibraryKind(file, kOutputChannelTag); });
    const std::string before = support::records_of_all_parts();
    EXPECT_EQ(load(), 0);
    EXPECT_EQ(support::records_of_all_parts(), before);
    InstrumentRecords::StoreName(0, "Flute");  // which the library doesn't have
    EXPECT_EQ(load(), 0);
    EXPECT_EQ(KC_StaffPlaySpec::of_staff(1).GetOutputRoute(0), 1);  // the first by name
}

TEST_F(Libraries, AllKindsComeToAnotherScoreInEitherByteOrder) {
    std::string loaded;
    for (const bool swapped : {false, true}) {
        {
            const ScoreOfUses score;
            write_all_kinds(swapped);
        }
        const support::Score other("4/4\ntreble: 1c5");
        AddOrvenaFontName("Filler", 1);
        EXPECT_EQ(load(), 0);
        for (const int16_t kind :
             {kArticulationTag, kChordSuffixTag, kTextExpressionTag, kLineStyleTag, kFretStyleTag})
            EXPECT_EQ(CountOtherCmpers(kind, 1, false), 2) << kind;
        EXPECT_EQ(GetOrvenaFontName(ClefChart[kBassClef].font), "Liberation Sans");
        const std::string records = support::records_of_all_parts();
        if (swapped) {
            EXPECT_EQ(records, loaded);
        }
        loaded = records;
    }
}

TEST_F(Libraries, TheOldestHaveNoHeader) {
    const support::Score score("4/4\ntreble: 1c5");
    const OLD_LIBPACKET suffix{NewToOldOtherTag(kChordSuffixTag), 3, {'x', 0, 0, 0, 0, 0}};
    std::string all(reinterpret_cast<const char*>(&suffix), sizeof suffix);
    all.append(2, '\0');
    platform::replace_file(library.GetFullPath(), all);
    EXPECT_EQ(load(), 0);
    CHSUFFIX loaded;
    EXPECT_TRUE(loaded.LoadChordSuffix(1) && loaded.character == 'x');
    platform::replace_file(library.GetFullPath(), all + "?");
    EXPECT_EQ(load(), kFileKindUnknown);
}

// Two articulations, two texts, of which one is framed, and "m7": as the second release wrote them.
TEST_F(Libraries, MarksOfTheOldestAreDrawn) {
    constexpr int16_t kEnd = 0;
    const auto text = [](int16_t tag, uint16_t number, std::string_view letters) {
        OLD_LIBPACKET packet{tag, number, {}};
        letters.copy(reinterpret_cast<char*>(packet.words), kOtherSize);
        return packet;
    };
    const OLD_LIBPACKET packets[] = {
        {kArticulationTag, 1, {'.', 0x1800, 0, 0, 0, 0x0001}},
        {kArticulationTag, 2, {'>', 0x1800, 0x0504, 0, 0, 0x0101}},
        {kEnd},
        {kTextExpressionTag, 1, {0x0E01, 2, 0, 0, 0, 0}},
        text(kFontTag, 1, "Liberation S"),
        text(kFontTag, 1, "erif"),
        text(kTextExpressionTag, 1, "dolce"),
        {kTextExpressionTag, 2, {0x1201, 1, 0, 0, 0, 0x0100}},
        {kTextExpressionEnclosureTag, 2, {0, 0, 12, 1, 1, 100}},
        text(kTextExpressionTag, 2, "A"),
        {kEnd},
        {kChordSuffixTag, 1, {'m', 0, 0, 0x1201, 0, 0}},
        {kChordSuffixTag, 1, {'7', 40, 24, 0x0C01, 0, 0}},
        {kEnd},
    };
    std::string all;
    for (OLD_LIBPACKET packet : packets) {
        packet.tag = NewToOldOtherTag(packet.tag);
        all.append(reinterpret_cast<const char*>(&packet), packet.tag == kEnd ? 2 : sizeof packet);
    }
    platform::replace_file(library.GetFullPath(), all);

    const support::Score score("4/4\ntreble: 4c5 4c5 4c5 4c5");
    EXPECT_EQ(load(), 0);
    int32_t entry = 0;
    for (const int16_t number : {1, 2}) {
        HENTRY note(entry = GetNextEntryNumber(entry));
        note.flags |= kHasArticulations | kHasChords;
        note.flags2 |= kHasNoteExpressions;
        note.SaveEntry();
        ArticAssign articulation;
        articulation.articNum = uint16_t(number), articulation.vertOffset = 60;
        articulation.CreateArticAssign(entry);
        NoteExprAssign{number, 0, -200, 0, kNoteExpressionIsText}.SaveExprAssign(entry, -1);
        ChordAssign chord;
        chord.suffix = 1;
        chord.CreateChordAssign(entry);
    }
    EPage page;
    support::draw_page(page, 0, 200, "old-library");
    EXPECT_EQ(support::lost_records(), "");
    const ARTICULATION accent(2);
    EXPECT_EQ(accent.main_character(), '>');
    EXPECT_TRUE(TextExprDef(2).has(kTextHasEnclosure));
    int16_t characters = 0;
    EXPECT_TRUE(CHSUFFIX().LoadChordSuffix(1, 0, &characters));
    EXPECT_EQ(characters, 2);
}

TEST_F(Libraries, OneThatIsCutShortChangesNothing) {
    const ScoreOfUses score;
    write_all_kinds();
    const std::string whole = bytes(), before = support::records_of_all_parts();
    // A quick run takes some places: a prime number apart, so that they fall everywhere.
    const size_t step = support::soak_time() < std::chrono::seconds(10) ? 997 : 1;
    for (size_t length = 0; length < whole.size(); length += step) {
        platform::replace_file(library.GetFullPath(), whole.substr(0, length));
        ASSERT_NE(load(), 0) << length << " of " << whole.size();
    }
    EXPECT_EQ(support::records_of_all_parts(), before);
}

TEST_F(Libraries, OneWithMusicInItIsRefused) {
    const support::Score score("4/4\ntreble: 1c5");
    const std::string before = support::records_of_all_parts();
    for (const int tag :
         {int(kMeasureTag), int(kStaffTag), int(kFrameTag), int(kPageTag), int(kCellTag), int(kChordTag)}) {
        write([=](LIBFILE& file) {
            const auto packet = MakeLibPacket(int16_t(tag));
            packet->cmper = 1, packet->cmper2 = 1;
            file.write(*packet), file.write(NULLPACKET());
        });
        EXPECT_EQ(load(), kFileDamaged) << tag;
    }
    EXPECT_EQ(support::records_of_all_parts(), before);
}

// Whatever was accepted can be drawn, edited and saved.
TEST_F(Libraries, DamagedOnesAreRefusedOrHarmless) {
    const platform::AlertRecorder alerts;
    const ScoreOfUses score;
    write_all_kinds();
    const std::string whole = bytes();
    std::mt19937 random(1);
    int accepted = 0;
    for (int round = 0; round < 20; ++round) {
        std::string damaged = whole;
        for (size_t n = 1 + random() % 6; n > 0; --n) damaged[random() % whole.size()] = char(random());
        platform::replace_file(library.GetFullPath(), damaged);
        const ScoreOfUses other;
        if (load()) continue;
        ++accepted;
        EPage page;
        support::draw_page(page, 0, 60, "damaged-library");
        support::space_music();
        ORVENAFILE saved(platform::temporary_folder() / "damaged-library.tqs");
        EXPECT_EQ(SaveMusicFileCopy(saved), 0);
        saved.DeleteOrvenaFile();
    }
    EXPECT_GT(accepted, 0);
}
