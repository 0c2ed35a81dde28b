#include <gmock/gmock.h>

#include <bit>

#include "engine/engraving/expressions/shape_expression.h"
#include "engine/engraving/expressions/text_expression.h"
#include "engine/libraries/branches/definitions.h"
#include "engine/libraries/branches/record_trees.h"
#include "engine/libraries/branches/shapes.h"
#include "engine/libraries/branches/texts.h"
#include "engine/libraries/packets/definition_packets.h"
#include "engine/libraries/packets/measure_packets.h"
#include "engine/score/attached/placed_graphics.h"
#include "engine/score/chords/fret_group.h"
#include "engine/score/chords/fret_style.h"
#include "engine/score/marks/chords.h"
#include "engine/score/pitch/key.h"
#include "engine/store/caret_commands.h"
#include "engine/store/tables/arrays.h"
#include "engine/store/tables/details.h"
#include "engine/store/tables/others.h"
#include "engine/store/tables/raw_texts.h"
#include "engine/store/tags.h"
#include "engine/text/caret_text.h"
#include "engine/text/stored_texts.h"
#include "engine/text/style_list.h"
#include "libraries/packets/packet_files.h"
#include "platform/windows/alerts.h"
#include "support/score_text.h"

namespace {

constexpr const char *kSans = "Liberation Sans", *kMono = "Liberation Mono";

int16_t line_shape(int length) {
    EGraphicsPath path;
    path.Append_st_startobject(0, 0);
    path.Append_st_rlineto(OVPU(length), 0);
    path.Append_st_stroke();
    path.Append_End();
    return path.SaveShape(0);
}

bool is_line(int shape, int length) {
    return EGraphicsPath(int16_t(shape)) == EGraphicsPath(line_shape(length));
}

std::string in_font(int16_t font, const std::string& text) {
    return GetCaret(kCaretFont, {.style = {.font = {font, 12, 0}}}, false) + text;
}

std::string font_of_text(int16_t kind, uint16_t number) {
    CaretTextReader piece(get_text(kind, number), {});
    piece.next();
    return GetOrvenaFontName(piece.style.font.id);
}

// What is written in one document is read in another, whose fonts and shapes have other numbers.
class Branches : public testing::TestWithParam<bool> {
protected:
    LIBFILE& carry(const std::function<void(LIBFILE&)>& write) {
        const auto all = [&](LIBFILE& file) { write(file), file.write(NULLPACKET()); };
        file.emplace(packet_bytes(all, GetParam()), GetParam());
        other.emplace("4/4\ntreble: 1c5", 2);
        AddOrvenaFontName(kMono, 1);
        line_shape(1), line_shape(2);
        file->next();
        return *file;
    }
    void TearDown() override {
        EXPECT_EQ(file->error, 0);
        EXPECT_EQ(file->current_id(), kNullPacket);
    }

    support::Score score{"4/4\ntreble: 1c5"};
    const int16_t sans = AddOrvenaFontName(kSans, 1);
    std::optional<support::Score> other;
    std::optional<PacketFile> file;
};

}  // namespace

INSTANTIATE_TEST_SUITE_P(ByteOrders, Branches, testing::Bool());

TEST_P(Branches, AShapeBringsItsFontsTextsArrowheadsAndPictures) {
    MEASGRAPHICASSIGNLIB source;
    source.data = "a picture";
    TGRAPHIC picture{.width = 77, .fileRef = 3, .embedNumber = source.EmbedClippedGraphic()};
    const OTHERBLOCK descriptor{{0, 0, 5}};
    SaveOther(kFileDescriptorTag, 3, 0, &descriptor);
    SaveStringToOthers(kFileNameTag, 5, 0, "a picture of some length.png");
    SaveShapeGraphic(picture, 9, -1);

    EGraphicsPath path;
    path.Append_st_startobject(0, 0);
    const int32_t font = path.Append_st_setfont({sans, 12, 0});
    const int32_t caps = path.Append_st_setarrowhead({kCapCustomArrow, kCapNone, line_shape(30), 0});
    const int32_t text =
        path.Append_st_textblock(CreateRawTextBlock(in_font(sans, "Ped."), kBlockText), kBlockText, 0, 0, 0);
    const int32_t graphic = path.AppendPathInst({.code = kPathGraphic, .count = 3});
    path.GetPathData(graphic)[2] = 9;
    path.Append_st_stroke();
    path.Append_End();
    const int16_t number = path.SaveShape(0);

    LIBFILE& in = carry([&](LIBFILE& out) {
        WriteShapeDefLibraryBranch(out, number), WriteShapeDefLibraryBranch(out, number);
    });
    in.reusesEqual = true;
    CreateRawTextBlock("Title", kBlockText);
    const uint16_t copy = ReadShapeDefLibraryBranch(in);
    EXPECT_EQ(ReadShapeDefLibraryBranch(in), copy);

    ASSERT_TRUE(path.LoadShape(int16_t(copy)));
    EXPECT_EQ(GetOrvenaFontName(int16_t(path.GetPathData(font)->whole)), kSans);
    EXPECT_TRUE(is_line(LineCapsOf(path.GetPathData(caps)).start_value, 30));
    EXPECT_EQ(GetAsciiText(kBlockText, uint16_t(path.GetPathData(text)->whole)), "Ped.");
    EXPECT_EQ(font_of_text(kBlockText, uint16_t(path.GetPathData(text)->whole)), kSans);
    MEASGRAPHICASSIGNLIB arrived;
    ASSERT_TRUE(LoadShapeGraphic(arrived.record, int16_t(path.GetPathData(graphic)[2].whole), 0));
    arrived.ClipEmbeddedGraphic();
    EXPECT_EQ(arrived.data, "a picture");
    EXPECT_EQ(arrived.record.width, 77);
    OTHERBLOCK place;
    LoadOther(kFileDescriptorTag, arrived.record.fileRef, 0, &place);
    EXPECT_EQ(LoadStringFromOthers(kFileNameTag, place.words[kFileNameWord], 0),
              "a picture of some length.png");
}

TEST_P(Branches, MarksBringAllThatTheyName) {
    ARTICULATION symbol;
    symbol.SetOrvenaFontMain({sans, 18, 0});
    symbol.shapeFlags = kAltSymbolIsShape, symbol.altShape = uint16_t(line_shape(40)), symbol.velTop = 7;
    symbol.SaveArticulation(20);

    EXECSHAPE swell;
    swell.shape = line_shape(50), swell.flags = kHasSampleList;
    swell.SaveExecShape(4);
    const EXECLIST samples{{3, 4}};
    SaveOther(kExecShapeListTag, 4, 0, &samples);
    TextExpression words;
    words.SetCaretText("x");
    words.SetDescription("louder");
    words.exprFlags = kHasExecShape | kTextHasEnclosure, words.playValue = 4, words.enclosure.lineWidth = 99;
    words.SaveTextExpression(30);
    NEWTEXTBLOCK block(words.text_block());
    put_text(block.GetTextTag(), block.rawText, in_font(sans, "cresc."));
    block.shape = uint16_t(line_shape(60));
    block.SaveNEWTEXTBLOCK(words.text_block());

    ShapeExpression sign;
    sign.path.LoadShape(line_shape(70));
    sign.SaveShapeExpression(6);

    TextRepeatDef segno;
    segno.SetOrvenaFont({sans, 14, 0});
    segno.SaveTextRepeatDef(8);
    TextRepeatDef::SaveText(8, "D.S. al Coda, and then the Fine");
    TextRepeatDef::SavePasses(8, {1, 2, 3, 4, 5, 6, 7});

    SSLINESTYLE line;
    line.set_characters({'~', {sans, 20, 0}, 5});
    line.caps = {kCapCustomArrow, kCapCustomArrow, line_shape(80), line_shape(90)};
    line.texts[kRightEndText] = CreateRawTextBlock(in_font(sans, "gliss."), kSmartShapeText);
    line.SaveSmartShapeLineStyle(15);

    LIBFILE& in = carry([](LIBFILE& out) {
        WriteArticulationLibraryBranch(out, 20);
        WriteExpressionLibraryBranch(out, kTextExpressionTag, 30);
        WriteExpressionLibraryBranch(out, kShapeExpressionTag, 6);
        WriteLibTextRepeatDef(out, 8);
        WriteLineStyleLibraryBranch(out, 15);
    });
    ASSERT_TRUE(symbol.LoadArticulation(ReadArticulationLibraryBranch(in)));
    EXPECT_EQ(GetOrvenaFontName(symbol.GetOrvenaFontMain().id), kSans);
    EXPECT_EQ(symbol.GetOrvenaFontMain().size, 18);
    EXPECT_TRUE(is_line(symbol.altShape, 40));
    EXPECT_EQ(symbol.velTop, 7);

    ASSERT_TRUE(words.LoadTextExpression(ReadExpressionLibraryBranch(in, kTextExpressionTag)));
    block = NEWTEXTBLOCK(words.text_block());
    EXPECT_EQ(GetAsciiText(block.GetTextTag(), block.rawText), "cresc.");
    EXPECT_EQ(font_of_text(block.GetTextTag(), block.rawText), kSans);
    EXPECT_TRUE(is_line(block.shape, 60));
    EXPECT_EQ(words.description(), "louder");
    EXPECT_EQ(words.enclosure.lineWidth, 99);
    EXPECT_TRUE(is_line(EXECSHAPE(words.playValue).shape, 50));
    EXPECT_THAT(strip_sample(words.playValue), testing::ElementsAre(3, 4));

    EXPECT_TRUE(is_line(ShapeExprDef(ReadExpressionLibraryBranch(in, kShapeExpressionTag)).shape(), 70));

    const int16_t repeat = ReadLibTextRepeatDef(in);
    EXPECT_EQ(GetOrvenaFontName(TextRepeatDef(repeat).fontID), kSans);
    EXPECT_EQ(TextRepeatDef::LoadText(repeat), "D.S. al Coda, and then the Fine");
    EXPECT_THAT(TextRepeatDef::LoadPasses(repeat), testing::ElementsAre(1, 2, 3, 4, 5, 6, 7));

    line = SSLINESTYLE(ReadLineStyleLibraryBranch(in));
    EXPECT_EQ(GetOrvenaFontName(line.characters().font.id), kSans);
    EXPECT_TRUE(is_line(line.caps.start_value, 80) && is_line(line.caps.end_value, 90));
    EXPECT_EQ(font_of_text(kSmartShapeText, line.texts[kRightEndText]), kSans);
}

TEST_P(Branches, ASuffixBringsItsFretboardsAndTheirInstrumentOnce) {
    CHSUFFIX character;
    character.SetOrvenaFont({sans, 9, 0});
    character.SaveChordSuffix(12, -1), character.SaveChordSuffix(12, -1);
    KCFretInst banjo;
    banjo.SetNumStrings(5), banjo.SetName("Banjo"), banjo.SaveFretInst(7, true);
    KCFretGroup group;
    group.SetInstID(7, false);
    for (const char* name : {"Open", "Barred"}) group.SetName(name), group.SaveFretGroup(12, -1);
    KCFretStyle style;
    style.customShape = line_shape(33), style.fingerNumberFont.id = sans;
    style.SaveFretStyle(3, true);

    LIBFILE& in = carry(
        [](LIBFILE& out) { WriteChordSuffixLibraryBranch(out, 12), WriteLibOthers(out, kFretStyleTag, 3); });
    const uint16_t instrument = KCFretInst::GetNextCmper(),
                   suffix = ReadLibTree(in, kChordSuffixTag, 12, true);
    ASSERT_TRUE(character.LoadChordSuffix(suffix, 1));
    EXPECT_EQ(GetOrvenaFontName(character.GetOrvenaFont().id), kSans);
    EXPECT_EQ(character.GetOrvenaFont().size, 9);
    ASSERT_TRUE(group.LoadFretGroup(suffix, 1, true));
    EXPECT_EQ(group.GetName(), "Barred");
    EXPECT_EQ(group.instrument(), banjo);
    EXPECT_EQ(KCFretGroup::LoadGetFretInstID(suffix, 0), instrument);
    EXPECT_EQ(KCFretInst::GetNextCmper(), instrument + 1);

    ASSERT_TRUE(style.LoadFretStyle(ReadLibTree(in, kFretStyleTag, 3)));
    EXPECT_TRUE(is_line(style.customShape, 33));
    EXPECT_EQ(GetOrvenaFontName(style.fingerNumberFont.id), kSans);
}

TEST_P(Branches, KeysAndStaffStylesBringTheirTables) {
    const OTHERBLOCK format{{12, 7}}, attributes{{0, 0, uint16_t(sans), 0, 6}};
    const DETAILBLOCK symbol{{1, 2, 3}};
    SaveOther(kKeyFormatTag, 9, 0, &format), SaveOther(kKeyAttributesTag, 9, 0, &attributes);
    SaveDetail(kAccidentalSymbolTag, 6, 1, 0, &symbol), SaveDetail(kKeySharpOctavesTag, 9, 17, 0, &symbol);

    KCFretInst lute;
    lute.SetNumStrings(11), lute.SetName("Lute"), lute.SaveFretInst(7, true);
    STAFFSTYLE style;
    style.styleItems = kStyleSetsNotation | kStyleSetsFullName | kStyleSetsShortName;
    style.staffFlags = kStaffIsTablature, style.fretInstrument = 7, style.noteheadFont = sans;
    style.abbrevNameBlock = int16_t(CreateTextBlock("Lt.", {sans, 12, 0}));
    style.SaveStaffStyle(5);

    LIBFILE& in = carry([](LIBFILE& out) {
        WriteKeySigLibraryBranch(out, 9), WriteKeySigLibraryBranch(out, 9),
            WriteStaffStyleLibraryBranch(out, 5);
    });
    EXPECT_EQ(ReadKeySigLibraryBranch(in), 2);
    EXPECT_EQ(GiveWayToEqualKey(ReadKeySigLibraryBranch(in).value_or(0)), 2);
    EXPECT_EQ(EKeySig::GetNewLinearKey(), 3);
    OTHERBLOCK arrived;
    LoadOther(kKeyAttributesTag, 2, 0, &arrived);
    EXPECT_EQ(GetOrvenaFontName(int16_t(arrived.words[2])), kSans);
    EXPECT_TRUE(ExistDetail(kAccidentalSymbolTag, arrived.words[4], 1) &&
                ExistDetail(kKeySharpOctavesTag, 2, 17));

    ASSERT_TRUE(style.LoadStaffStyle(ReadStaffStyleLibraryRecord(in)));
    EXPECT_EQ(KCFretInst(uint16_t(style.fretInstrument)), lute);
    EXPECT_EQ(GetOrvenaFontName(style.noteheadFont), kSans);
    EXPECT_EQ(style.fullNameBlock, 0);
    EXPECT_EQ(GetAsciiText(kBlockText, NEWTEXTBLOCK(uint16_t(style.abbrevNameBlock)).rawText), "Lt.");
}

TEST(OldBranches, AnArticulationComesInFourPacketsAndATextInMany) {
    const support::Score score("4/4\ntreble: 1c5");
    constexpr uint32_t kVersion = 0x08000000;
    const auto old = [](int16_t tag, int number, OTHERBLOCK record) {
        return OTLIB(NewToOldOtherTag(tag), number, record);
    };
    const auto text = [&](LIBFILE& out, int16_t tag, int number, std::string bytes) {
        bytes.resize(bytes.size() / kOtherSize * kOtherSize + kOtherSize);
        for (size_t at = 0; at < bytes.size(); at += kOtherSize) {
            OTHERBLOCK piece;
            std::memcpy(piece.words, &bytes[at], kOtherSize);
            out.write(old(tag, number, piece));
        }
    };
    PacketFile file(packet_bytes([&](LIBFILE& out) {
                        out.write(old(kArticulationTag, 1, {{'>', 24 << 8 | 77}}));
                        out.write(old(kFontTag, 77, std::bit_cast<OTHERBLOCK>(EFONTINFO())));
                        text(out, kFontTag, 77, kMono);
                        for (uint16_t last : {0, 0, 5})
                            out.write(old(kArticulationTag, 1, {{0, 0, 0, 0, 0, last}}));
                        out.write(old(kTextExpressionTag, 1, {{12 << 8 | 1}}));
                        text(out, kTextExpressionTag, 1, "poco a poco accelerando al fine");
                        out.write(NULLPACKET());
                    }),
                    false, kVersion);
    file.next();
    const ARTICULATION accent(ReadArticulationLibraryBranch(file));
    EXPECT_EQ(accent.main_character(), '>');
    EXPECT_EQ(GetOrvenaFontName(accent.GetOrvenaFontMain().id), kMono);
    EXPECT_EQ(accent.velBottom, 5);
    const NEWTEXTBLOCK block(TextExprDef(ReadExpressionLibraryBranch(file, kTextExpressionTag)).text_block());
    EXPECT_EQ(GetAsciiText(block.GetTextTag(), block.rawText), "poco a poco accelerando al fine");
    EXPECT_EQ(file.error, 0);
}

TEST(MissingFonts, AreKeptByTheirNameOrStopTheReading) {
    const support::Score score("4/4\ntreble: 1c5");
    const platform::AlertRecorder recorder({1, 2});
    LIBFILE file;
    const int16_t kept = file.ProcessFont({}, "Copyist Hand");
    EXPECT_EQ(GetOrvenaFontName(kept), "Copyist Hand");
    EXPECT_EQ(file.ProcessFont({}, "copyist hand"), kept);
    EXPECT_EQ(GetOrvenaFontName(file.ProcessFont({}, kMono)), kMono);
    EXPECT_EQ(file.ProcessFont({}, "Old Plate"), -1);
    EXPECT_EQ(file.error, kReadingStopped);
    EXPECT_EQ(recorder.alerts.size(), 2u);
}

TEST(RecordTrees, CompanionsUnderTheSameNumberAreNamed) {
    std::vector<int> tags;
    LibTagType kind;
    for (int16_t position = -1; const int16_t tag = ReturnCompanionTag(kChordSuffixTag, position, kind);)
        tags.push_back(tag);
    EXPECT_THAT(tags, testing::ElementsAre(125, 126, 148));
}
