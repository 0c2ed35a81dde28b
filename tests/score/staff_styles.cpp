#include "engine/score/staves/staff_styles.h"

#include <gmock/gmock.h>

#include "app/tools/regions/full_measures.h"
#include "engine/records/region.h"
#include "engine/records/tags.h"
#include "engine/score/entries/note_shapes.h"
#include "engine/score/measures/own_key_and_metre.h"
#include "engine/score/staves/staff.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/store/current_document.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/parts/part_definition.h"
#include "engine/utility/scoped_value.h"
#include "support/score_text.h"

namespace {

constexpr char kTwoStaves[] = "4/4 C | | | | | | | | | |\ntreble:\ntreble:";

MEASRANGE measures(int16_t first, int16_t last) { return {first, 0, last, kMeasureEnd}; }

int16_t new_style(const char* name, void (*fill)(STAFFSTYLE&)) {
    STAFFSTYLE style;
    style.SetStyleName(name);
    fill(style);
    const int16_t number = STAFFSTYLE::GetNewStaffStyleCmper();
    style.SaveStaffStyle(number);
    return number;
}
int16_t slashes() {
    return new_style("Slashes", [](STAFFSTYLE& style) {
        ALTNOTSTUFF notation;
        notation.style = kSlashNotation;
        style.SetAlternateNotationStuff(true, notation);
    });
}
int16_t in_b_flat() {
    return new_style("In B flat", [](STAFFSTYLE& style) {
        style.styleItems = kStyleSetsTransposition;
        style.transposition = STAFF_TRANSPOSITION::by_key(1, 2);
    });
}

int16_t own_keys() {
    return new_style(
        "Own keys", [](STAFFSTYLE& style) { style.staffOptions = style.staffOptionsMask = kStaffHasOwnKey; });
}

// "slashes 1-2, 5-8", by numbers of styles; in a measure's middle "1.512-2".
std::string text(const STAFFSTYLE_ASSIGN_LIST& list) {
    std::string text;
    const auto place = [](MEASPOINT point, ODU silent) {
        return std::to_string(point.measure) +
               (point.odu == silent ? "" : '.' + std::to_string(point.odu.value));
    };
    for (const STAFFSTYLE_ASSIGN_REC& record : list) {
        const MEASRANGE range = record.assignment.range;
        text += (text.empty() ? "" : ", ") + std::to_string(record.assignment.style) + ": " +
                place(range.start, 0) + '-' + place(range.end, kMeasureEnd);
    }
    return text;
}
std::string styles_of(int16_t staff) { return text(STAFFSTYLE_ASSIGN_LIST(staff)); }
bool add(int16_t style, int16_t staff, const MEASRANGE& range) {
    bool warn = true;
    return STAFFSTYLE_ASSIGN_LIST::AddStaffStyle(style, staff, range, warn, true);
}

TEST(StaffStyles, AStaffIsWhatItsStylesMakeOfItAtAPlace) {
    const support::Score score(kTwoStaves);
    const int16_t transposed = in_b_flat(), slashed = slashes();
    const STAFFSPEC plain(1);
    add(slashed, 1, measures(3, 4));
    add(transposed, 1, measures(2, 8));

    struct Stretch {
        int16_t measure;
        MEASRANGE range;
        bool transposes, has_slashes;
    };
    const Stretch kStretches[] = {
        {1, measures(1, 1), false, false},     {2, measures(2, 2), true, false},
        {4, measures(3, 4), true, true},       {6, measures(5, 8), true, false},
        {9, measures(9, 32767), false, false},
    };
    STAFFSPEC walking(1, 1, 0);
    for (const Stretch& stretch : kStretches) {
        const STAFFSPEC staff(1, stretch.measure, 100);
        EXPECT_EQ(staff.validRange, stretch.range) << stretch.measure;
        EXPECT_EQ(staff.transposition.word != plain.transposition.word, stretch.transposes);
        EXPECT_EQ(staff.GetAlternateNotationStuff().style == kSlashNotation, stretch.has_slashes);
        EXPECT_EQ(staff.fullNameBlock, plain.fullNameBlock);
        EXPECT_TRUE(walking.ReloadStaffSpec(stretch.measure, 100));
        EXPECT_EQ(static_cast<const STAFFSPEC_BASE&>(walking), staff);
        EXPECT_EQ(walking.validRange, stretch.range);
    }
}

TEST(StaffStyles, WhatSetsTheSameGivesWay) {
    const support::Score score(kTwoStaves);
    const StValue unasked(ShowFullMeasureStyleMessage, false);
    const int16_t slashed = slashes(), rhythm = slashes(), transposed = in_b_flat();
    EXPECT_FALSE(add(9, 1, measures(1, 8)));
    EXPECT_FALSE(add(slashed, 9, measures(1, 8)));
    add(slashed, 1, measures(1, 8));
    add(transposed, 1, measures(2, 4));
    EXPECT_EQ(styles_of(1), "1: 1-8, 3: 2-4");
    add(rhythm, 1, {3, 1024, 4, 4095});
    EXPECT_EQ(styles_of(1), "1: 1-3.1023, 3: 2-4, 2: 3.1024-4.4095, 1: 5-8");
    add(slashed, 1, measures(4, 4));
    EXPECT_EQ(styles_of(1), "1: 1-3.1023, 3: 2-4, 2: 3.1024-3, 1: 4-8") << "neighbours join";

    TMXREGION region;
    region.start = {kScoreStaves, 1, 3, 0};
    region.end = {kScoreStaves, 2, 10, kMeasureEnd};
    EXPECT_TRUE(ClearStaffStylesFromRegion(region));
    EXPECT_EQ(styles_of(1), "1: 1-2, 3: 2-2");
    EXPECT_TRUE(STAFFSTYLE::DeepDelete(slashed));
    EXPECT_TRUE(STAFFSPEC(1).has(kStaffHasStyles));
    EXPECT_TRUE(STAFFSTYLE::DeepDelete(transposed));
    EXPECT_FALSE(STAFFSPEC(1).has(kStaffHasStyles));

    add(own_keys(), 2, {3, 1024, 4, 1023});
    EXPECT_EQ(styles_of(2), "1: 3-4") << "keys hold for whole measures";
    EXPECT_TRUE(FLOATS::Exist(2, 4));
    EXPECT_FALSE(FLOATS::Exist(2, 5));
}

TEST(StaffStyles, AWalkFindsAStyleThatStartsWhereAnotherEnds) {
    const support::Score score(kTwoStaves);
    add(slashes(), 1, {1, 0, 2, 1024});
    add(in_b_flat(), 1, {2, 1024, 3, kMeasureEnd});
    STAFFSPEC staff(1, 1, 0);
    staff.ReloadStaffSpec(2, 1024);
    EXPECT_FALSE(staff.transposition.is_none());
}

TEST(StaffStyles, MoveWithTheMusic) {
    const support::Score score(kTwoStaves);
    STAFFSTYLE_ASSIGN_LIST list;
    const int16_t style = slashes();
    for (const MEASRANGE& range :
         {measures(3, 4), measures(3, 8), MEASRANGE(5, 1024, 6, 2047), measures(9, 32767)})
        list.AddItem({{style, range}});
    const auto after = [&](auto change) {
        STAFFSTYLE_ASSIGN_LIST changed = list;
        EXPECT_TRUE(change(changed));
        return text(changed);
    };
    EXPECT_EQ(after([](auto& styles) {
                  return styles.InsertMeasures({5, 0}, 2);
              }),
              "1: 3-4, 1: 3-10, 1: 7.1024-8.2047, 1: 11-32767");
    EXPECT_EQ(after([](auto& styles) {
                  return styles.DeleteMeasures({3, 0}, 2);
              }),
              "1: 3-6, 1: 3.1024-4.2047, 1: 7-32767");
    EXPECT_EQ(after([](auto& styles) {
                  return styles.InsertDuration({5, 0}, 1024);
              }),
              "1: 3-4, 1: 3-9.1023, 1: 5.2048-6.3071, 1: 9.1024-32767");
    EXPECT_EQ(after([](auto& styles) {
                  return styles.DeleteRange({4, 2048, 6, 1023});
              }),
              "1: 3-4.2047, 1: 3-7.1023, 1: 4.2048-4.3071, 1: 7.1024-32767");
}

TEST(StaffStyles, PartsFollowTheScoreUntilTheyHaveTheirOwn) {
    const support::Score score(kTwoStaves);
    const int16_t slashed = slashes(), transposed = in_b_flat();
    KCPartDefinition().SavePartDefinition(1);
    {
        const StCurrentPart part(1);
        INSTUSED slot;
        slot.staff = 1;
        slot.Save(kScoreStaves, -1, false);
    }
    add(slashed, 1, measures(1, 4));
    add(slashed, 2, measures(1, 4));
    const StCurrentPart part(1);
    EXPECT_EQ(styles_of(1), "1: 1-4");
    EXPECT_EQ(styles_of(2), "") << "the part lacks that staff";
    add(transposed, 1, measures(3, 6));
    STAFFSTYLE_ASSIGN_LIST::DeleteIncident(1, 0);
    EXPECT_EQ(styles_of(1), "2: 3-6");
    EXPECT_TRUE(STAFFSTYLE_ASSIGN_LIST::ResetStylesToScore(TMXREGION()));
    EXPECT_EQ(styles_of(1), "1: 1-4");
    const StCurrentPart in_score(0);
    EXPECT_EQ(styles_of(1), "1: 1-4");
    EXPECT_FALSE(STAFFSTYLE_ASSIGN_LIST::ResetStylesToScore(TMXREGION()));
}

TEST(StaffStyles, AreEqualWhenTheySetTheSame) {
    const support::Score score(kTwoStaves);
    const int16_t first = slashes(), second = slashes(), third = in_b_flat();
    const auto change = [](int16_t number, auto how) {
        STAFFSTYLE style(number);
        how(style);
        style.SaveStaffStyle(number);
    };
    const auto differ = [=] { return STAFFSTYLE(first).DeepDiff(first, second, STAFFSTYLE(second)); };
    EXPECT_FALSE(differ());
    change(second, [](STAFFSTYLE& style) { style.lineSpacing = 9999; });
    EXPECT_FALSE(differ()) << "neither sets the lines";
    const auto set_notation = [](STAFFSTYLE& style) {
        style.styleItems |= kStyleSetsNotation;
        style.staffFlags = kStaffHasNoteShapes;
    };
    change(first, set_notation);
    EXPECT_TRUE(differ());
    change(second, set_notation);
    EXPECT_FALSE(differ());
    NOTESHAPES_LIST shapes;
    shapes.AddItem({65, 66, 67, 68});
    shapes.Save(uint16_t(second), kStyleNoteShapesTag);
    EXPECT_TRUE(differ());
    shapes.Save(uint16_t(first), kStyleNoteShapesTag);

    add(second, 1, measures(1, 2));
    EXPECT_TRUE(STAFFSPEC(1, 1, 0).SetShapeNotes());
    EXPECT_EQ(ShapeNotes.GetHalfNoteHead(0), 66);
    EXPECT_EQ(ShapeNotes.GetHalfNoteHead(7), MusicSymbols[kSymbolHalfHead]);
    STAFFSTYLE::DeleteDuplicates();
    EXPECT_EQ(styles_of(1), "1: 1-2");
    EXPECT_FALSE(STAFFSTYLE().LoadStaffStyle(second));
    EXPECT_TRUE(STAFFSTYLE().LoadStaffStyle(third));
}

}  // namespace
