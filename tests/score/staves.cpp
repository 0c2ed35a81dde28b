#include <gmock/gmock.h>

#include <vector>

#include "engine/records/region.h"
#include "engine/records/tags.h"
#include "engine/score/measures/own_key_and_metre.h"
#include "engine/score/pages/systems.h"
#include "engine/score/pitch/fretted_instruments.h"
#include "engine/score/staves/name_positions.h"
#include "engine/score/staves/staff.h"
#include "engine/score/staves/staff_groups.h"
#include "engine/score/staves/staff_list_making.h"
#include "engine/score/staves/staff_lists.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/score/staves/staff_styles.h"
#include "engine/store/parts/part_definition.h"
#include "engine/store/tables/details.h"
#include "engine/store/undo/edits.h"
#include "engine/store/undo/undo_steps.h"
#include "support/records.h"
#include "support/score_text.h"

namespace {

using support::Score;
using testing::ElementsAre;

// A staff with everything that can hang on one.
void hang_everything_on(int16_t staff) {
    STAFFSPEC record;
    const int16_t clef = 0;
    record.CreateStaffSpecFromData(staff, &clef, nullptr, nullptr, "Violin", "Vl.");
    record.staffOptions |= kStaffHasOwnKey;
    record.SaveStaffSpec(staff);
    UpdateFloatKeyAndTimeRecords(staff, 1, 2);
    STAFFSTYLE().SaveStaffStyle(1);
    bool warn = true;
    STAFFSTYLE_ASSIGN_LIST::AddStaffStyle(1, staff, {1, 0, 1, kMeasureEnd}, warn, false);
    NAMEPOS().SaveNamePosFull(staff);
    ShowStaffList list;
    list.SetToAllStaves();
    list.SaveShowStaffList();
    SSPEC().Save(1);
    SetStaffPerc(1, staff, 75);
    const DETAILBLOCK zeros;
    SaveDetail(kChordBaselineTag, 0, uint16_t(staff), 0, &zeros);
    SaveDetail(kMidiDataTag, uint16_t(staff), 2, 0, &zeros);

    NEWGROUP strings;
    strings.firstStaff = staff;
    strings.lastStaff = int16_t(staff + 1);
    strings.SaveNewGroup(kScoreStaves, 1);
    strings.lastStaff = staff;
    strings.SaveNewGroup(kScoreStaves, 2);
}

TEST(Staves, ADeletedOneLeavesNothingAndReturnsWhole) {
    const Score score(
        "4/4 D | |\ntreble: 4d5 2e5~ 4r | 1e5\n  layer 2: | 1c4\nbass: 1d3 | bass 1d3\nbass: 1a3 |");
    KCPartDefinition().SavePartDefinition(1);
    {
        const StCurrentPart part(1);
        INSTUSED slot;
        slot.staff = 1;
        slot.Save(kScoreStaves, -1, false);
    }
    INSTUSED::DuplicateIULISTForStudio(kScoreStaves);
    hang_everything_on(1);
    ASSERT_EQ(support::lost_records(), "");
    const std::string before = support::all_records();

    Edit edit(1);
    EXPECT_TRUE(STAFFSPEC_BASE::DeleteStaffSpecAndCompanionRecords(1));
    EXPECT_FALSE(STAFFSPEC_BASE::DeleteStaffSpecAndCompanionRecords(kTapTempoStaff));
    EXPECT_EQ(support::lost_records(), "");
    EXPECT_EQ(NEWGROUP(kScoreStaves, 1).firstStaff, 2);
    EXPECT_FALSE(NEWGROUP().LoadNewGroup(kScoreStaves, 2));
    EXPECT_EQ(CountInstruments(kStudioStaves), 3);
    EXPECT_EQ(score.text(), "4/4 D | |\nbass: 1d3 | 1d3\nbass: 1a3");
    edit.end();
    UndoOrvenaEdit();
    EXPECT_EQ(support::all_records(), before);
}

TEST(Staves, RepeatDotsAndLinesFitWhatAStaffBecomes) {
    const Score score("4/4 C\ntreble:");
    const auto strings = [](int16_t count) {
        KCFretInst instrument;
        instrument.SetNumStrings(count);
        instrument.SaveFretInst(true);
        STAFFSPEC staff(1);
        staff.fretInstrument = int16_t(instrument.number());
        staff.SetStaffSpecToTabDefaults(true);
        return std::vector{int(staff.CountStaffLines()), staff.upper_repeat_dot(), staff.lower_repeat_dot()};
    };
    EXPECT_THAT(strings(6), ElementsAre(6, -3, -7));
    EXPECT_THAT(strings(5), ElementsAre(5, -3, -5));
    EXPECT_THAT(strings(0), ElementsAre(0, 1, -1));

    // From the old form: two neighbouring lines have their dots around the lower one.
    STAFFSPEC_BASE old;
    old.SetCustomStaffLines(1 << 12 | 1 << 13);
    old.ConvertToTmxR8v2(-1);
    EXPECT_THAT((std::vector{old.upper_repeat_dot(), old.lower_repeat_dot()}), ElementsAre(-3, -5));
    old = STAFFSPEC_BASE();
    old.staffFlags = kStaffIsTablature;
    old.tabFretOffsets = 0xFE28;
    old.ConvertToTmxR8v2(-1);
    EXPECT_EQ(KCFretInst(uint16_t(old.fretInstrument)).GetStringPitch(1), 0x28);
    EXPECT_EQ(old.tabOffset, -512);
}

TEST(Staves, ANameThatWasMovedInAPartStaysThere) {
    const Score score("4/4 C\ntreble:");
    KCPartDefinition().SavePartDefinition(1);
    const auto place = [] {
        NAMEPOS position;
        STAFFSPEC(1).GetStaffNamePosition(false, position);
        EXPECT_EQ(position.sourceTag, kFullNamePositionTag);
        EXPECT_EQ(position.sourceCmper, 1);
        return position.horzOffset;
    };
    const auto move = [](int16_t to) {
        NAMEPOS position;
        STAFFSPEC(1).GetStaffNamePosition(false, position);
        position.SetIndivPos(true);
        position.horzOffset = to;
        position.SaveNamePos(position.sourceTag, position.sourceCmper, false, kLinkPositions);
    };
    {
        const StCurrentPart part(1);
        move(-60);
    }
    EXPECT_EQ(place(), -72) << "as the document has it";
    move(-100);
    {
        const StCurrentPart part(1);
        EXPECT_EQ(place(), -60);
        move(-50);
        EXPECT_EQ(place(), -50);
    }
    EXPECT_EQ(place(), -100);
    move(-120);
    const StCurrentPart part(1);
    EXPECT_EQ(place(), -50);
    NAMEPOS::SetLinkState(kLinked, kFullNamePositionTag, 1, kLinkAll);
    EXPECT_EQ(place(), -120);

    constexpr int16_t kDefault = 18;  // for all names, and no part has its own
    NAMEPOS position(kDefault, 0xFFFE);
    position.horzOffset = -90;
    position.SaveNamePos(kDefault, 0xFFFE, false, kLinkPositions);
    EXPECT_EQ(NAMEPOS(kDefault, 0xFFFE).horzOffset, -90);
}

TEST(Staves, AListIsMadeOfWhatIsSaidOfEach) {
    using testing::ElementsAre;
    const Score score("4/4 C\ntreble:\ntreble:\nbass:");
    const int16_t all[] = {1, 2, 3};
    const int16_t number = CreateStaffList(all, "strings");
    const INST_SETTING settings[] = {{1, INST_SETTING::kForced, INST_SETTING::kNotShown}, {3}};
    CreateStaffList(settings, number, "");
    const ShowStaffList list(number, true);
    EXPECT_THAT(list.score, ElementsAre(1, 3));
    EXPECT_THAT(list.forced_score, ElementsAre(1));
    EXPECT_THAT(list.parts, ElementsAre(3));
    EXPECT_EQ(list.name, GetDefaultStaffListName(number));
    DeleteExistingStaffLists();
    EXPECT_FALSE(ShowStaffList::ExistShowStaffList(number));
}

TEST(Staves, AnItemShowsWhereItsListSaysSo) {
    const Score score("4/4 C\ntreble:\ntreble:\nbass:");
    const auto shown_by = [](const ShowStaffList& list, int16_t tag = kScoreStaffListTag) {
        std::string staves;
        for (int16_t slot = 1; const int16_t staff = GetInstFromIUSlot(kScoreStaves, slot); ++slot)
            if (list.SearchStaffList(staff, tag, kScoreStaves, slot)) staves += std::to_string(staff);
        return staves;
    };
    const std::pair<std::vector<int16_t>, const char*> kLists[] = {{{SHOW_ON_TOP_STAFF}, "1"},
                                                                   {{SHOW_ON_BOTTOM_STAFF, 2}, "23"},
                                                                   {{SHOW_ON_ALL_STAVES}, "123"},
                                                                   {{3, 9}, "3"}};
    for (const auto& [values, shown] : kLists) {
        ShowStaffList list;
        for (const int16_t value : values) list.AddListElement(kScoreStaffListTag, value);
        EXPECT_EQ(shown_by(list), shown);
        const int16_t number = list.FindOrCreateStaffList(true);
        EXPECT_EQ(list.FindOrCreateStaffList(true), number);
        const ShowStaffList stored(number, true);
        EXPECT_TRUE(ShowStaffList::Equivalant(stored, list));
        EXPECT_TRUE(SearchStaffList(3, number, kScoreStaffListTag, kScoreStaves, 3) ==
                    shown_by(list).ends_with('3'));
    }

    ShowStaffList every;
    every.SetListName("strings");
    every.SetToAllStaves();
    EXPECT_TRUE(every.HandleAllStaves());
    EXPECT_THAT(every.score, ElementsAre(SHOW_ON_ALL_STAVES));
    const int16_t number = every.FindOrCreateStaffList(true);
    TMXREGION region;
    region.start = {kScoreStaves, 2, 1, 0};
    region.end = {kScoreStaves, 3, 1, 0};
    every.PruneList(region, true);
    EXPECT_EQ(shown_by(every), "23");
    every.SetListName("Strings");
    EXPECT_EQ(ShowStaffList(every.FindOrCreateStaffList(true), true).name, "Strings-2");
    EXPECT_EQ(ShowStaffList(number, true).name, "strings");
}

}  // namespace
