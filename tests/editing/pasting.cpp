#include "app/editing/clips/pasting.h"

#include <ranges>

#include "app/editing/clips/clip_files.h"
#include "app/editing/clips/copying.h"
#include "app/editing/current_region.h"
#include "app/editing/item_switches.h"
#include "app/editing/staves/staff_changes.h"
#include "editing/edited_score.h"
#include "editing/rich_score.h"
#include "engine/graphics/fonts/document_fonts.h"
#include "engine/graphics/fonts/typed_text.h"
#include "engine/layout/spacing/spacing.h"
#include "engine/records/entry_flags.h"
#include "engine/records/staff_lists.h"
#include "engine/reports/page.h"
#include "engine/score/attached/ossias.h"
#include "engine/score/attached/placed_graphics.h"
#include "engine/score/entries/note_details.h"
#include "engine/score/frames/layers.h"
#include "engine/score/marks/lyrics.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/pickup.h"
#include "engine/score/measures/text_repeats.h"
#include "engine/score/performance/midi_expressions.h"
#include "engine/score/performance/performance_data.h"
#include "engine/score/performance/tempo.h"
#include "engine/score/staves/staff.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/score/staves/staff_styles.h"
#include "engine/score/time/time_signature.h"
#include "engine/store/record_kinds.h"
#include "engine/store/tables/details.h"
#include "engine/store/tables/entries.h"
#include "engine/store/tables/others.h"
#include "engine/store/tables/raw_texts.h"
#include "engine/store/undo/edits.h"
#include "engine/text/caret_text.h"
#include "engine/text/measure_texts.h"
#include "engine/text/syllables.h"
#include "platform/windows/alerts.h"
#include "support/edit_checks.h"
#include "support/score_picture.h"

using testing::HasSubstr;

namespace {

TMXREGION at(int slot, int measure, int position = 0) {
    return region(slot, slot, measure, position, measure, kEnd);
}

std::string pasted(const EditedScore& score, const TMXREGION& from, const TMXREGION& to, bool merge = true) {
    EXPECT_TRUE(CopyCutMusic(from, false));
    return score.after([&] { EXPECT_TRUE(InsertMergeMusic(to, merge)); });
}

// The line of a text that begins so.
std::string line(const std::string& text, const std::string& start = "treble: ") {
    const size_t at = text.find(start);
    return at == text.npos ? "" : text.substr(at + start.size(), text.find('\n', at) - at - start.size());
}

std::vector<int> definition_counts() {
    std::vector<int> counts;
    for (const int16_t tag :
         {121, 125, 136, 138, 144, 148, 149, 151, 160, 213, 214, 215, 216, 222, 225, 232, 235, 241, 244})
        counts.push_back(CountOtherCmpers(tag, 1, false));
    return counts;
}

// What commands copy of a staff in a measure: EnrichScore hangs one of each on measure 3 of the top staff.
auto staff_items() {
    return KindsThatLie(Lies::kUnderStaffAndMeasure) | std::views::filter([](const RecordKind& kind) {
               return kind.item.of == RecordItem::kStaffInMeasure;
           });
}

}  // namespace

TEST(Pasting, PutsTheNotesInThePlaceOfOthersOrInFrontOfThem) {
    constexpr bool kInsert = false;
    const struct {
        const char *what, *head, *notes;
        TMXREGION from, to;
        const char* result;
        bool merge = true;
    } cases[] = {
        {"a measure stays as it is", "4/4 | |", "8c5 4d5 8e5 4f5 | 1g4", at(1, 1), at(1, 2),
         "8c5 4d5 8e5 4f5 | 8c5 4d5 8e5 4f5"},
        {"beats inside a note", "4/4 |", "4c5 4d5 2e5 | 1g4", region(1, 1, 1, 0, 1, 2047), at(1, 2, 1024),
         "4c5 4d5 2e5 | 4g4 4c5 4d5 4g4"},
        {"a part of a note", "4/4 |", "1c5", region(1, 1, 1, 1024, 1, 2047), at(1, 2, 2048),
         "1c5 | 2r 4c5 4r"},
        {"over a barline", "4/4 | |", "2c5 2d5", at(1, 1), at(1, 2, 3072),
         "2c5 2d5 | 2r 4r 4c5~ | 4~c5 2d5 4r"},
        {"into another metre", "4/4 | 3/4 |", "2c5 2d5", at(1, 1), at(1, 2),
         "2c5 2d5 | 2c5 4d5~ | 4~d5 4r 4r"},
        {"into another key", "4/4 | D", "2c5 2f#5", at(1, 1), at(1, 2), "2c5 2f#5 | 2d5 2g#5"},
        {"into one that looks alike", "4/4 Am | C", "2a4[Am] 2c5", at(1, 1), at(1, 2),
         "2a4[Am] 2c5 | 2a4[Am] 2c5"},
        {"in the nearer octave", "4/4 Bb | C", "2bb4 2d5", at(1, 1), at(1, 2), "2bb4 2d5 | 2c5 2e5"},
        {"also behind a barline", "4/4 Bb | | C", "2bb4 2d5", at(1, 1), at(1, 2, 2048),
         "2bb4 2d5 | 2r 2bb4 | 2e5 2r"},
        {"a cut note keeps its pitch", "4/4 | | D", "2c5 2e5", at(1, 1), at(1, 2, 3072),
         "2c5 2e5 | 2r 4r 4c5~ | 4~c5 2f#5 4r"},
        {"held notes of two voices", "4/4 | | G", "2.c4 {2.g4} 4r", at(1, 1), at(1, 2, 3072),
         "2.c4 {2.g4} 4r | 2r 4r 4c4~ {4g4~} | 2~c4 {2~g4} 4r 4r"},
        {"no tie leads out", "4/4 | | | |", "1c5~ | 1~c5~ | 1~c5 | 1c5~ | 1~c5", at(1, 2), at(1, 4),
         "1c5~ | 1~c5~ | 1~c5 | 1c5 | 1c5"},
        {"a whole rest lasts its measure", "3/4 | | 4/4 |", "1r | 4c5 2d5", region(1, 1, 1, 0, 2, kEnd),
         at(1, 3), "1r | 4c5 2d5 | 2r 4r 4c5 | 2d5 2r"},
        {"too much shifts nothing", "2/4 | | 4/4", "4c5 4d5 4e5 | 2f5", region(1, 1, 1, 0, 2, kEnd), at(1, 3),
         "4c5 4d5 4e5 | 2f5 | 4c5 4d5 2f5 4e5"},
        {"a triplet over a barline", "2/4 | |", "3:2/4(4c5 4d5 4e5)", at(1, 1), at(1, 2, 1024),
         "3:2/4(4c5 4d5 4e5) | 4r 3:2/8(4c5 8d5~) | 3:2/8(8~d5 4e5) 4r"},
        {"a part of a triplet", "2/4 |", "3:2/8(8c5 8d5 8e5) 4f5", region(1, 1, 1, 341, 1, kEnd), at(1, 2),
         "3:2/8(8c5 8d5 8e5) 4f5 | 3:2/8(8r 8d5 8e5) 4f5"},
        {"into a part of another one", "2/4 |", "3:2/8(8c5 8d5 8e5) 4f5 | 3:2/8(8g4. 8a4 8b4) 4c4",
         region(1, 1, 1, 341, 1, 682), at(1, 2, 341), "3:2/8(8c5 8d5 8e5) 4f5 | 3:2/8(8g4. 8d5 8b4) 4c4"},
        {"onto a note of a triplet", "2/4 |", "8c5 8d5 4f5 | 3:2/8(8g4. 8a4 8b4) 4c4",
         region(1, 1, 1, 512, 1, 1023), at(1, 2, 341), "8c5 8d5 4f5 | 3:2/8(8g4. 8d5 8b4) 4c4"},
        {"onto two of them", "2/4 |", "4c5 4d5 | 3:2/8(8g4 8a4 8b4) 4c4", region(1, 1, 1, 0, 1, 1023),
         at(1, 2, 341), "4c5 4d5 | 3:2/8(8g4 4c5) 4c4"},
        {"of another one", "2/4 |", "3:2/8(8c5 8d5 8e5) 4f5 | 3:2/8(8g4 8a4 8b4) 4c4",
         region(1, 1, 1, 683, 1, 1023), at(1, 2, 341), "3:2/8(8c5 8d5 8e5) 4f5 | 3:2/8(8g4 8e5 8b4) 4c4"},
        {"a note of a triplet on a beat", "2/4 |", "3:2/8(8c5 8d5 8e5) 4f5 | 2g4",
         region(1, 1, 1, 341, 1, 682), at(1, 2), "3:2/8(8c5 8d5 8e5) 4f5 | 3:2/8(8d5 8r 8r) 4g4"},
        {"the score grows", "2/4 |", "2c5 | 2d5", region(1, 1, 1, 0, 2, kEnd), at(1, 2), "2c5 | 2c5 | 2d5"},
        {"a clef only where it changes", "2/4 | | | |", "2c5 | 4d5 bass 4e3 | treble 2c5", at(1, 2), at(1, 4),
         "2c5 | 4d5 bass 4e3 | treble 2c5 | 4d5 bass 4e3 | treble"},
        {"an inserted beat", "2/4 |", "4c5 4d5 | 2e5", region(1, 1, 1, 0, 1, 1023), at(1, 1, 1024),
         "4c5 4c5 | 4d5 4e5~ | 4~e5 4r", kInsert},
        {"pushed notes keep their pitches", "2/4 | D | F", "2c5 | 4f#5 alto 4c#5", at(1, 1), at(1, 2),
         "2c5 | 2d5 | 4f#5 alto 4c#5", kInsert},
    };
    for (const auto& c : cases) {
        const EditedScore score(std::string(c.head) + "\ntreble: " + c.notes + "\nbass:");
        EXPECT_EQ(line(pasted(score, c.from, c.to, c.merge)), c.result) << c.what;
    }
}

TEST(Pasting, OnANoteOfATripletLeavesTheOthersUnselectedAndTheirSlurs) {
    for (const int to : {0, 341, 1365}) {
        const EditedScore score(
            "2/4 |\ntreble: 3:2/8(8c5 8d5 8e5) 4f5 | 3:2/8(8g4 8a4 8b4) 3:2/8(8c4 8d4 8e4)\n"
            "  shapes: slur 2.3-2.6");
        const std::string text = pasted(score, region(1, 1, 1, 341, 1, 682), at(1, 2, to));
        EXPECT_EQ(line(text, "shapes: "), "slur 2.3-2.6");
        const TMXREGION selected = GetCurrentRegion(false);
        EXPECT_EQ(selected.start.odu, to);
        EXPECT_NEAR(selected.end.odu.value, to + 341, 2);
    }
}

TEST(Pasting, NotesSoundTheSameWhereAStaffIgnoresKeys) {
    constexpr auto kDrums = [](STAFFSPEC& staff) { staff.staffFlags |= kStaffIsPercussion; };
    constexpr auto kNoKeys = [](STAFFSPEC& staff) { staff.staffOptions |= kStaffIgnoresKeys; };
    constexpr char kMusic[] = "4d5 4f#5[A] 2c#5";
    for (void (*const change)(STAFFSPEC&) : {+kDrums, +kNoKeys})
        for (const int from : {1, 2})
            for (const bool merge : {true, false}) {
                const EditedScore score("4/4 D | | Eb\ntreble: " + std::string(kMusic) +
                                        " |\nalto: " + kMusic + " |");
                STAFFSPEC staff(2);
                change(staff);
                EXPECT_TRUE(ChangeStaff(staff));
                const int to = 3 - from;
                // Over a barline too, behind which the key is another one.
                const std::string text = pasted(score, at(from, 1), at(to, 2, 2048), merge);
                EXPECT_EQ(line(text, to == 1 ? "treble: " : "alto: "),
                          std::string(kMusic) + " | 2r 4d5 4f#5[A] | 2c#5 2r");
            }
}

TEST(Pasting, SlursGoOnBetweenTheNotesThatStay) {
    const struct {
        TMXREGION to;
        const char* slurs;
        bool with_notes = true;
    } cases[] = {
        {region(1, 1, 3, 2048, 3, 3071), "slur 1.3-3.2"},
        {region(1, 1, 1, 2048, 1, 3071), "slur 1.4-3.3"},
        {region(1, 1, 2, 0, 3, kEnd), "slur 1.3-1.4"},
        {region(1, 1, 1, 0, 2, kEnd), "slur 3.1-3.3"},
        {region(1, 1, 1, 3072, 3, kEnd), ""},
        {region(1, 1, 2, 0, 2, kEnd), "slur 1.3-3.3"},
        {region(1, 1, 1, 0, 2, kEnd), "slur 1.3-3.3", false},
    };
    for (const auto& c : cases) {
        const EditedScore score(
            "4/4 | | |\ntreble: 4c5 4d5 4e5 4f5 | 1g5 | 4a5 4g5 4f5 4e5\n  shapes: slur 1.3-3.3\n"
            "bass: 4c3 4c3 4c3 4c3 | 4c3 4c3 4c3 4c3 | 4c3 4c3 4c3 4c3");
        TMXREGION from = c.to, to = c.to;
        from.start.slot = from.end.slot = 2;
        ASSERT_TRUE(CopyCutMusic(from, false));
        MMMem switches = MMMemDefaultOn();
        if (!c.with_notes) switches.entryAction.active = false, switches.entryItems.reset();
        const std::string text =
            score.after([&] { EXPECT_TRUE(DoInsertMergeMusic(to, true, switches, TamsorClipBoardFile)); });
        EXPECT_EQ(line(text, "shapes: "), c.slurs) << &c - cases;
    }
}

TEST(Pasting, WordsGetRoomAboveTheNextStaff) {
    const EditedScore score(
        "4/4 | |\ntreble: 2c5 2d5 | 1e5\n  verse 1: a- men\n  verse 2: so be\n  verse 3: it is\n  verse 4: "
        "sung "
        "now\n"
        "treble:\nbass:");
    const auto room = [] {
        INSTUSED upper, lower;
        GetInstFromIUSlot(kScoreStaves, 2, kStaffTrack, &upper);
        GetInstFromIUSlot(kScoreStaves, 3, kStaffTrack, &lower);
        return (upper.separation - lower.separation).value;
    };
    const int before = room();
    pasted(score, at(1, 2), at(2, 2));
    EXPECT_EQ(room(), before);
    pasted(score, at(1, 1), at(2, 1));
    EXPECT_GT(room(), before);
}

TEST(Pasting, APickupIsAMeasureWithItsNotesAtTheEnd) {
    const EditedScore score("3/4 | | |\ntreble: 4g4 | 2.c5");
    SetPickup(1024);
    const std::string before = score.text();
    EXPECT_EQ(line(pasted(score, region(1, 1, 1, 2048, 2, kEnd), at(1, 3))), "4g4 | 2.c5 | 4r 4r 4g4 | 2.c5");
    score.after([] { EXPECT_TRUE(InsertMergeMusic(at(1, 1, 2048), true)); });
    EXPECT_EQ(GetPickupValue(1), 1024);

    const std::string whole = score.text();
    score.after([] { EXPECT_TRUE(CopyCutMusic(region(1, 1, 1, 2048, 2, kEnd), true)); });
    EXPECT_EQ(score.after([] { EXPECT_TRUE(InsertMergeMusic(at(1, 1), false)); }), whole);
    EXPECT_EQ(GetPickupValue(1), 1024);
}

TEST(Pasting, InsertBringsBackTheMeasuresThatWereCut) {
    const EditedScore score(kRichScore);
    EnrichScore();
    const std::string before = score.text();
    const std::vector<int> definitions = definition_counts();
    const int16_t measures = CountMeasures();
    score.after([] { EXPECT_TRUE(CopyCutMusic(region(1, 2, 2, 0, 9, kEnd), true)); });
    EXPECT_EQ(CountMeasures(), measures - 8);
    EXPECT_EQ(score.after([] { EXPECT_TRUE(InsertMergeMusic(at(1, 2), false)); }), before);
    EXPECT_EQ(definition_counts(), definitions);

    EXPECT_EQ(TempoDef(6, 0).position, 512);
    EXPECT_EQ(MSPEC(5).GetBarline(false), kDoubleBarline);
    EXPECT_EQ(TextRepeatAssign(9, 0).target, 3);
    EXPECT_EQ(STAFFSTYLE_ASSIGN_LIST(2).count(), 1);
    for (const RecordKind& kind : staff_items()) EXPECT_TRUE(ExistDetail(kind.tag, 1, 3)) << kind.tag;
}

TEST(Pasting, InsertedCopiesHaveTheClefsOfTheirNewInstruments) {
    {
        const EditedScore strings("4/4 | |\nalto: 1d4 | 1c4 | treble 1c5");
        EXPECT_TRUE(CopyCutMusic(region(1, 1, 2, 0, 3, kEnd), false));
    }
    const EditedScore winds("4/4\nbass: 1c3");
    EXPECT_EQ(winds.after([] { EXPECT_TRUE(InsertMergeMusic(at(1, 1), false)); }),
              "4/4 C | |\nbass: 1c4 | treble 1c5 | bass 1c3");
}

TEST(Pasting, AClefThatComesHasRoomBeforeItsBarline) {
    const EditedScore score("4/4 | |\nbass: 4c3 4d3 4e3 4f3 | 1c3 | treble 1c5");
    ApplyAutomaticSpacing(1, 3, 0);
    pasted(score, at(1, 3), at(1, 2), false);
    EXPECT_EQ(ApplyAutomaticSpacing(1), 0) << "it is spaced already";
}

TEST(Pasting, PasteBringsBackWhatWasCutFromAStaff) {
    const EditedScore score(kRichScore);
    EnrichScore();
    const std::string before = score.text();
    EXPECT_NE(score.after([] { EXPECT_TRUE(CopyCutMusic(region(1, 1, 2, 0, 9, kEnd), true)); }), before);
    EXPECT_EQ(TempoDef::Count(6), 1);
    EXPECT_EQ(score.after([] { EXPECT_TRUE(InsertMergeMusic(at(1, 2), true)); }), before);
    for (const RecordKind& kind : staff_items()) EXPECT_TRUE(ExistDetail(kind.tag, 1, 3)) << kind.tag;
}

TEST(Pasting, TextsAndTemposGiveWayOnlyToOthers) {
    for (const int16_t from : {1, 3}) {
        const EditedScore score("4/4 | \"Allegro\" | \"Lento\"\ntreble: 1c5 | 1d5 | 1e5\nbass:");
        for (const uint16_t measure : {2, 3})
            MeasTextAssign{.textBlock = measure}.SaveMeasTextAssign(1, int16_t(measure), -1);
        EXPECT_TRUE(CopyCutMusic(at(1, from), true));
        const std::string text = score.after([] { EXPECT_TRUE(InsertMergeMusic(at(1, 2), true)); });
        const int kept = from == 1 ? 2 : 3;
        EXPECT_THAT(text, HasSubstr(kept == 2 ? "\"Allegro\"" : "\"Lento\""));
        MeasTextAssign there;
        int16_t count = 0;
        there.LoadMeasTextAssign(1, 2, 0, &count);
        EXPECT_EQ(there.textBlock, kept);
        EXPECT_EQ(count, 1);
    }
}

TEST(Pasting, InsertPushesOnWhatHangsOnTheStaff) {
    const EditedScore score(kRichScore);
    EnrichScore();
    bool warn = false;
    STAFFSTYLE_ASSIGN_LIST::AddStaffStyle(1, 1, {4, 0, 5, kMeasureEnd}, warn, false);
    const std::string text = pasted(score, at(1, 1), at(1, 2), false);
    EXPECT_THAT(line(text), HasSubstr("| 1c5 | \"p\" 3:2/8("));
    EXPECT_THAT(text, HasSubstr("slur 3.1-4.1"));
    EXPECT_THAT(text, HasSubstr("crescendo 3.1-4.2"));
    EXPECT_THAT(text, HasSubstr("decrescendo 6.1-7.1"));  // of the other staff
    for (const RecordKind& kind : staff_items())
        EXPECT_EQ(ExistDetail(kind.tag, 1, 4), kind.place.unit != PlaceInMeasure::kNone) << kind.tag;
    OssiaMusic shown;
    LoadOther(kOssiaMusicTag, 1, 0, &shown);
    EXPECT_EQ(shown.measure, 5);
    const auto style_at = [](int16_t staff) {
        return MEASRANGE(STAFFSTYLE_ASSIGN_LIST(staff)[0].assignment.range);
    };
    EXPECT_EQ(style_at(1), MEASRANGE(5, 0, 6, kMeasureEnd));
    EXPECT_EQ(style_at(2), MEASRANGE(4, 0, 5, kMeasureEnd));
}

TEST(Pasting, IntoAnotherDocumentAddsEachDefinitionOnce) {
    std::string source;
    {
        const EditedScore score(kRichScore);
        EnrichScore();
        source = score.text();
        ASSERT_TRUE(CopyCutMusic(region(1, 2, 1, 0, 11, kEnd), true));
    }
    const EditedScore score("4/4\ntreble: 1r\nbass: 1r");
    for (const char* font : {"Liberation Mono", "DejaVu Serif"}) AddOrvenaFontName(font, 1);
    const std::string text = score.after([] { EXPECT_TRUE(InsertMergeMusic(at(1, 1), false)); });
    for (const char* start : {"treble: ", "layer 2: ", "shapes: ", "bass: "})
        EXPECT_THAT(line(text, start), testing::StartsWith(line(source, start)));
    EXPECT_EQ(line(text, "verse 1: "), line(source, "verse 1: "));

    const std::vector<int> definitions = definition_counts();
    for (int i = 0; i < 3; ++i) InsertMergeMusic(at(1, 1, i * 1024), i != 1);
    EXPECT_EQ(definition_counts(), definitions);
    EXPECT_EQ(support::lost_by_edits(), "");
}

TEST(Pasting, SyllablesKeepTheirLetters) {
    const auto letters = [](int measure, int index) {
        LYRDATA lyric;
        lyric.LoadLyricData(kVerseTag, entry_at(1, measure, index), 0);
        const auto found = LockSyllable(kVerseText, 1, lyric.syllable);
        std::string text;
        for (CaretTextReader piece(found->syllable, found->style); piece.next();)
            text += FromDocumentText(piece.characters, piece.style.font.id);
        return text.substr(0, text.find_first_of(" -"));
    };
    {
        const EditedScore score("3/4\ntreble: 4c5 4d5 4e5\n  verse 1: a- b c");
        const int16_t font = AddOrvenaFontName("Liberation Serif", 1);
        put_text(
            kVerseText, 1,
            CreateFontFormatString(font) + MakeCaretText(StoreTypedText("Dvo-řák Чай", font).runs, font));
        ASSERT_TRUE(CopyCutMusic(at(1, 1), false));
    }
    const EditedScore score("3/4 |\ntreble: 2.c5\n  verse 1: la");
    for (const char* font : {"Liberation Mono", "DejaVu Serif", "Liberation Sans"})
        AddOrvenaFontName(font, 1);
    score.after([] { EXPECT_TRUE(InsertMergeMusic(at(1, 2), true)); });
    EXPECT_EQ(letters(1, 0) + ' ' + letters(2, 0) + ' ' + letters(2, 1) + ' ' + letters(2, 2),
              "la Dvo řák Чай");
}

TEST(Pasting, RecordedGraceNotesKeepTheirTimes) {
    const EditedScore score("2/4 |\ntreble: g8d5 2c5 |");
    HENTRY recorded(entry_at(1, 1, 0));
    recorded.flags |= kHasPerformanceData;
    recorded.SaveEntry();
    PERFDATA times;
    times.noteId = int16_t(recorded.notes[0].id()), times.startOffset = 10, times.durationOffset = -100;
    times.SavePerfData(recorded.entnum, -1);
    pasted(score, at(1, 1), at(1, 2));
    EXPECT_EQ(PERFDATA(entry_at(1, 2, 0), times.noteId), times);
}

TEST(Pasting, EachCopyOfSeveralHasItsOwnSlurs) {
    const EditedScore score("2/4 | | |\ntreble: 4c5 4d5\n  shapes: slur 1.1-1.2\nalto:\nbass:");
    ASSERT_TRUE(CopyCutMusic(at(1, 1), false));
    TMXREGION to = at(2, 2);
    const std::string text = score.after(
        [&] { EXPECT_TRUE(DoPasteMultiple({.fillAcross = true, .timesDown = 5}, to, GetMMMem(), false)); });
    EXPECT_THAT(text, HasSubstr("alto: | 4c5 4d5 | 4c5 4d5 | 4c5 4d5\n  shapes: slur 2.1-2.2, slur 3.1-3.2, "
                                "slur 4.1-4.2\nbass: | 4c5"));
    EXPECT_EQ(to, region(2, 3, 2, 0, 4, kEnd));
    EXPECT_EQ(CountMeasures(), 4);
}

TEST(Pasting, FollowsTheSwitches) {
    const auto with = [](const std::function<void(MMMem&)>& change, bool merge = true) {
        const EditedScore score(
            "2/4 D | 2/4 C |\nalto: \"f\" 4d4. 4e4[G]\n  shapes: slur 1.1-1.2\ntreble: | 8c5 8d5> "
            "4e5\nbass:");
        MMMem switches = MMMemDefaultOn();
        change(switches);
        TMXREGION to = at(2, 2);
        CopyCutMusic(at(1, 1), false);
        const std::string text =
            score.after([&] { DoInsertMergeMusic(to, merge, switches, TamsorClipBoardFile); });
        return text.substr(text.find("\n", text.find("slur")) + 1,
                           text.rfind("\nbass") - text.find("\n", text.find("slur")) - 1);
    };
    const auto without_notes = [](MMMem& m) { m.entryAction.active = false; };
    EXPECT_EQ(with([](MMMem&) {}), "treble: | 4c4. 4d4[F]\n  shapes: slur 2.1-2.2");
    EXPECT_EQ(with([](MMMem& m) { m.entryItems.reset(), m.staffItems.set(); }), "treble: | \"f\" 4c4 4d4");
    EXPECT_EQ(with(without_notes), "treble: | 8c5. 8d5 4e5[F]\n  shapes: slur 2.1-2.3");
    EXPECT_EQ(with(without_notes, false), "treble: | 4r 4r | 8c5 8d5> 4e5");
    EXPECT_THAT(with([](MMMem& m) { m.entryAction.clefs = kPasteAllClefs; }),
                HasSubstr("| alto 4c4. 4d4[F] | treble"));
}

TEST(Pasting, NotesOnAnotherStaffFollowIt) {
    const EditedScore score("2/4\ntreble: 2c4\nbass:\ntreble:\nbass:");
    HENTRY entry(entry_at(1, 1, 0));
    entry.flags |= kHasCrossStaffNotes, entry.notes[0].set(kCrossStaffNote, true);
    entry.SaveEntry();
    CROSSSTAF::SaveCross(entry.entnum, int16_t(entry.notes[0].id()), 2);
    CROSSSTAF cross;
    pasted(score, region(1, 2, 1, 0, 1, kEnd), at(3, 1));
    EXPECT_EQ(cross.fetch_cross(entry_at(3, 1, 0), int16_t(entry.notes[0].id())), 0);
    EXPECT_EQ(cross.staff, 4);
    pasted(score, at(1, 1), at(3, 1));
    EXPECT_FALSE(HENTRY(entry_at(3, 1, 0)).notes[0].has(kCrossStaffNote));
}

TEST(Pasting, WithoutRoomNothingChanges) {
    const EditedScore score("2/4 |\ntreble: 4c5 4d5\n  shapes: slur 1.1-1.2");
    ASSERT_TRUE(CopyCutMusic(at(1, 1), false));
    {
        const StUndoOff off;
        for (int number = 2; number <= UINT16_MAX; ++number)
            SaveOther(kSmartShapeTag, uint16_t(number), 0, nullptr);
    }
    const platform::AlertRecorder recorder;
    EXPECT_FALSE(InsertMergeMusic(at(1, 2), true));
    EXPECT_EQ(entry_at(1, 2, 0), 0);
    ASSERT_EQ(recorder.alerts.size(), 1u);
    EXPECT_THAT(recorder.alerts[0].text, HasSubstr("no room"));
}
