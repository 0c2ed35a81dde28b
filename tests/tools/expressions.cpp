// Expressions are moved by a tool that this test brings along: the program's own lets nobody pick one.
#include <gmock/gmock.h>

#include "app/shell/current_tool.h"
#include "app/shell/current_view.h"
#include "app/shell/music_view.h"
#include "app/tools/edition.h"
#include "app/tools/expressions/expression_handles.h"
#include "app/tools/expressions/expression_moves.h"
#include "app/tools/expressions/expression_options.h"
#include "app/tools/nudges.h"
#include "app/tools/selection_table.h"
#include "app/tools/tool.h"
#include "engine/engraving/expressions/shown_expression.h"
#include "engine/records/tags.h"
#include "engine/reports/find_cells.h"
#include "engine/reports/page_space.h"
#include "engine/score/marks/expression_assignments.h"
#include "engine/score/marks/separates.h"
#include "engine/store/undo/edits.h"
#include "platform/drawing/images.h"
#include "platform/event.h"
#include "platform/event_loop.h"
#include "platform/robot.h"
#include "support/support.h"
#include "tools/region_test.h"

using namespace platform;
using testing::EndsWith;
using testing::Pair;

namespace {

class HandleTool : public TamsorTool {
public:
    HandleTool() : TamsorTool({.id = TTID_Expression}) {}

private:
    bool DoToolInitHandler(TOOL_INIT_MODE) override { return BuildExpressionHandles(), true; }
    bool DoPostUpdateHandler() override { return BuildExpressionHandles(), true; }
    bool DoMouseClickHandler(const TM_MOUSECLICK_DATA& click) override {
        if (ExprAboveBaseLineWindow.IsBaseLineWndClick(click.point)) {
            Edit edit(0);
            ExprAboveBaseLineWindow.TrackBaseLineWnd(click.point, false);
            edit.end();
            return NewUpdateMusicView(0), true;
        }
        if (SelectTable().ClickHandles(click)) DragExpressions(click.point, true);
        return true;
    }
    bool DoKeyDownHandler(const TM_KEYDOWN_DATA& key) override {
        return KEYNUDGE::IsNudgeKey(key.virtual_key) && (NudgeExpressions(key.virtual_key), true);
    }
};

class Expressions : public RegionTest {
protected:
    ~Expressions() override { ExprAboveBaseLineWindow.Destroy(); }

    void open(const std::string& text) {
        write(text);
        SetCurrentTool(TTID_Expression);
        settle();
    }
    void settle() { run_waiting(), view.page_cache(); }

    // The sign itself, as it is drawn: staff 0 for a note's, which has the handle of this number.
    Point sign(int16_t staff, size_t number = 0) {
        settle();
        for (int16_t i = 0; const IMTREPORT* drawn = GetIMTReport(i); ++i) {
            for (const auto& mark : drawn->attached.list<Meas_Att_Expression_Object>())
                if (drawn->cell.staff == staff) return corner(mark.bounds);
            for (const ENTREPORT& entry : drawn->entries)
                for (const auto& mark : entry.attached.list<Note_Att_Expression_Object>())
                    if (staff == 0 && number-- == 0) return corner(mark.bounds);
        }
        ADD_FAILURE() << "no such expression";
        return {};
    }
    static Point corner(const EBOUNDRECT& box) {
        return ToViewPoint(page_to_device({to_ovpu(box.left), to_ovpu(box.top)}));
    }

    Point handle(size_t number) {
        settle();
        return ToViewPoint(SelectTable().all().at(number).GetDevicePoint());
    }
    void drag(size_t number, double right, double down) {
        const Point from = handle(number);
        robot::drag(view, from, {from.x + right, from.y + down});
        settle();
    }

    const StWholeEdition whole;
    const RegisteredTool<HandleTool> tool;
};

MATCHER_P2(moved_from, before, by, "") {
    return std::abs(arg.x - before.x - by.x) <= 1.5 && std::abs(arg.y - before.y - by.y) <= 1.5;
}

const std::string kThreeStaves =
    "4/4 \"[dolce]\" |\ntreble: 4c5 4d5 4e5 4f5 | 1r\ntreble: 1r | 1r\nbass: 1r | 1r";

void show_on_all_staves(uint16_t flags = 0) {
    Edit edit(0);
    MeasExprAssign assignment(1, 0);
    assignment.staffOrList = 0, assignment.assignFlags |= flags;
    assignment.SaveExprAssign(1, 0);
    edit.end();
    NewUpdateMusicView(0);
}

}  // namespace

TEST_F(Expressions, OneOfAMeasureMovesOnceOnAllItsStaves) {
    open(kThreeStaves);
    show_on_all_staves();
    const Point before[] = {sign(1), sign(2), sign(3)};
    EXPECT_EQ(step([&] { robot::click(view, handle(1)); }), "") << "a press without a move";
    for (const size_t staff : {0, 2}) robot::click(view, handle(staff), kShift);
    settle();
    ASSERT_EQ(SelectTable().CountSelectHandles(0, true), 3);
    EXPECT_THAT(step([&] { drag(1, 40, -20); }), EndsWith("Move Expression"));
    for (const int16_t staff : {1, 2, 3})
        EXPECT_THAT(sign(staff), moved_from(before[staff - 1], Point{40, -20})) << staff;
}

TEST_F(Expressions, WithAPlaceForEachStaffOnlyTheDraggedOneMoves) {
    open(kThreeStaves);
    show_on_all_staves(kExpressionPlacedPerStaff);
    const Point before[] = {sign(1), sign(2), sign(3)};
    EXPECT_EQ(step([&] { robot::click(view, handle(1)); }), "");
    EXPECT_FALSE(SEPARATES_DYNAMIC().LoadSEPARATES(1, 0));
    for (const double again : {1, 2}) {
        step([&] { drag(1, 30, 10); });
        EXPECT_THAT(sign(2), moved_from(before[1], Point{30 * again, 10 * again}));
    }
    EXPECT_THAT(sign(1), moved_from(before[0], Point{}));
    EXPECT_THAT(sign(3), moved_from(before[2], Point{}));
    EXPECT_EQ(MeasExprAssign(1, 0).horzOffset, 0);
}

// Also in a pickup, and to before the measure, where a time becomes a distance.
TEST_F(Expressions, SignsStayUnderTheMouse) {
    for (const int pickup : {0, 1024}) {
        write("4/4 \"[Allegro]\" |\ntreble: 4c5 4d5\"mf\" 4e5 4f5 | 1r", pickup);
        SetCurrentTool(TTID_Expression);
        for (const Point by : {Point{50, 0}, Point{-90, 8}, Point{-20, 0}, Point{100, 30}}) {
            const Point at_measure = sign(1), on_note = sign(0);
            drag(0, by.x, by.y), drag(1, by.x, by.y);
            EXPECT_THAT(sign(1), moved_from(at_measure, by)) << by.x << " pickup " << pickup;
            EXPECT_THAT(sign(0), moved_from(on_note, by)) << by.x;
        }
    }
    const Point at_measure = sign(1);
    EXPECT_THAT(step([&] { program.press(kUpKey); }), EndsWith("Move Expression"));
    EXPECT_THAT(sign(1), moved_from(at_measure, Point{0, -1}));
}

TEST_F(Expressions, TheStripDragsTheirBaseline) {
    open(kThreeStaves);
    TextExprDef words(MeasExprAssign(1, 0).exprID);
    words.measVertRef = kFromUpperBaseline;
    words.SaveTextExpression(MeasExprAssign(1, 0).exprID);
    NewUpdateMusicView(0);
    const Point before = sign(1);
    ExprAboveBaseLineWindow.Create(find_imt(1, 1, nullptr), kExpressionAboveBaselineTag, 0,
                                   kExpressionBaseline, 0);
    const Point arrow{8, double(ExprAboveBaseLineWindow.HardBaseLinePos())};
    robot::drag(view, arrow, {arrow.x, arrow.y - 25});
    EXPECT_THAT(sign(1), moved_from(before, Point{0, -25}));
}

TEST_F(Expressions, WhatTheyHangOnIsMarkedWhileTheyMove) {
    open("4/4 \"[dolce]\" |\ntreble: 4c5 4d5\"mf\" 4e5 4f5 | 1r");
    // Dots of the first measure's middle line, where a note or the staff is marked.
    const auto marked_dots = [&](const Image& picture) {
        int marked = 0;
        const int y = int(at(1, 1).y);
        for (int x = 0; x < picture.width(); ++x) {
            const Color dot = picture.dot(x, y);
            marked += dot.blue > dot.red + 40;
        }
        return marked;
    };
    for (const auto& [number, name, least, most] :
         {std::tuple(size_t(0), "measure", 60, 200), {size_t(1), "note", 3, 30}}) {
        const Point from = handle(number);
        int step = 0, marked = 0;
        Timer mouse([&] {
            const Image picture = view.picture();
            if (++step == 2) marked = marked_dots(picture);
            if (step == 2) picture.save(support::picture_path(std::string("expression-of-a-") + name));
            const Point to{from.x + 10, from.y - 40};
            step < 3 ? robot::move(view, to) : robot::release(view, to);
            if (step < 3) mouse.once(0);
        });
        robot::press(view, from), mouse.once(0);
        settle();
        EXPECT_THAT(marked, testing::AllOf(testing::Ge(least), testing::Le(most))) << name;
        EXPECT_EQ(marked_dots(view.picture()), 0) << name;
    }
}
