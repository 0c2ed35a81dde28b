#include <gmock/gmock.h>

#include "engine/records/staff_lists.h"
#include "engine/records/tags.h"
#include "engine/score/frames/frame.h"
#include "engine/score/marks/enclosure.h"
#include "engine/score/marks/expression_assignments.h"
#include "engine/score/marks/expressions.h"
#include "engine/score/marks/separates.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/measure_rests.h"
#include "engine/score/measures/pickup.h"
#include "engine/score/measures/text_repeats.h"
#include "engine/score/staves/staff_styles.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/entries.h"
#include "engine/store/tables/others.h"
#include "engine/store/undo/edits.h"
#include "engine/text/measure_texts.h"
#include "support/score_text.h"

namespace {

using testing::ElementsAre;

std::vector<int16_t> staves_with_places(const SEPARATES& kind, int16_t measure) {
    std::vector<int16_t> staves;
    for (int16_t inci = 0; inci < CountOtherIncis(kind.GetTag(), uint16_t(measure)); ++inci) {
        OTHERBLOCK place;
        LoadOther(kind.GetTag(), uint16_t(measure), inci, &place);
        staves.push_back(int16_t(place.words[0]));
    }
    return staves;
}

// ---- expressions

TEST(RecordsOfMeasures, ExpressionsKeepTheirOwnPlacesOnStaves) {
    const support::Score score("4/4 C ||\ntreble: 1c5");
    const auto place = [](int16_t staff, const MeasExprAssign& of) {
        SEPARATES_DYNAMIC place;
        place.FindSEPARATES(1, staff, of.posID);
        place.set_hidden(true);
        place.SaveSEPARATES(1, -1);
    };
    MeasExprAssign first, second;
    first.exprID = 1, second.exprID = 2;
    first.assignFlags = second.assignFlags = kExpressionPlacedPerStaff;
    EXPECT_EQ(first.CreateExprAssignAndUpdateMeasFlag(1), 0);
    EXPECT_EQ(second.SaveExprAssign(1, -1), 1);
    EXPECT_TRUE(MSPEC(1).flags2 & kHasMeasureExpressions);
    place(1, first);
    place(2, second);
    EXPECT_TRUE(second.GetHidden(1, 2));
    EXPECT_FALSE(second.GetHidden(1, 1));

    // A copy has places of its own, beside those of the same number that are there.
    EXPECT_EQ(MeasExprAssign::CopyInci(1, 1, 2), 0);
    EXPECT_EQ(MeasExprAssign::CopyInci(1, 0, 2), 1);
    EXPECT_EQ(MeasExprAssign::CopyInci(1, 1, 2), 2);
    EXPECT_THAT(staves_with_places(SEPARATES_DYNAMIC(), 2), ElementsAre(2, 1, 2));
    EXPECT_TRUE(MeasExprAssign::DeleteMeasExprAssign(2, 0));
    EXPECT_THAT(staves_with_places(SEPARATES_DYNAMIC(), 2), ElementsAre(1, 2));
    EXPECT_TRUE(MeasExprAssign(2, 1).GetHidden(2, 2));
}

TEST(RecordsOfMeasures, EmptiedExpressionsAreFoundAndRemoved) {
    const support::Score score("4/4 C |\ntreble: 1c5");
    MeasExprAssign good, emptied{};
    good.exprID = 1;
    emptied.staffOrList = 3;
    for (const MeasExprAssign& record : {emptied, emptied, good, emptied})
        CreateOther(kMeasureExpressionTag, 1, &record);
    EXPECT_EQ(MeasExprAssign::CheckMeasExprAssignCorruption(false), 3);
    EXPECT_EQ(MeasExprAssign::CountMeasExprAssignIncis(1), 4);
    EXPECT_EQ(MeasExprAssign::CheckMeasExprAssignCorruption(true), 3);
    EXPECT_EQ(MeasExprAssign(1, 0), good);
    EXPECT_EQ(MeasExprAssign::CountMeasExprAssignIncis(1), 1);
}

TEST(RecordsOfMeasures, EnclosuresHaveTenKinds) {
    ENCLSPEC enclosure;
    enclosure.flags = 0x5001;
    enclosure.SetEnclosureType(4);
    EXPECT_EQ(enclosure.flags, kEnclosedInEllipse | int(kEnclosureNotNarrow));
    enclosure.SetEnclosureType(10);
    EXPECT_EQ(enclosure.flags, 8 | kEnclosureEqualSides);
    enclosure.SetEnclosureType(1);
    EXPECT_EQ(enclosure.shape(), kNoEnclosure);
}

// ---- repeats

TEST(RecordsOfMeasures, RepeatsLeadToTheSameMusicWhenMeasuresComeAndGo) {
    const support::Score score("4/4 C |||||||||||\ntreble: 1c5");
    // A repeat at `from` that leads to `to`, by number and by distance, before and after.
    struct Case {
        int from, to;
        bool insert;
        int first, count;
        int from_now, to_now;
    };
    const Case kCases[] = {
        {8, 5, true, 3, 1, 9, 6},  {8, 5, true, 6, 2, 10, 5}, {8, 5, true, 9, 1, 8, 5},
        {8, 5, false, 3, 1, 7, 4}, {8, 5, false, 5, 2, 6, 5}, {8, 5, false, 4, 3, 5, 4},
        {2, 9, false, 5, 2, 2, 7},
    };
    for (const Case& c : kCases)
        for (const RepeatAction action : {kRepeatToMeasure, kRepeatByMeasures}) {
            const auto target = [&](int from, int to) {
                return int16_t(action == kRepeatByMeasures ? to - from : to);
            };
            RepeatBack repeat;
            TextRepeatAssign text;
            repeat.SetRepeatAction(action);
            text.SetRepeatAction(action);
            repeat.target = text.target = target(c.from, c.to);
            // The records have moved already.
            repeat.SaveRepeatBack(int16_t(c.from_now));
            text.SaveTextRepeatAssign(int16_t(c.from_now), -1);
            (c.insert ? UpdateTextRepeatTargetsAfterInsert : UpdateTextRepeatTargetsAfterDelete)(
                int16_t(c.first), int16_t(c.count));
            EXPECT_EQ(RepeatBack(int16_t(c.from_now)).target, target(c.from_now, c.to_now))
                << c.first << action;
            EXPECT_EQ(TextRepeatAssign(int16_t(c.from_now), 0).target, target(c.from_now, c.to_now));
            RepeatBack::Delete(int16_t(c.from_now));
            TextRepeatAssign::Delete(int16_t(c.from_now));
        }
}

TEST(RecordsOfMeasures, AnEndingGoesWithAllThatItHas) {
    const support::Score score("4/4 C |||\ntreble: 1c5");
    RepeatEndingStart ending;
    ending.SetIndividualPositioning(true, 2);
    ending.SaveRepeatEndingStart(2);
    RepeatEndingStart::SavePasses(2, {1, 2});
    EXPECT_EQ(RepeatEndingStart::GetEndingText(2), "1., 2.");
    uRepeatAddPeriod = false;
    EXPECT_EQ(RepeatEndingStart::GetEndingText(2), "1, 2");
    uRepeatAddPeriod = true;
    RepeatEndingStart::SaveEndingText(2, "last time");
    EXPECT_EQ(RepeatEndingStart::GetEndingText(2), "last time");

    SEPARATES_RepeatEndingLine line;
    line.FindSEPARATES(2, 1);
    line.words[2] = 7;
    line.set_hidden(true);
    line.SaveSEPARATES(2, -1);
    ending.SetIndividualPositioning(false, 2);
    EXPECT_TRUE(line.LoadSEPARATES(2, 0) && line.hidden());
    EXPECT_EQ(line.start_horz(), 0);

    EXPECT_TRUE(RepeatEndingStart::Delete(2));
    for (const int16_t tag :
         {kEndingTag, kEndingTextTag, kEndingPassesTag, kEndingLinePlacesTag, kEndingTextPlacesTag})
        EXPECT_EQ(CountOtherIncis(tag, 2), 0) << tag;
}

TEST(RecordsOfMeasures, TextRepeatsKeepTheirPlacesWhenOneBeforeThemGoes) {
    const support::Score score("4/4 C |\ntreble: 1c5");
    for (int16_t i = 0; i < 3; ++i) {
        TextRepeatAssign text;
        text.defNum = int16_t(i + 1);
        EXPECT_EQ(text.SaveTextRepeatAssign(1, -1), i);
        SEPARATES_TextRepeat place;
        place.FindSEPARATES(1, 1, i);
        place.set_offset(int16_t(10 * i), 0);
        place.SaveSEPARATES(1, -1);
    }
    EXPECT_TRUE(TextRepeatAssign::Delete(1, 1));
    SEPARATES_TextRepeat place;
    EXPECT_EQ(place.FindSEPARATES(1, 1, 1), 1);
    EXPECT_EQ(place.horz(), 20);
    EXPECT_EQ(TextRepeatAssign(1, 1).defNum, 3);
}

TEST(RecordsOfMeasures, AJumpLeadsToTheSameTextWhenNumbersChange) {
    const support::Score score("4/4 C |");
    for (const char* text : {"Fine", "Coda", "To Coda"}) {
        const int16_t number = TextRepeatDef::GetNewCmper();
        TextRepeatDef().SaveTextRepeatDef(number);
        TextRepeatDef::SaveText(number, text);
    }
    TextRepeatAssign jump;
    jump.defNum = 3;
    jump.target = 2;
    jump.SetRepeatAction(kRepeatToText);
    jump.SaveTextRepeatAssign(1, -1);
    const auto texts = [] {
        const TextRepeatAssign stored(1, 0);
        return TextRepeatDef::LoadText(stored.defNum) + ": " + TextRepeatDef::LoadText(stored.target);
    };
    TextRepeatDef::Swap(2, 3);
    EXPECT_EQ(texts(), "To Coda: Coda");
    TextRepeatDef::DeleteLibraryElementAndClose(1);
    EXPECT_EQ(texts(), "To Coda: Coda");
}

TEST(RecordsOfMeasures, TextRepeatsAreEquivalentWhenAllTheirRecordsAre) {
    const support::Score score("4/4 C |\ntreble: 1c5");
    TextRepeatDef sign;
    sign.SaveTextRepeatDef(1);
    TextRepeatDef::SaveText(1, "Fine");
    TextRepeatDef::SavePasses(1, {2, 3, 4, 5, 6, 7, 8});
    const int16_t copy = TextRepeatDef::Duplicate(1);
    const auto equivalent = [=] {
        return TextRepeatDef::IsEquivalent(1, TextRepeatDef(1), copy, TextRepeatDef(copy));
    };
    EXPECT_TRUE(equivalent());
    sign.SaveTextRepeatDef(copy);
    EXPECT_THAT(TextRepeatDef::LoadPasses(copy), ElementsAre(2, 3, 4, 5, 6, 7, 8));
    TextRepeatDef::SaveText(copy, "fine");
    EXPECT_FALSE(equivalent());
}

TEST(RecordsOfMeasures, OlderTextRepeatsTakeTheirNewForm) {
    const support::Score score("4/4 C |\ntreble: 1c5");
    for (const int16_t number : {1, 2}) {
        const TextRepeatAssignPreR10a10 old{
            .passNum = 2, .target = 5, .defNum = number, .flags = uint16_t(number == 1 ? 0x0400 : 0x3848)};
        CreateOther(kTextRepeatTag, 1, &old);
    }
    TextRepeatAssign::Convert_TmxR10a10();
    EXPECT_EQ(TextRepeatAssign::CountLogIncis(1), 2);
    const TextRepeatAssign first(1, 0), second(1, 1);
    EXPECT_EQ(first.defNum, 1);
    EXPECT_EQ(first.GetRepeatAction(), kRepeatToMeasure);
    EXPECT_EQ(first.GetRepeatTrigger(), kRepeatOnPass);
    EXPECT_EQ(second.defNum, 2);
    EXPECT_EQ(second.GetRepeatAction(), kRepeatByMeasures);
    EXPECT_EQ(second.GetRepeatTrigger(), kRepeatUntilPass);
    EXPECT_TRUE(second.MultiplePasses() && second.ResetOnAction() && second.SkipIfIgnoringRepeats());
}

// ---- rests over several measures

std::string rests() {
    std::string text;
    for (int16_t measure = 0; MULTIMEASREST::Sweep(measure);)
        text += std::to_string(measure) + '-' + std::to_string(MULTIMEASREST(measure).endMeasure - 1) + ' ';
    return text;
}

TEST(RecordsOfMeasures, RunsOfEmptyMeasuresBecomeRests) {
    const std::tuple<const char*, const char*, const char*> kCases[] = {
        {"4/4 C ||||||", "1c5 | | 1c5 | | | | 1c5", "4-6 "},
        {"4/4 C ||||", " | | 1r | | ", "1-2 4-5 "},  // a rest that somebody entered
        {"4/4 C ||||", "\n  layer 2: | | 2r 2r | | ", "1-2 4-5 "},
        {"4/4 C || :|||", "", "1-3 4-6 "},
        {"4/4 C |||:||", "", "1-3 4-6 "},
        {"4/4 C ||| 3/4 ||", "", "1-3 4-6 "},
        {"4/4 C ||| D ||", "", "1-3 4-6 "},
        {"4/4 C | 1. | :| 2. ||", "", "2-3 4-6 "},
        {"4/4 C ||| \"breaks\" ||", "", "1-3 4-6 "},
        {"4/4 C ||| \"stays\" ||", "", "1-6 "},
        {"4/4 C ||||", "\npickup 1024", "2-5 "},  // a player counts whole measures
    };
    for (const auto& [measures, music, expected] : kCases) {
        const support::Score score(measures + std::string("\nbass:\ntreble:") + music);
        TextExprDef expression;
        if (std::string_view(measures).find("breaks") != std::string_view::npos &&
            expression.LoadTextExpression(1)) {
            expression.exprFlags |= kTextBreaksRests;
            expression.SaveTextExpression(1);
        }
        CreateMultiMeasureRests(kScoreStaves, 1, 99);
        EXPECT_EQ(rests(), expected) << measures << music;
        SetPickupValue(0);
    }

    // Hidden notes leave a measure empty; a change makes only the rest anew that it touched.
    const support::Score score("4/4 C |||||||\ntreble: | | | 1c5 | | 2c5 2c5 |");
    for (const int32_t number : {2, 3}) {
        HENTRY entry(number);
        entry.flags |= kIgnoredEntry;
        entry.SaveEntry();
    }
    CreateMultiMeasureRests(kScoreStaves, 1, 8);
    EXPECT_EQ(rests(), "1-3 5-8 ");
    EXPECT_TRUE(MULTIMEASREST::IsMeasureInRest(5));
    EXPECT_FALSE(MULTIMEASREST::IsMeasureInRest(6));
    int16_t start, end;
    EXPECT_TRUE(FindMultiMeasureRests(3, 6, &start, &end));
    EXPECT_THAT((std::array{start, end}), ElementsAre(1, 8));
    EXPECT_FALSE(FindMultiMeasureRests(4, 4, &start, &end));
    EXPECT_THAT((std::array{start, end}), ElementsAre(-1, -1));
    MSPEC sixth(6);
    sixth.SetBarline(false, kDoubleBarline);
    sixth.SaveMSPEC();
    EXPECT_TRUE(RefreshMultiMeasureRests(kScoreStaves, 6, 6, false));
    EXPECT_EQ(rests(), "1-3 5-6 7-8 ");
}

TEST(RecordsOfMeasures, LongRestsFollowWhatAnEditHasChanged) {
    const support::Score score("4/4 C ||||||||\nbass:\ntreble: 1c5");
    TextExprDef letter;
    letter.exprFlags |= kTextBreaksRests;
    letter.SaveTextExpression(1);
    CreateMultiMeasureRests(kScoreStaves, 1, 9);
    const auto rests_after = [](const auto& change) {
        Edit edit(1);
        change();
        edit.end();
        return rests();
    };
    MeasExprAssign mark;
    mark.exprID = 1;
    EXPECT_EQ(rests_after([&] { mark.CreateExprAssignAndUpdateMeasFlag(5); }), "2-4 5-9 ");
    EXPECT_EQ(rests_after([] {
                  TGRAF frame;
                  frame.fetch_GHFRAME(2, 1, 0);
                  frame.entry(0)->entnum = 0;
                  frame.SaveTGRAF(1, 9, 0, nullptr, kLeaveTies, false, false, false);
              }),
              "2-4 5-8 ");
    EXPECT_EQ(rests_after([] {
                  MSPEC seventh(7);
                  seventh.SetHasForwardRepeatBar(true);
                  seventh.SaveMSPEC();
              }),
              "2-4 5-6 7-8 ");
    MULTIMEASREST wide(2);
    wide.measureWidth = 700;
    wide.Save(2);
    mark.vertOffset = 100;
    EXPECT_EQ(rests_after([&] { mark.SaveExprAssign(5, 0); }), "2-4 5-6 7-8 ");
    EXPECT_EQ(MULTIMEASREST(2).measureWidth, 700);
    EXPECT_EQ(rests_after([] { MeasExprAssign::DeleteMeasExprAssign(5, 0); }), "2-6 7-8 ");
    EXPECT_EQ(rests_after([] { MeasTextAssign().SaveMeasTextAssign(1, 4, -1); }), "2-3 5-6 7-8 ");
}

TEST(RecordsOfMeasures, ABlankStyleEmptiesAMeasureOnlyWhenItHidesAllItsNotes) {
    for (const auto& [end, expected] : {std::pair(ODU(2047), ""), std::pair(kMeasureEnd, "1-3 ")}) {
        const support::Score score("4/4 C ||\ntreble: | 2c5 2d5 |");
        STAFFSTYLE blank;
        blank.SetAlternateNotationStuff(true, {.style = kBlankNotation});
        blank.SaveStaffStyle(1);
        bool warn = false;
        STAFFSTYLE_ASSIGN_LIST::AddStaffStyle(1, 1, {2, 0, 2, end}, warn, false);
        CreateMultiMeasureRests(kScoreStaves, 1, 3);
        EXPECT_EQ(rests(), expected);
    }
}

TEST(RecordsOfMeasures, ALongRestEndsWhereAStaffComesBack) {
    const support::Score score("4/4 C |||||\ntreble:\nbass:\nhidden 2 1-3\nhidden 2 5");
    CreateMultiMeasureRests(kScoreStaves, 1, 6);
    EXPECT_EQ(rests(), "1-3 4-6 ");
}

}  // namespace
