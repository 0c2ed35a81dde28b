#include <gmock/gmock.h>

#include <stdexcept>

#include "app/dialogs/answers.h"
#include "app/dialogs/items/items.h"
#include "app/editing/current_region.h"
#include "app/shell/current_tool.h"
#include "app/shell/current_view.h"
#include "app/shell/documents/document.h"
#include "app/shell/documents/document_window.h"
#include "app/shell/music_view.h"
#include "app/shell/palettes/palette_view.h"
#include "app/shell/palettes/palette_windows.h"
#include "app/tools/edition.h"
#include "app/tools/measures/measure_handles.h"
#include "app/tools/selection_table.h"
#include "engine/reports/cell.h"
#include "engine/reports/find_cells.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/measure_numbers.h"
#include "engine/score/measures/measure_rests.h"
#include "engine/score/pages/systems.h"
#include "platform/event_loop.h"
#include "platform/robot.h"
#include "platform/windows/menus.h"
#include "support/program.h"
#include "support/records.h"
#include "support/score_text.h"

using namespace platform;
using enum MeasureHandle;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

Point beside(Point place, double x, double y) { return {place.x + x, place.y + y}; }

DialogScripts::Script answer_count(const char* count) {
    return [count](EDLG dialog) { SetDlgItemText(dialog, 3, count), press(dialog, 1); };
}

class MeasureTool : public testing::Test {
protected:
    MeasureTool() {
        MeasNumbRegion numbers = MeasNumbRegion::new_region();
        numbers.interval = 2;
        numbers.SaveMeasNumbRegion(0);
        NewUpdateMusicView(0);
        click_button(TTID_Measure);
    }

    void settle() {
        run_waiting();
        view.page_cache();
        view.SyncMusicOrigin();
    }
    void click_button(TMXTOOLID tool, uint16_t modifiers = 0, int clicks = 1) {
        settle();
        const Rect cell = GetToolPalette(kMainPalette)->CellOf(tool);
        robot::click(*GetToolPalette(kMainPalette), {cell.left + 9, cell.top + 9}, modifiers, clicks);
        settle();
    }
    void choose_at(Point place, Command code) {
        robot::click(view, place, kControl);
        robot::choose_command(code);
        settle();
    }
    void undo() { program.choose(command("undo")), settle(); }

    // The measures that have such handles.
    std::vector<int> handles(MeasureHandle kind, bool selected_only = false) {
        settle();
        std::vector<int> measures;
        for (const SELECTIONS& record : SelectTable().active())
            if (KindOf(record) == kind && (record.selected || !selected_only))
                measures.push_back(record.cmper1);
        std::ranges::sort(measures);
        return measures;
    }
    Point handle(MeasureHandle kind, int measure) {
        settle();
        for (const SELECTIONS& record : SelectTable().active())
            if (KindOf(record) == kind && record.cmper1 == measure)
                return ToViewPoint(record.GetDevicePoint());
        throw std::runtime_error("no such handle");
    }
    Point inside(int16_t measure) {
        settle();
        IMTRACKER cell;
        FindMeasIMT(measure, &cell);
        return ToViewPoint(
            cell.CellToDevice({cell.x + cell.width / 2, (cell.topLine + cell.bottomLine) / 2}));
    }
    void drag(MeasureHandle kind, int measure, double right, double down = 0) {
        const Point from = handle(kind, measure);
        robot::drag(view, from, beside(from, right, down));
        settle();
    }

    static int width(int16_t measure) { return MSPEC(measure).width; }
    static std::string barlines() {
        std::string kinds;
        for (int16_t m = 1; m <= CountMeasures(); ++m) kinds += char('0' + MSPEC(m).GetBarline(false));
        return kinds;
    }

    support::Program program;
    DocumentWindow& window = Document::OpenDocument({}, kNewFromDefaults)->front_window();
    MusicView& view = window.GetMusicView();
    support::Score score{
        "4/4 | | | | | | |\n"
        "treble: 4c5 4d5 4e5 4f5 | 2g5 2e5 | 1d5 | 1c5 | | | | 1a4\n"
        "bass: 1c3 | 1e3 | 1g3 | 1c3 | | | | 1a2",
        window.GetDocumentID()};
};

}  // namespace

TEST_F(MeasureTool, AddsInsertsAndDeletesMeasures) {
    const std::string before = score.text();
    const DialogScripts scripts({answer_count("2"), answer_count("0"), answer_count("1")});
    click_button(TTID_Measure, 0, 2);
    click_button(TTID_Measure, kOption);
    EXPECT_EQ(CountMeasures(), 11);

    choose_at(handle(kWidth, 2), command("xMsI"));
    EXPECT_EQ(CountMeasures(), 11);
    choose_at(handle(kWidth, 2), command("xMsI"));
    EXPECT_THAT(score.text(), HasSubstr("4f5 | | 2g5 2e5 | 1d5 | 1c5"));

    robot::click(view, handle(kWidth, 1));
    robot::click(view, handle(kWidth, 2), kShift);
    robot::click(view, handle(kWidth, 4), kShift);
    program.press(kDeleteKey);
    EXPECT_EQ(CountMeasures(), 12);
    choose_at(handle(kWidth, 2), command("xMsX"));
    EXPECT_THAT(score.text(), HasSubstr("treble: 2g5 2e5 | 1c5 |"));
    EXPECT_THAT(handles(kWidth, true), ElementsAre());

    choose_at(inside(1), command("xRDe"));
    EXPECT_THAT(score.text(), HasSubstr("treble: 1c5 |"));
    for (int step = 0; step < 5; ++step) undo();
    EXPECT_EQ(score.text(), before);
    EXPECT_EQ(handles(kWidth).size(), 8u);
}

TEST_F(MeasureTool, ChangesBarlinesOfHandlesAndRegionsAndClosesRests) {
    const std::string before = barlines();
    EXPECT_EQ(program.state_of(command("xMb2")), "dim");
    choose_at(handle(kWidth, 1), command("xMb2"));
    choose_at(inside(2), command("xMbI"));
    EXPECT_EQ(program.state_of(command("xMbI")), "checked");

    robot::click(view, inside(5));
    robot::click(view, inside(7), kShift);
    choose_at(inside(5), command("MMCr"));
    EXPECT_THAT(handles(kWidth), ElementsAre(1, 2, 3, 4, 5, 8));
    choose_at(inside(5), command("xMbS"));
    EXPECT_EQ(barlines().substr(0, 7), "2011114");
    program.picture("measure-tool-barlines");

    choose_at(handle(kWidth, 5), command("xMsB"));
    EXPECT_EQ(handles(kWidth).size(), 8u);
    for (int step = 0; step < 5; ++step) undo();
    EXPECT_EQ(barlines(), before);
}

TEST_F(MeasureTool, AMeasureWithoutAWidthIsDraggedFromWhereItIsShownAndScrollViewMakesNoRests) {
    view.SetTmxView(kScrollingView);
    MSPEC record(1);
    record.width = 0;
    record.SaveMSPEC();
    NewUpdateMusicView(0);
    const Point start = handle(kWidth, 1);
    drag(kWidth, 1, 20);
    EXPECT_NEAR(handle(kWidth, 1).x, start.x + 20, 1);

    robot::click(view, inside(1));
    settle();
    EXPECT_EQ(program.state_of(command("MRIn")), "enabled");
    EXPECT_EQ(program.state_of(command("MMCr")), "dim");
}

TEST_F(MeasureTool, ABarlineFollowsTheMouseAndTheNextMeasureMakesRoom) {
    const int first = width(1), both = width(1) + width(2);
    const Point start = handle(kWidth, 1), next = handle(kWidth, 2);
    drag(kWidth, 1, 31, 4);
    EXPECT_NEAR(handle(kWidth, 1).x, start.x + 31, 1);
    EXPECT_NEAR(handle(kWidth, 2).x, next.x, 1);
    program.picture("measure-tool-width");
    const int dragged = width(1);
    program.press(kLeftKey);
    EXPECT_LT(width(1), dragged);
    EXPECT_EQ(width(1) + width(2), both);
    undo();
    EXPECT_EQ(width(1), dragged);
    undo();
    EXPECT_EQ(width(1), first);

    // A width of 0 would stand for that of a new measure.
    drag(kWidth, 1, 400);
    EXPECT_EQ(std::pair(width(1), width(2)), std::pair(both - 10, 10));
    undo();
    drag(kWidth, 1, -start.x + 2);
    EXPECT_EQ(std::pair(width(1), width(2)), std::pair(10, both - 10));
    undo();

    const int16_t behind_line = SSPEC(1).endMeasure;
    ASSERT_TRUE(MSPEC::Exist(behind_line));
    for (const int right : {-15, 15}) {
        drag(kWidth, behind_line - 1, right);
        EXPECT_EQ(SSPEC(1).endMeasure, behind_line);
        undo();
    }

    SetTmxView(kScrollingView);
    NewUpdateMusicView(0);
    const Point endless = handle(kWidth, 2);
    drag(kWidth, 1, 20);
    EXPECT_NEAR(handle(kWidth, 2).x, endless.x + 20, 1);
    EXPECT_EQ(width(2), both - first);
}

TEST_F(MeasureTool, ExtraSpacesStayWithinTheirMeasure) {
    EXPECT_THAT(handles(kFrontSpace), ElementsAre());
    program.choose(command("MRSa"));
    const Point front = handle(kFrontSpace, 2), barline = handle(kWidth, 2);
    drag(kFrontSpace, 2, 15);
    EXPECT_NEAR(handle(kFrontSpace, 2).x, front.x + 15, 1);
    program.picture("measure-tool-spaces");
    drag(kBackSpace, 2, 60);
    EXPECT_NEAR(handle(kBackSpace, 2).x, barline.x, 1);
    drag(kBackSpace, 2, -200);
    EXPECT_NEAR(handle(kBackSpace, 2).x, front.x + 15 + 16, 1);
    program.press(kBackspaceKey);
    EXPECT_NE(MSPEC(2).backSpace, 0);
}

TEST_F(MeasureTool, NumbersAreDraggedNudgedHiddenAndRestored) {
    const StWholeEdition whole;
    const std::vector<int> shown = handles(kNumber);
    const Point start = handle(kNumber, 2);
    const auto has_place = [] { return (MSPEC(2).flags1 & kHasNumberPositions) != 0; };
    const auto expect_at = [&](double right, double down) {
        EXPECT_NEAR(handle(kNumber, 2).x, start.x + right, 1);
        EXPECT_NEAR(handle(kNumber, 2).y, start.y + down, 1);
    };
    drag(kNumber, 2, 40, -15);
    expect_at(40, -15);
    for (int step = 0; step < 4; ++step) program.press(kUpKey);
    expect_at(40, -19);
    program.picture("measure-tool-number");
    program.press(kDeleteKey);
    EXPECT_THAT(handles(kNumber), testing::Not(testing::Contains(2)));
    for (int step = 0; step < 5; ++step) undo();
    expect_at(40, -15);

    choose_at(handle(kNumber, 2), command("xMNr"));
    expect_at(0, 0);
    EXPECT_FALSE(has_place());

    program.choose(command("MNHd"));
    robot::click(view, inside(3));
    program.choose(command("MNSh"));
    EXPECT_THAT(handles(kNumber), testing::AllOf(testing::Contains(3), testing::Not(testing::Contains(2))));
    program.choose(command("sall"));
    program.choose(command("MNDf"));
    EXPECT_EQ(handles(kNumber), shown);
    EXPECT_FALSE(has_place());

    // The selection tool borrows this one.
    click_button(TTID_Selection);
    program.press(kEscapeKey);
    robot::drag(view, beside(start, 9, 0), beside(start, 29, -10));
    program.press(kRightKey);
    EXPECT_THAT(SelectTable().all(), testing::IsEmpty());
    click_button(TTID_Measure);
    expect_at(21, -10);
}

TEST_F(MeasureTool, ARubberBandTakesOneKindOfHandle) {
    const Point number = handle(kNumber, 2), barline = handle(kWidth, 2);
    robot::drag(view, beside(number, -12, -12), beside(barline, 8, 8));
    EXPECT_THAT(handles(kNumber, true), ElementsAre(2));
    EXPECT_THAT(handles(kWidth, true), ElementsAre());

    robot::drag(view, beside(handle(kWidth, 6), -30, -20), inside(7));
    EXPECT_THAT(handles(kWidth, true), ElementsAre(6, 7));
    EXPECT_THAT(handles(kNumber, true), ElementsAre());

    const std::string before = score.text();
    program.press(kEscapeKey);
    EXPECT_EQ(score.text(), before);
}
