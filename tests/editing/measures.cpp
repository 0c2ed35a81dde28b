#include "app/editing/measures/measures.h"

#include <chrono>
#include <map>
#include <random>
#include <sstream>
#include <thread>

#include "app/editing/clearing.h"
#include "app/editing/measures/new_staves.h"
#include "app/editing/measures/rebar.h"
#include "app/editing/measures/signatures.h"
#include "app/editing/notes/rests.h"
#include "app/shell/documents/bookmark.h"
#include "editing/edited_score.h"
#include "engine/engraving/items/lyric_lines.h"
#include "engine/layout/pages/locks.h"
#include "engine/layout/update.h"
#include "engine/records/view_kinds.h"
#include "engine/score/frames/frame.h"
#include "engine/score/marks/expression_assignments.h"
#include "engine/score/measures/beat_chart.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/measure_numbers.h"
#include "engine/score/measures/measure_rests.h"
#include "engine/score/measures/own_key_and_metre.h"
#include "engine/score/measures/pickup.h"
#include "engine/score/measures/repeats.h"
#include "engine/score/pages/pages.h"
#include "engine/score/pages/systems.h"
#include "engine/score/performance/tempo.h"
#include "engine/score/pitch/key.h"
#include "engine/score/pitch/pitch.h"
#include "engine/score/staves/staff.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/score/staves/staff_styles.h"
#include "engine/score/time/time_signature.h"
#include "engine/store/parts/part_definition.h"
#include "engine/store/tables/details.h"
#include "engine/store/tables/others.h"
#include "platform/event.h"
#include "platform/event_loop.h"
#include "platform/robot.h"
#include "platform/windows/main_window.h"
#include "platform/windows/view.h"
#include "platform/windows/windows.h"
#include "support/performance.h"
#include "support/support.h"

namespace {

constexpr char kRich[] =
    "4/4 D \"Allegro\" |: | | 1. :| 2. Bb | | | |\n"
    "treble: 2d5 2f#5~ | 4~f#5 3:2/8(8g5 8a5 8b5) 2a5.[D7] | 2e5 {4c5 4d5} 2e5~ | 1~e5 | \"mf\" 1f5 | | | "
    "1bb4\n"
    "  shapes: slur 1.1-3.1, slur 4.1-5.1\n"
    "  layer 2: | 1d4\n"
    "bass: 1d3 | 1a2 | 2g3 treble 2g4 | 1a4 | | | | bass 1bb2\n"
    "  shapes: crescendo 2.2-5.2";

// All kinds of things hang on its measures, in the score and in a part that has the second staff.
class RichScore : public EditedScore {
public:
    RichScore() : EditedScore(kRich) {
        RepeatBack repeat(4);
        repeat.SetRepeatAction(kRepeatToMeasure);
        repeat.target = 2;
        repeat.SaveRepeatBack(4);
        TempoDef().SaveTempoDef(5, 0);
        MeasNumbRegion numbers = MeasNumbRegion::new_region();
        numbers.endMeas = 5;
        numbers.SaveMeasNumbRegion(0);
        STAFFSTYLE().SaveStaffStyle(1);
        KCPartDefinition().SavePartDefinition(1);
        for (const int16_t part : {0, 1}) {
            const StCurrentPart there(part);
            if (part) INSTUSED{.staff = 2, .separation = 0}.Save(kScoreStaves, -1, false);
            STAFFSTYLE_ASSIGN_LIST styles;
            styles.AddItem({{1, {int16_t(2 + part), 0, 5, kMeasureEnd}}});
            styles.SaveStaffStyleAssignmentList(2);
            freeze(int16_t(1 + part), 4);
            freeze(4, 6);
            MULTIMEASREST rest;
            rest.endMeasure = 8;
            rest.Save(int16_t(6 - part));
            CreateBeatChart(5, int16_t(500 + part), TIMESIG());
        }
        const StCurrentPart part(1);
        MeasExprAssign moved(5, 0);
        moved.vertOffset = 77;
        moved.SaveExprAssign(5, 0);
    }

    // What a text of the score doesn't show; runs of measures with their last one.
    static std::string runs(int16_t part) {
        const StCurrentPart there(part);
        std::ostringstream out;
        for (int16_t m = 0; FREEZMEAS::Sweep(m);)
            out << "frozen " << m << '-' << FREEZMEAS(m).endMeasure - 1 << ", ";
        for (int16_t m = 0; MULTIMEASREST::Sweep(m);)
            out << "rest " << m << '-' << MULTIMEASREST(m).endMeasure - 1 << ", ";
        for (const auto& style : STAFFSTYLE_ASSIGN_LIST(2))
            out << "style " << style.assignment.range.startMeasure << '-' << style.assignment.range.endMeasure
                << ", ";
        for (int16_t m = 1; m <= CountMeasures(); ++m) {
            if (BEATCHARTCONTROL(m).chartWidth == 500 + part) out << "chart " << m << ", ";
            if (TempoDef::Count(m)) out << "tempo " << m << ", ";
            if (MeasExprAssign(m, 0).vertOffset == 77) out << "moved " << m << ", ";
            if (RepeatBack::Exist(m)) out << m << " to " << RepeatBack(m).target << ", ";
        }
        out << "numbers to " << MeasNumbRegion(0).endMeas - 1;
        return out.str();
    }

private:
    static void freeze(int16_t first, int16_t end) {
        FREEZMEAS group;
        group.endMeasure = end;
        group.Save(first);
    }
};

void insert(int count, int before) { EXPECT_TRUE(MMInsertMeasures(int16_t(count), int16_t(before), false)); }
void remove(const TMXREGION& selected) { EXPECT_TRUE(MMDeleteRegion(selected, false)); }

void set_metre(const TIMESIG& metre) {
    for (int16_t m = 1; m <= CountMeasures(); ++m) {
        MSPEC record(m);
        record.SetTimeSig(metre);
        record.SaveMSPEC();
    }
}

TEST(Measures, AreInsertedAndAllBehindThemStaysWithItsMusic) {
    const RichScore score;
    EXPECT_EQ(score.after([] { insert(2, 2); }),
              "4/4 D \"Allegro\" | | |: | | 1. : | Bb 2. | | | |\n"
              "treble: 2d5 2f#5 | | | 4f#5 3:2/8(8g5 8a5 8b5) 2a5.[D7] | 2e5 {4c5 4d5} 2e5~ | 1~e5 | \"mf\" "
              "1f5 | | | 1bb4\n"
              "  shapes: slur 1.1-5.1, slur 6.1-7.1\n"
              "  layer 2: | | | 1d4\n"
              "bass: 1d3 | | | 1a2 | 2g3 treble 2g4 | 1a4 | | | | bass 1bb2\n"
              "  shapes: crescendo 4.2-7.2");
    EXPECT_EQ(score.runs(0),
              "frozen 1-5, frozen 6-7, rest 8-9, style 4-7, 6 to 4, chart 7, tempo 7, numbers to 6");
    EXPECT_EQ(score.runs(1),
              "frozen 2-3, frozen 4-5, frozen 6-7, rest 7-9, style 5-7, 6 to 4, chart 7, tempo 7, moved 7, "
              "numbers to 6")
        << "two measures got two more, which are enough for another line";

    score.after([] { insert(1, 8); });
    EXPECT_THAT(score.runs(1), testing::HasSubstr("frozen 6-7, rest 9-10, style"));
}

TEST(Measures, AreDeletedWithAllThatHangsOnThem) {
    const RichScore score;
    EXPECT_EQ(score.after([] { remove(region(1, 1, 2, 0, 3, kEnd)); }),
              "4/4 D \"Allegro\" | 1. : | Bb 2. | | | |\n"
              "treble: 2d5 2f#5 | 1e5 | \"mf\" 1f5 | | | 1bb4\n"
              "  shapes: slur 1.1-1.2, slur 2.1-3.1\n"
              "bass: 1d3 | treble 1a4 | | | | bass 1bb2\n"
              "  shapes: crescendo 2.1-3.2");
    EXPECT_EQ(score.runs(0),
              "frozen 1-1, frozen 2-3, rest 4-5, style 2-3, 2 to 2, chart 3, tempo 3, numbers to 2");
    EXPECT_EQ(score.runs(1),
              "frozen 2-3, rest 3-5, style 2-3, 2 to 2, chart 3, tempo 3, moved 3, numbers to 2");

    EXPECT_EQ(score.after([] { remove(region(1, 1, 1, 0, 7, kEnd)); }), "4/4 D\ntreble:\nbass:");
}

TEST(Measures, ThatAreDeletedInPartAreFilledWithTheMusicBehind) {
    const EditedScore score(
        "4/4 C | | | Eb |\n"
        "treble: 4c5 4d5 2e5 | 1f5 | 2g5 4f#5 4f#5 | 4eb5 2g5 4a5~ | 1~a5\n"
        "  shapes: slur 3.3-4.1\n"
        "  layer 2: | | | 2g4 | 1c4\n"
        "bass: 1c3 | | | treble 1eb4");
    EXPECT_EQ(score.after([] { remove(region(1, 2, 1, 3072, 3, 1023)); }),
              "4/4 C | | Eb |\n"
              "treble: 4c5 4d5 4e5 4g5 | 4f#5 4f#5 4eb5 4g5~ | 4~g5 2.a5~ | 2~a5 2r\n"
              "  shapes: slur 2.2-2.3\n"
              "  layer 2: | 2r 2g4 | 2r 2c4~ | 2~c4 2r\n"
              "bass: 2.c3 4r | 2r treble 2eb4~ | 2~eb4 2r");
}

TEST(Measures, ThatAreDeletedInPartKeepAllVoicesInStep) {
    const struct {
        const char *music, *expected;
    } kCases[] = {
        {"1r | 2.e5", "4r 4r 4e5~ | 2~e5 4r"},
        {"2.c5 | 2.e5\n  layer 2: 2.c4 | 2.e4", "2c5 4e5~ | 2~e5 4r\n  layer 2: 2c4 4e4~ | 2~e4 4r"},
    };
    for (const auto& c : kCases) {
        const EditedScore score(std::string("3/4 C |\ntreble: ") + c.music);
        SetShowCurrentLayerOnly(true);
        EXPECT_EQ(score.after([] { remove(region(1, 1, 1, 0, 1, 1023)); }),
                  std::string("3/4 C |\ntreble: ") + c.expected);
        SetShowCurrentLayerOnly(false);
    }
}

TEST(Rebarring, KeepsAPaddingRestOnWhichSomethingWasHung) {
    const EditedScore score("4/4 C |\ntreble: 1c5 | 2d5 2rU");
    HENTRY rest(entry_at(1, 2, 1));
    rest.flags2 |= kPadRest;
    rest.SaveEntry();
    EXPECT_EQ(score.after([] { remove(region(1, 1, 1, 0, 1, 1023)); }),
              "4/4 C |\ntreble: 2.c5 4d5~ | 4~d5 4rU 2r");
}

TEST(Measures, TakeOssiasPicturesMidiDataAndBookmarksAlong) {
    const EditedScore score("4/4 C | | |\ntreble: 1c5 | 1d5 | 1e5 | 1f5");
    // Each measure has an early and a late one of each kind. They carry their first measure in word 4.
    const struct {
        int16_t tag, incis, place_word;
        int whole;
    } kinds[] = {{kOssiaAssignmentTag, 1, 2, MSPEC(1).width},
                 {kMeasureGraphicTag, 4, 1, MSPEC(1).width},
                 {kMidiDataTag, 1, 0, 4096}};
    for (uint16_t measure = 1; measure <= 4; ++measure) {
        for (const auto& kind : kinds)
            for (const int tenths : {1, 9}) {
                DETAILBLOCK record;
                record.words[kind.place_word] = uint16_t(kind.whole * tenths / 10);
                record.words[4] = measure;
                for (int i = 0; i < kind.incis; ++i) CreateDetail(kind.tag, 1, measure, &record);
            }
        MSPEC record(static_cast<int16_t>(measure));
        record.flags2 |= kHasOssias;
        record.SaveMSPEC();
    }
    OTHERBLOCK source;
    source.words[4] = 4;
    SaveOther(kOssiaMusicTag, 1, 0, &source);
    BOOKMARK marker;
    marker.viewKind = kScrollingView, marker.where = 4;
    marker.Save(BOOKMARK::kFirstBookmark);

    const auto expect_items = [&](const std::string& expected, int source_measure) {
        for (const auto& kind : kinds) {
            std::string found;
            for (uint16_t measure = 1; measure <= CountMeasures() + 1; ++measure, found += '|') {
                DETAILBLOCK record;
                for (int16_t inci = 0; LoadDetail(kind.tag, 1, measure, inci, &record); inci += kind.incis)
                    found += std::to_string(record.words[4]);
            }
            EXPECT_EQ(found, expected) << kind.tag;
        }
        for (int16_t m = 1; m <= CountMeasures(); ++m)
            EXPECT_EQ((MSPEC(m).flags2 & kHasOssias) != 0, ExistDetail(kOssiaAssignmentTag, 1, uint16_t(m)))
                << m;
        LoadOther(kOssiaMusicTag, 1, 0, &source);
        EXPECT_EQ(source.words[4], source_measure);
        EXPECT_EQ(BOOKMARK(BOOKMARK::kFirstBookmark).where, source_measure);
    };
    score.after([] { insert(1, 2); });
    expect_items("11||22|33|44||", 5);
    score.after([] { remove(region(1, 1, 2, 0, 3, kEnd)); });
    expect_items("11|33|44||", 3);
    score.after([] { remove(region(1, 1, 2, 2048, 3, kEnd)); });
    expect_items("11|3||", 2);
}

TEST(Staves, AreAppendedAndInsertedAndThoseBelowMakeRoom) {
    const EditedScore score("4/4 C\ntreble: 1c5\nbass: 1c3");
    const int16_t alto = 1;
    EXPECT_EQ(score.after([&] {
        EXPECT_EQ(MMAppendInst({.clef = &alto, .extra_distance = 10}, 0, true), 3);
        EXPECT_EQ(AddStaves(kScoreStaves, 2, -100, 2, true), 5);
    }),
              "4/4 C\ntreble: 1c5\ntreble:\ntreble:\nbass: 1c3\nalto:");
    const int usual = GetDefaultStaffSepar().value;
    std::vector<int> heights, studio;
    for (const INSTUSED& slot : IULIST(kScoreStaves)) heights.push_back(slot.separation.value);
    for (const INSTUSED& slot : IULIST(kStudioStaves)) studio.push_back(slot.staff);
    EXPECT_THAT(heights, testing::ElementsAre(0, usual, usual - 100, usual - 200, 2 * usual - 210));
    EXPECT_THAT(studio, testing::ElementsAre(kTapTempoStaff, 1, 4, 5, 2, 3));
}

TEST(Measures, AroundAPickup) {
    const EditedScore score("4/4 C | |\ntreble: 8g4 8a4 | 1c5 | 1d5");
    SetPickup(1024);
    EXPECT_EQ(score.after([] { insert(1, 1); }), "4/4 C | | |\ntreble: | 2r 4r 8g4 8a4 | 1c5 | 1d5");
    EXPECT_EQ(score.after([] { remove(region(1, 1, 1, 3072, 1, kEnd)); }),
              "4/4 C | |\ntreble: 2r 4r 8g4 8a4 | 1c5 | 1d5");
    EXPECT_EQ(GetMeasureStart(1), 0);
}

TEST(Measures, AreAddedLikeTheLastOneAndLaidOut) {
    const EditedScore score("4/4 C | A :\ntreble: 1c5 | 1a4\nbass: 1c3");
    MSPEC last(2);
    last.SetTimeSig(TIMESIG(kMetre7_8As2And2And3));
    last.SaveMSPEC();
    STAFFSPEC staff(2);
    staff.staffOptions |= kStaffHasOwnKey;
    staff.SaveStaffSpec(2);
    FLOATS{.key = 5, .flags = kHasOwnKey}.Save(2, 2);

    score.after([] { EXPECT_EQ(AddMeasure(200), 3); });
    const MSPEC added(202);
    EXPECT_TRUE(added.GetTimeSig() == last.GetTimeSig());
    EXPECT_NE(added.beats, MSPEC(201).beats) << "two measures share a list";
    EXPECT_FALSE(added.HasBackwardRepeatBar());
    EXPECT_EQ(GetKeySig(1, 202), 3);
    EXPECT_EQ(GetKeySig(2, 202), 5);
    EXPECT_TRUE(entry_at(kTapTempoStaff, 202, 2) && !entry_at(kTapTempoStaff, 202, 3));
    EXPECT_GT(FindPage(202), 1);

    score.after([] { EXPECT_TRUE(MMDeleteRegion(region(1, 2, 3, 0, 202, kEnd))); });
    EXPECT_EQ(CountPages(), 1);
    EXPECT_FALSE(SSPEC::Exist(2));
    EXPECT_EQ(AddMeasure(kMostMeasures), 0);
}

TEST(Measures, BreakIntoLinesWhenTheScoreIsFullOfThem) {
    const EditedScore score("4/4 C\ntreble: 1c5");
    const StUndoOff off;
    EXPECT_EQ(AddMeasure(kMostMeasures - 1), 2);
    EnsureLayout(kScoreStaves, 1);
    EXPECT_LT(SSPEC(1).endMeasure, 20);
}

TEST(Measures, StayAsTheyWereWhenTheUserCancels) {
    const RichScore score;
    const std::string before = score.records();
    const StUndoOff off;
    platform::MainWindow main;
    platform::Window window(platform::kDocumentWindow, std::make_unique<platform::View>());
    main.show();
    window.show();
    platform::run_waiting();
    std::this_thread::sleep_for(std::chrono::milliseconds(220));  // keys are looked at five times a second
    platform::robot::press_key(platform::kEscapeKey);
    EXPECT_FALSE(MMDeleteRegion(region(1, 2, 1, 0, 5, kEnd)));
    EXPECT_EQ(score.records(), before);
}

TEST(Rebarring, CutsNotesAndTupletsAndJoinsThemAgain) {
    const EditedScore score(
        "4/4 C | |\n"
        "treble: 4c5 4d5 2f#5> | 4f#5 3:2/4(4g5 4a5 4b5) 4c6 | 1d5\n"
        "  shapes: slur 2.5-3.1\n"
        "bass: 1r | 2c3 treble 2e4 | 2g4 {4c4 4d4} 2a4");
    const auto rebar = [](int beats, int old_length) {
        Rebar how;
        for (int16_t m = 1; m <= CountMeasures(); ++m) how.lengths.push_back({0, m, ODU(old_length)});
        set_metre(TIMESIG::of(beats, kQuarterNote));
        EXPECT_TRUE(MMReBarMusic(region(1, 2, 1, 0, 1, kEnd), how));
    };
    EXPECT_EQ(score.after([&] { rebar(3, 4096); }),
              "3/4 C | | |\n"
              "treble: 4c5 4d5 4f#5~> | 4~f#5 4f#5 3:2/8(4g5 8a5~) | 3:2/8(8~a5 4b5) 4c6 4d5~ | 2.~d5\n"
              "  shapes: slur 3.3-3.4\n"
              "bass: 1r | 4r 2c3 | treble 2e4 4g4~ {4c4} | 4~g4 {4d4} 2a4");
    EXPECT_EQ(score.after([&] { rebar(4, 3072); }),
              "4/4 C | | |\n"
              "treble: 4c5 4d5 2f#5> | 4f#5 3:2/4(4g5 4a5 4b5) 4c6 | 1d5\n"
              "  shapes: slur 2.5-3.1\n"
              "bass: | 2c3 treble 2e4 | 2g4 {4c4 4d4} 2a4");
}

TEST(Rebarring, StopsWhereItIsToldAndMakesRoomThere) {
    const std::pair<uint16_t, const char*> kCases[] = {
        {kStopAtRegionEnd, "3/4 C | | | G | 2/4\ntreble: 2.c5~ | 4~c5 4r 4r | 1d5 | 1f5 | 2g5"},
        {kStopAtKeyChange, "3/4 C | | | G | 2/4\ntreble: 2.c5~ | 4~c5 2d5~ | 2~d5 4r | 1f5 | 2g5"},
        {kStopAtMetreChange, "3/4 C | | G | | 2/4\ntreble: 2.c5~ | 4~c5 2d5~ | 2~d5 4f5~ | 2.~f5 | 2g5"},
    };
    for (const auto& [stops, expected] : kCases) {
        const EditedScore score("3/4 C | | G | 2/4\ntreble: 1c5 | 1d5 | 1f5 | 2g5");
        EXPECT_EQ(score.after([stops = stops] {
            EXPECT_TRUE(MMReBarMusic(region(1, 1, 1, 0, 1, kEnd), {.stops = stops}));
        }),
                  expected);
    }
}

void change_metre(const TIMESIG& metre, int first = 1, int last = 0) {
    TIMESIG real = metre, shown = metre;
    EXPECT_TRUE(SetTimeSignature(real, shown, region(1, 2, first, 0, last ? last : CountMeasures(), kEnd)));
}

TEST(MetreChanges, TakeAlongWhatBelongsToTheMusic) {
    const RichScore score;
    MSPEC record(3);
    record.SetBarline(false, kDoubleBarline);
    record.SaveMSPEC();
    score.after([] { change_metre(TIMESIG::of(2, kQuarterNote)); });
    EXPECT_THAT(score.text(), testing::StartsWith("2/4 D \"Allegro\" | |: | | | | 1. | : | Bb 2. |"));
    EXPECT_EQ(score.runs(0),
              "frozen 1-6, frozen 7-10, rest 11-14, style 3-10, chart 5, 8 to 3, tempo 9, numbers to 8");
    EXPECT_EQ(
        score.runs(1),
        "frozen 3-6, frozen 7-10, rest 9-14, style 5-10, chart 5, 8 to 3, tempo 9, moved 9, numbers to 8");
    EXPECT_EQ(MSPEC(6).GetBarline(false), kDoubleBarline);
}

TEST(MetreChanges, CutMeasuresShortBeforeASection) {
    const EditedScore score(
        "2/4 D |: | | 1. :| 2. | | | G |\n"
        "treble: 2a4 | 2d5 | 2e5 | 2f#5 | 2g5 | 2a5 | 2b5 | 2c#6 | 2d6");
    const std::string before = score.text();
    score.after([] { change_metre(TIMESIG()); });
    EXPECT_EQ(score.text(),
              "2/4 D |: 4/4 | 2/4 1. : | 2. | 4/4 | G\n"
              "treble: 2a4 | 2d5 2e5 | 2f#5 | 2g5 | 2a5 2b5 | 2c#6 2d6");
    // From a single measure, however short, up to the next change.
    TMXREGION all = region(1, 1, 1, 0, 1, kEnd);
    SetRegionToNextTimeSig(all);
    EXPECT_EQ(all.end.measure, CountMeasures());
    score.after([] { insert(1, 2); });
    EXPECT_TRUE(MSPEC(2).GetTimeSig() == TIMESIG());
    score.after([] { remove(region(1, 1, 2, 0, 2, kEnd)); });
    score.after([] { change_metre(TIMESIG::of(2, kQuarterNote)); });
    EXPECT_EQ(score.text(), before);
}

TEST(MetreChanges, ReachOverMeasuresThatAreCutShortInMetresThatCountOtherwiseThanTheyShow) {
    const struct {
        StdTimeSigType real;
        int shown_beats;
        ODU shown_beat;
    } kCases[] = {{kMetre5_8As2And3, 5, 512}, {kMetre4_4ShownAs2_2, 2, 2048}};
    for (const auto& c : kCases) {
        const EditedScore score("2/4 | | |: | | |\ntreble: 2a4 | 2b4 | 2c5 | 2d5 | 2e5 | 2f5 | 2g5");
        score.after([&] {
            TIMESIG real(c.real), shown = TIMESIG::of(c.shown_beats, c.shown_beat);
            EXPECT_TRUE(SetTimeSignature(real, shown, region(1, 1, 1, 0, CountMeasures(), kEnd)));
        });
        for (const int first : {1, 2, 3}) {
            TMXREGION all = region(1, 1, first, 0, first, kEnd);
            SetRegionToNextTimeSig(all);
            EXPECT_EQ(all.end.measure, CountMeasures()) << "from " << first << " in " << score.text();
        }
    }
}

TEST(MetreChanges, FillMeasuresThatOnlyShowedALongerMetre) {
    const EditedScore score("2/4 C | | |\ntreble: 2c5 | 2d5 | 2e5 | 2f5");
    for (int16_t measure = 1; measure <= 4; ++measure) {
        MSPEC record(measure);
        record.SetDispTimeSig(TIMESIG::of(2, ODU(1536)));
        record.flags3 |= kShowsOtherMetre;
        record.SaveMSPEC();
    }
    EXPECT_EQ(score.after([] { change_metre(TIMESIG::of(3, kQuarterNote)); }),
              "3/4 C | |\ntreble: 2c5 4d5~ | 4~d5 2e5 | 2f5 4r");
}

TEST(MetreChanges, LeaveNoTieThatLeadsToARest) {
    const EditedScore score("4/4 C | |\ntreble: 1c5 | 1d5~ | 1~d5");
    EXPECT_EQ(score.after([] { change_metre(TIMESIG::of(5, kQuarterNote), 1, 2); }),
              "5/4 C | | 4/4\ntreble: 1c5 4d5~ | 2.~d5 2r | 1d5");
}

TEST(MetreChanges, KeepTheTiesIntoAPassageAndOutOfIt) {
    const struct {
        const char *before, *after;
        int beats, last;
    } kCases[] = {{"4/4 C | |\ntreble: 1c5~ | 1~c5~ | 1~c5",
                   "4/4 C | 2/4 | | 4/4\ntreble: 1c5~ | 2~c5~ | 2~c5~ | 1~c5", 2, 2},
                  {"2/4 C | | |\ntreble: 2c5~ | 2~c5~ | 2~c5~ | 2~c5",
                   "2/4 C | 4/4 | 2/4\ntreble: 2c5~ | 1~c5~ | 2~c5", 4, 3}};
    for (const auto& c : kCases) {
        const EditedScore score(c.before);
        EXPECT_EQ(score.after([&] { change_metre(TIMESIG::of(c.beats, kQuarterNote), 2, c.last); }), c.after);
    }
}

TEST(MetreChanges, LeadHeldWordsUpToTheRepeatThatMoves) {
    const EditedScore score(
        "4/4 | :| |\n"
        "treble: 4c5 4d5 4e5 4f5 | 4g5 4f5 4e5 4d5 | 1c5\n"
        "  verse 1: O _ _ _ _ _ _ _ la");
    score.after([] { change_metre(TIMESIG::of(3, kQuarterNote)); });
    const std::string records = score.records();
    UpdateHyphensAndWordExtensions(true, true, 0, false);
    EXPECT_EQ(score.records(), records);
}

TEST(MetreChanges, LeaveWhatIsHeardAndComeBack) {
    const EditedScore score(
        "4/4 G |: | | 1. :| 2. | Bb |: | | C :| |\n"
        "treble: 4d5 | 4g5 4b5 2a5 | 2g5 4f#5 4e5 | 2d5 8e5 8f#5 4a5 | 1g5 | 2.b5 4r | 1bb5 | "
        "4eb5 4f5 2g5 | 1f5 | 2e5 4d5 4c5 | 1c5\n"
        "bass: | 1g3 | 1d3 | 1d3 | 1g3 | 1g3 | 1bb2 | 1eb3 | 1f3 | 1c3 | 1c3\npickup 1024");
    TempoDef slower;
    slower.position = 2048, slower.ratio = 1 << 16, slower.timeUnits = uSECS;
    slower.InsertTempoDef(8);
    const PlayRequest behind_pickup{.start = {2, 0}};
    const std::string before = score.text(), heard = support::notes_text(behind_pickup);
    for (const TIMESIG& metre : {TIMESIG::of(2, kQuarterNote), TIMESIG::of(3, kQuarterNote),
                                 TIMESIG::of(5, ODU(512)), TIMESIG::of(2, ODU(1536)), TIMESIG()}) {
        score.after([&] { change_metre(metre); });
        EXPECT_EQ(support::notes_text(behind_pickup), heard) << score.text();
    }
    EXPECT_EQ(score.text(), before);
}

// The MIDI keys that are struck, by staff, layer and voice. Every length must be one that can be written. A
// note doesn't count when a tie waits for it over an empty measure: that reaches it where the measure closes.
std::map<int, std::vector<int>> struck_keys() {
    std::map<int, std::vector<int>> keys;
    std::map<int, int> tied;  // from the note before
    for (int16_t layer = 0; layer < kLayers; ++layer)
        ChangeFrames(region(1, 2, 1, 0, CountMeasures(), kEnd), layer,
                     [&](TGRAF& frame, const FramePlace& place) {
                         EXPECT_TRUE(frame.CheckDurationsLegal()) << "measure " << place.measure;
                         const EKeySig key(place.staff, place.measure);
                         for (const TENTRY& entry : frame.entries) {
                             if (entry.is_rest()) continue;
                             const int voice = place.staff * 100 + layer * 10 + entry.IsVoice2();
                             const ENOTE& note = entry.notes[0];
                             const int number = key.ConvertNoteToMIDIKeyNumber(note, FETCH_TCD_PARAMS());
                             if (!note.has(kTieEnd) && number != tied[voice]) keys[voice].push_back(number);
                             tied[voice] = note.has(kTieStart) ? number : 0;
                         }
                         return false;
                     });
    return keys;
}

TEST(Measures, LeaveNoRecordBehindWhateverIsDoneToThem) {
    const auto until = std::chrono::steady_clock::now() + support::soak_time();
    for (unsigned seed = 0; seed < 6 || std::chrono::steady_clock::now() < until; ++seed) {
        std::mt19937 random(seed);
        const auto upto = [&](int n) { return int(random() % unsigned(n)); };
        const RichScore score;
        if (seed % 3 == 2) SetPickup(1024);
        for (int step = 0; step < 6; ++step) {
            const int first = 1 + upto(CountMeasures()), last = first + upto(2), kind = upto(6);
            const int from = upto(2) * upto(8) * 256, to = upto(2) ? kEnd : from + 256 * (1 + upto(6)) - 1;
            SCOPED_TRACE(testing::Message() << "seed " << seed << ", step " << step << ": " << kind << " on "
                                            << first << ':' << from << '-' << last << ':' << to << '\n'
                                            << score.text());
            const TMXREGION selected = region(1, 1 + upto(2), first, from, last, to);
            const auto keys = struck_keys();

            score.after([&] {
                if (kind == 0) insert(1 + upto(2), first);
                if (kind == 1) remove(selected);
                if (kind == 2 || kind == 3) {
                    EXPECT_TRUE(MMEraseRegion(selected, kind == 2 ? Gap::kRests : Gap::kClosed, true));
                }
                if (kind < 4) return;
                const TIMESIG metre = TIMESIG::of(2 + upto(4), upto(2) ? kQuarterNote : ODU(1536));
                if (kind == 5) return change_metre(metre, first);
                set_metre(metre);
                EXPECT_TRUE(MMReBarMusic(selected, {}));
            });

            const auto now = struck_keys();
            if (kind == 4) {
                EXPECT_EQ(now, keys) << score.text();
            }
            if (HasFailure()) return;
        }
    }
}

}  // namespace
