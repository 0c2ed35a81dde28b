#include <gtest/gtest.h>

#include <algorithm>

#include "engine/graphics/display/display_list.h"
#include "engine/graphics/paths/shape_path.h"
#include "engine/layout/pages/page_layout.h"
#include "engine/layout/passes/drawing.h"
#include "engine/layout/spacing/leads.h"
#include "engine/layout/update.h"
#include "engine/reports/drawn_system.h"
#include "engine/reports/find_cells.h"
#include "engine/reports/page.h"
#include "engine/score/marks/separates.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/measure_rests.h"
#include "engine/score/measures/own_key_and_metre.h"
#include "engine/score/measures/text_repeats.h"
#include "engine/score/pages/systems.h"
#include "engine/score/staves/staff_groups.h"
#include "engine/score/time/time_signature.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/arrays.h"
#include "engine/text/measure_texts.h"
#include "support/drawing.h"
#include "support/score_picture.h"
#include "support/score_text.h"
#include "support/support.h"

namespace {

std::string repeated(const std::string& text, int times) {
    std::string all;
    while (times-- > 0) all += text;
    return all;
}

const IMTREPORT& cell_of(EPage& page, int16_t staff, int16_t measure) {
    const StCurrentEPage current(page);
    static const IMTREPORT none;
    const IMTREPORT* found = GetIMTReport(find_imt(staff, measure, nullptr));
    EXPECT_TRUE(found) << "staff " << staff << ", measure " << measure;
    return found ? *found : none;
}

template <class Report>
int count(EPage& page, int16_t staff, int16_t measure) {
    return cell_of(page, staff, measure).attached.list<Report>().count();
}

// "forward end": the repeats that a cell has reports of.
std::string repeats_of(EPage& page, int16_t staff, int16_t measure) {
    constexpr const char* kNames[] = {"forward", "backward", "start", "end", "text"};
    std::string names;
    for (int type = kForwardRepeatObject; type <= kTextRepeatObject; ++type)
        if (std::ranges::count(cell_of(page, staff, measure).attached.list<Repeat_Object>(), type,
                               &Repeat_Object::type))
            names += (names.empty() ? "" : " ") + std::string(kNames[type]);
    return names;
}

void expect_lines_meet_margin(EPage& page) {
    for (int32_t i = 0; i + 1 < page.systems.count(); ++i) {
        const SSYSINFO& system = page.systems[i];
        const OVPU tail =
            system.tracker.lastUpTo != 0 ? OVPU() : GetTailWidth(system, system.tracker.endMeasure);
        EXPECT_EQ(system.tracker.width + tail, GetSystemWidth(SSPEC(system.tracker.system), page.record))
            << "system " << i + 1;
    }
}

TEST(Passes, ScrollViewEndsAtItsArea) {
    const support::Score score("4/4" + repeated(" |", 200) + "\ntreble: 1c5");
    const support::Drawing drawing(1, 1);
    EPage page;
    const ERECT area{0, 0, 4000, 0};
    ASSERT_TRUE(DrawScrollView(page, 50, &area, kScoreStaves, 200));
    const IMTRACKER& last = page.cells[page.cells.count() - 1].cell;
    EXPECT_EQ(page.cells[0].cell.measure, 50);
    EXPECT_EQ(page.systems[0].tracker.endMeasure, last.measure + 1);
    EXPECT_LE(last.barlineX * 2, area.right);
    EXPECT_GT(last.bounds.right, OFIX(area.right));
    EXPECT_FALSE(DrawScrollView(page, 300, &area, kScoreStaves, 200));
}

TEST(Passes, MeasureIsDrawnAgainInItsPlace) {
    const support::Score score(
        "4/4 D |: :| 3/4\ntreble: 1d5 | 2e5 2f#5 | 2.d5\nbass: 1d3 | 1a2 | 2.d3\nbrace 1-2");
    const support::Drawing drawing(2448, 3168);
    EPage page, placed;
    page.SetPageNum(1);
    page.list().StartRecording(10000);
    ASSERT_TRUE(DrawPage(page, kScoreStaves, nullptr, true));
    const IMTREPORT before = cell_of(page, 1, 2);
    ObjInfo object;
    for (const int16_t staff : {1, 0}) {
        const uint32_t old = page.list().GetParentObject(staff, 2, -1, object);
        ASSERT_TRUE(old && RedrawMeasure(page, staff, 2));
        EXPECT_FALSE(page.list().GetObjectInfo(old, object));
        EXPECT_TRUE(page.list().GetParentObject(1, 2, -1, object));
        EXPECT_EQ(repeats_of(page, 1, 2), "forward backward");
        const Repeat_Object probe(kForwardRepeatObject, 0, false);
        EXPECT_TRUE(
            page.list().GetObjectInfo(cell_of(page, 1, 2).attached.FindItem(probe)->objectID, object));
        ASSERT_EQ(cell_of(page, 1, 2).entries.count(), 2);
        EXPECT_EQ(cell_of(page, 1, 2).entries[1].bounds, before.entries[1].bounds);
    }
    page.list().StopRecording();

    ASSERT_TRUE(InitPageIMT(placed, 1, kScoreStaves));
    EXPECT_EQ(cell_of(placed, 2, 3).cell.bounds, cell_of(page, 2, 3).cell.bounds);
    EXPECT_EQ(cell_of(placed, 2, 3).cell.metreRect, cell_of(page, 2, 3).cell.metreRect);
    EXPECT_EQ(cell_of(placed, 2, 3).entries.count(), 0);
}

TEST(Passes, StavesOfAnySizeStayInLine) {
    const support::Score score(
        "4/4 D |: :| 3/4 F\ntreble: 2d5 2e5 | 2e5 2f#5 | 2.d5\ntreble: 1d5\nalto: 2d4 2e4 | 2e4 2f#4 | "
        "2.d4\nbass: 1d3\n"
        "name 1 \"Small\"\nname 2 \"Hidden\"\nname 3 \"Viola\"\nbracket 1-3\nbrace 1-2\nsquare 4");
    STAFFSPEC hidden(2);
    hidden.staffOptions |= kStaffIsHidden;
    hidden.SaveStaffSpec(2);
    MeasTextAssign text{.textBlock = uint16_t(hidden.fullNameBlock), .horz = 2048, .vert = 120};
    text.SaveMeasTextAssign(1, 2, -1);
    MSPEC second(2);
    second.flags2 |= kHasMeasureText;
    second.SaveMSPEC();
    support::space_music();
    EPage page;
    support::draw_page(page, 1, 100, "staff-sizes");
    SetStaffPerc(1, 1, 60);
    const support::StPaperLook look;
    support::draw_page(page, 1, 400, "staff-sizes");

    const IMTREPORT &small = cell_of(page, 1, 2), &usual = cell_of(page, 3, 2);
    EXPECT_EQ(small.cell.bounds.left, usual.cell.bounds.left);
    EXPECT_NEAR(small.entries[1].bounds.left.value, usual.entries[1].bounds.left.value, 4 * 64 * 2);
    const auto height = [](const IMTREPORT& r) { return (r.cell.bounds.top - r.cell.bounds.bottom).value; };
    EXPECT_NEAR(height(small), height(usual) * 0.6, 2);
    ASSERT_EQ(count<Meas_Att_Text_Object>(page, 1, 2), 1);
    EXPECT_NEAR(small.attached.list<Meas_Att_Text_Object>()[0].bounds.left.value,
                small.entries[1].bounds.left.value, 4 * 64 * 4);

    EXPECT_TRUE(cell_of(page, 2, 1).cell.flags & kCellDrawsNothing);
    EXPECT_EQ(cell_of(page, 2, 1).entries.count(), 0);
    EXPECT_EQ(page.systems[0].staves[1].name.item, 0);
    EXPECT_EQ(page.systems[0].staves[2].name.item, 3);
    EXPECT_EQ(page.spanning.list<Group_Bracket_Object>().count(),
              2);  // no brace for the one staff that is left
}

TEST(Passes, AStaffComesBackWithItsKeyAndMovesNoRepeatBar) {
    const support::Score score("4/4 D | |: |\ntreble: 1d5 | 1d5 | 1d5\ntreble: 1d5 | 1d5 | 1d5\nhidden 1 2");
    support::space_music();
    EPage page;
    support::draw_page(page, 1, 100, "staff-comes-back");
    ASSERT_EQ(count<Key_Sig_Object>(page, 1, 3), 1);
    ASSERT_EQ(repeats_of(page, 2, 3), "forward");
    EXPECT_LT(cell_of(page, 2, 3).attached.list<Repeat_Object>()[0].bounds.left,
              cell_of(page, 1, 3).attached.list<Key_Sig_Object>()[0].bounds.left);
}

TEST(Passes, LargeStaffHasRoomForItsSigns) {
    const support::Score score("4/4 E" + repeated(" |", 12) + "\ntreble: 1e5\nbass: 1e3");
    EPage page;
    support::draw_page(page, 1, 100, "large-staff");
    SetStaffPerc(1, 1, 160);
    support::draw_page(page, 1, 100, "large-staff");
    expect_lines_meet_margin(page);
    const IMTREPORT& large = cell_of(page, 1, 1);
    const EBOUNDRECT metre = large.attached.list<Time_Sig_Object>()[0].bounds;
    EXPECT_LT(large.attached.list<Key_Sig_Object>()[0].bounds.right, metre.left);
    EXPECT_LT(metre.right, large.cell.bounds.left);
}

TEST(Passes, SplitMeasureShowsEachNoteOnce) {
    const support::Score score("4/4 D | 24/4 | 4/4\ntreble: 1d5 | " + repeated("8d5 8e5 4f#5 ", 12) +
                               "| 1d5");
    std::vector<int16_t> places;
    for (int16_t beat = 2; beat < 24; beat += 2) places.push_back(int16_t(beat * 1024));
    SaveArrayToOthers(kSplitPointsTag, 2, 0, places.data(), places.size() * sizeof(int16_t));
    MSPEC record(2);
    record.flags1 |= kHasSplitPoints;
    record.SaveMSPEC();
    support::space_music();
    EPage page;
    support::draw_page(page, 1, 200, "split-measure");
    expect_lines_meet_margin(page);

    int pieces = 0, notes = 0;
    for (const IMTREPORT& piece : page.cells) {
        if (piece.cell.measure != 2) continue;
        EXPECT_EQ(piece.attached.list<Time_Sig_Object>().count() > 0, pieces++ == 0);
        for (const ENTREPORT& entry : piece.entries) {
            ++notes;
            EXPECT_GT(entry.bounds.left, piece.cell.bounds.left);
            EXPECT_LT(entry.bounds.right, piece.cell.bounds.right);
        }
    }
    EXPECT_GE(pieces, 2);
    EXPECT_EQ(notes, 36);
}

TEST(Passes, ChangesAreAnnouncedBeforeABreak) {
    for (const uint16_t announced : {uint16_t(kCautionaryAll), uint16_t(0)}) {
        const support::Score score("4/4 A | F#m | | | | 3/4 Eb |\nbass: 1a2 | | | | | 2.eb3\nbreak 6");
        const uint16_t usual = std::exchange(gCautionaryChanges, announced);
        recalc(kScoreStaves);
        EPage page;
        support::draw_page(page, 1, 100, "announced");
        expect_lines_meet_margin(page);
        gCautionaryChanges = usual;

        EXPECT_EQ(count<Key_Sig_Object>(page, 1, 2), 0);  // the relative minor looks the same
        EXPECT_EQ(count<Time_Sig_Object>(page, 1, 5), announced ? 1 : 0);
        Key_Sig_Object announcement;
        announcement.announcedMeasure = 6;
        EXPECT_EQ(cell_of(page, 1, 5).attached.FindItem(announcement) != nullptr, announced != 0);
        for (const Clef_Object& clef : cell_of(page, 1, 5).attached.list<Clef_Object>())
            EXPECT_EQ(clef.ownerMeasure, -1);  // empty measures keep their clef
        // Naturals stand where the change is seen first.
        const ERECT key = cell_of(page, 1, 6).cell.keyRect;
        EXPECT_EQ(key.right - key.left > 100, !announced);
    }
}

TEST(Passes, BarlinesFollowTheirGroups) {
    const support::Score score("4/4 |\n" + repeated("treble:\n", 5) + "brace 1-2\nbracket 4-5 between");
    const support::Drawing drawing(2448, 3168, 400);
    EPage page;
    page.SetPageNum(1);
    ASSERT_TRUE(DrawPage(page, kScoreStaves, nullptr, true));
    // For each staff: inside it, and in the gap below.
    const auto ink_at = [&](OVPU x) {
        std::string ink;
        for (int16_t staff = 1; staff <= 5; ++staff)
            for (const OVPU down : {OVPU(12), OVPU(150)})
                ink +=
                    drawing.dot(x + OVPU(1), cell_of(page, staff, 1).cell.topLine - down) == drawing.dot(5, 5)
                        ? '.'
                        : '|';
        return ink;
    };
    EXPECT_EQ(ink_at(cell_of(page, 1, 1).cell.barlineX), "|||||||||.");
    EXPECT_EQ(ink_at(cell_of(page, 1, 2).cell.barlineX), "|||.|..|..");
}

TEST(Passes, RepeatsEndingsAndRestsHaveTheirReports) {
    const support::Score score(
        "4/4 |: | 1. | | :| 2. | | | | 1. :| 2.\ntreble:\ntreble:\nbass:\nbrace 1-2\ndistances 170 "
        "170\nbreak 5\nrest 7-9\n"
        "sign 6 right \"Fine\"\nnumbers\ntitle \"Title\"\nfooter \"Foot\"");
    STAFFSPEC plain(3);
    plain.staffOptions |= kStaffNoRepeatBars;
    plain.SaveStaffSpec(3);
    support::space_music();
    EPage page;
    support::draw_page(page, 1, 200, "repeats");
    const struct {
        int16_t staff, measure;
        const char* reports;
    } cases[] = {{1, 2, "forward"},  {1, 3, "start"},      {1, 4, ""}, {1, 5, "backward end"},
                 {2, 5, "backward"}, {1, 6, "start text"}, {3, 5, ""}, {1, 10, "backward start end"}};
    for (const auto& [staff, measure, reports] : cases)
        EXPECT_EQ(repeats_of(page, staff, measure), reports) << "staff " << staff << ", measure " << measure;
    EXPECT_EQ(page.spanning.list<Group_Repeat_Object>().count(), 3);
    EXPECT_EQ(count<Meas_Number_Object>(page, 1, 5), 1);
    EXPECT_EQ(count<Meas_Number_Object>(page, 2, 5), 0);
    EXPECT_EQ(page.items.list<Page_Att_Text_Object>().count(), 2);

    const StCurrentEPage current(page);
    EXPECT_LT(find_imt(1, 8, nullptr), 0);
    support::draw_page(page, 0, 100, "repeats-scroll");
    EXPECT_GE(find_imt(1, 8, nullptr), 0);
}

// An upright box that hangs from its origin.
uint16_t box_shape(OVPU width, OVPU height) {
    EGraphicsPath box;
    box.Append_st_startobject(0, -height);
    box.Append_st_rectangle(width, height);
    box.Append_st_stroke();
    box.Append_End();
    return uint16_t(box.SaveShape(0));
}

TEST(Passes, StavesGroupsAndMeasuresHaveSignsOfTheirOwn) {
    const support::Score score(
        "4/4 |: 1. :| 2. | | | |\ntreble: 2c5 2d5 | 1e5 | 1c5\ntreble: 4c5 4d5 4e5 | 1e5 | 1c5\nbass: 1c3 | "
        "1c3 | "
        "1c3\nbracket 1-2\nrest 4-6\nsign 2 left \"Here\"\nsign 6 right \"Fine\"");
    STAFFSPEC waltz(2);
    waltz.staffOptions |= kStaffHasOwnMetre;
    waltz.SaveStaffSpec(2);
    UpdateFloatKeyAndTimeRecords(2, 1, CountMeasures());
    FLOATS own;
    ASSERT_TRUE(own.Load(2, 1));
    own.SetTimeSig(TIMESIG::of(3, kQuarterNote));
    own.Save(2, 1);

    NEWGROUP group;
    ASSERT_TRUE(group.LoadNewGroup(kScoreStaves, 1));
    group.SetIndependentBarline(true);
    group.set_barline(kDashedBarline);
    group.SaveNewGroup(kScoreStaves, 1);
    MSPEC third(3);
    third.SetBarline(false, kCustomBarline, box_shape(30, 96));
    third.SaveMSPEC();
    MULTIMEASREST rest(4);
    rest.shapeID = int16_t(box_shape(100, 24));
    rest.Save(4);

    TextRepeatAssign sign;
    ASSERT_TRUE(sign.LoadTextRepeatAssign(2, 0));
    sign.SetTopStaffOnly(false);
    sign.repFlags |= kRepeatPlacedPerStaff;
    sign.SaveTextRepeatAssign(2, 0);
    SEPARATES_TextRepeat moved;
    moved.words[0] = 3;
    moved.set_offset(0, -30);
    moved.SaveSEPARATES(2, -1);

    support::space_music();
    EPage page;
    const support::StPaperLook look;
    support::draw_page(page, 1, 300, "own-signs");
    const auto x = [&](int16_t staff, int note) { return cell_of(page, staff, 1).entries[note].bounds.left; };
    EXPECT_TRUE(x(2, 1) < x(1, 1) && x(1, 1) < x(2, 2));  // three against two
    EXPECT_EQ(count<Time_Sig_Object>(page, 2, 2), 1);
    EXPECT_EQ(count<Time_Sig_Object>(page, 1, 2), 0);
    const IMTRACKER& resting = cell_of(page, 3, 4).cell;
    EXPECT_GE(resting.x - resting.barlineX, 30);
    // The box is pulled over the long rest: its upper edge lies in the second space.
    const platform::Image picture = platform::Image::load(support::picture_path("own-signs")).value();
    for (const int fifths : {1, 4}) {
        constexpr double kDots = 0.75;  // for each OVPU
        const OVPU along = resting.x + resting.width * fifths / 5, edge = resting.topLine - 36;
        EXPECT_LT(picture.dot(int(along.value * kDots), picture.height() - int(edge.value * kDots)).green,
                  200);
    }
    const auto height_of_text = [&](int16_t staff) {
        const IMTREPORT& cell = cell_of(page, staff, 2);
        const auto& signs = cell.attached.list<Repeat_Object>();
        return std::ranges::find(signs, kTextRepeatObject, &Repeat_Object::type)->bounds.top -
               cell.cell.bounds.top;
    };
    EXPECT_NEAR(to_ovpu(height_of_text(3) - height_of_text(2)).value, -90, 2);  // at 300 %
}

TEST(Passes, SystemsOutsideTheAreaAreFiledWithoutInk) {
    const support::Score score("4/4" + repeated(" |", 30) + "\ntreble: " + repeated("1c5 |", 30));
    const support::Drawing drawing(2448, 3168);
    EPage page;
    page.SetPageNum(1);
    const ERECT upper_part{0, 3168, 2448, 2600};
    ASSERT_TRUE(DrawPage(page, kScoreStaves, &upper_part, true));
    const auto has_ink = [&](int16_t measure) {
        const IMTRACKER& cell = cell_of(page, 1, measure).cell;
        for (OVPU y = cell.bottomLine; y <= cell.topLine; y += 2)
            if (drawing.dot(cell.x + cell.width - 20, y) != platform::kWhite) return true;
        return false;
    };
    const int16_t last = int16_t(page.systems[page.systems.count() - 1].tracker.firstMeasure);
    EXPECT_TRUE(has_ink(1));
    EXPECT_FALSE(has_ink(last));
    EXPECT_EQ(cell_of(page, 1, last).entries.count(), 1);
}

TEST(Passes, ReducedPageKeepsItsPaperAndMargins) {
    const support::Score score("4/4" + repeated(" |", 40) + "\ntreble: 1c5\ncomposer \"Somebody\"");
    const support::Drawing drawing(2448, 3168);
    recalc(kScoreStaves);
    EPage whole, reduced;
    whole.SetPageNum(1), reduced.SetPageNum(1);
    ASSERT_TRUE(DrawPage(whole, kScoreStaves, nullptr, true));
    reduced.record.pagePercent = 50;
    reduced.record.pageFlags |= kPageIsScaled;
    reduced.record.SavePageSpec(1);
    ASSERT_TRUE(DrawPage(reduced, kScoreStaves, nullptr, true));

    EXPECT_EQ(reduced.paper, whole.paper);
    const SSYSTRACKER& line = reduced.systems[0].tracker;
    EXPECT_EQ(line.systemScale, 5000);
    EXPECT_NEAR(line.right().value / 2, whole.systems[0].tracker.right().value, 4);
    const auto text_end = [](EPage& page) {
        return page.items.list<Page_Att_Text_Object>()[0].bounds.right.value;
    };
    EXPECT_NEAR(text_end(reduced), text_end(whole), 4 * 64);
}

TEST(Passes, SenselessDocumentsAreDrawn) {
    void (*const damages[])() = {
        [] {
            MSPEC record(2);
            record.beats = 0, record.width = 0;
            record.SaveMSPEC();
        },
        [] {
            STAFFSPEC staff(1);
            staff.SetNormalStaffLines(1);
            staff.lineSpacing = 0;
            staff.SaveStaffSpec(1);
            IULIST staves(kScoreStaves);
            staves[1].separation = 0;
            staves.Save(kScoreStaves, false);
            SetStaffPerc(1, 2, 0);
        },
        [] {
            PAGESPEC page(1);
            page.pageWidth = page.pageHeight = 100;
            page.SavePageSpec(1);
        },
        [] {
            SSPEC system(1);
            system.systemPercent = 0;
            system.Save();
        },
    };
    for (const auto damage : damages) {
        const support::Score score(
            "4/4 D |: 1. :| |\ntreble: 1d5 | 2e5 2f#5\nbass: 1d3 | 1a2\nbrace 1-2 \"Piano\"\nrest "
            "3-4\nnumbers 1 boxed\ntitle \"T\"");
        const support::Drawing drawing(2448, 3168);
        recalc(kScoreStaves);
        damage();
        EPage page;
        page.SetPageNum(1);
        EXPECT_TRUE(DrawPage(page, kScoreStaves, nullptr, true));
        EXPECT_GT(page.cells.count(), 0);
        EXPECT_TRUE(DrawScrollView(page, 1, nullptr, kScoreStaves, 100));
    }
}

}  // namespace
