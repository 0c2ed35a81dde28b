#include <gmock/gmock.h>

#include <stdexcept>

#include "app/dialogs/answers.h"
#include "app/dialogs/items/items.h"
#include "app/editing/current_region.h"
#include "app/editing/notes/quantized_points.h"
#include "app/shell/commands/commands.h"
#include "app/shell/current_view.h"
#include "app/shell/documents/document.h"
#include "app/shell/documents/document_window.h"
#include "app/shell/documents/window_focus.h"
#include "app/shell/item_messages.h"
#include "app/shell/music_view.h"
#include "app/shell/view_options.h"
#include "app/tools/edition.h"
#include "app/tools/regions/edit_select_tool.h"
#include "app/tools/regions/region_click.h"
#include "app/tools/regions/region_drop.h"
#include "engine/layout/spacing/spacing.h"
#include "engine/reports/cell.h"
#include "engine/reports/find_cells.h"
#include "engine/reports/page_space.h"
#include "engine/score/measures/measure.h"
#include "engine/score/time/regions.h"
#include "platform/drawing/images.h"
#include "platform/event_loop.h"
#include "platform/robot.h"
#include "platform/windows/look.h"
#include "support/program.h"
#include "support/score_text.h"

using namespace platform;

namespace {

constexpr int kMeasures = 60;

// Three staves; the last one is empty.
std::string trio() {
    std::string measures = "4/4", upper = "treble: 4c5.> 4d5 4e5 4f5", middle = "treble: 2g4 2a4",
                lower = "bass: ";
    for (int i = 1; i < kMeasures; ++i) {
        measures += " |", lower += " |";
        upper += i == 6 || i == 7 ? " |" : " | 4c5 4d5 4e5 4f5";
        middle += i == 6 || i == 7 ? " |" : " | 2g4 2a4";
    }
    return measures + "\n" + upper + "\n" + middle + "\n" + lower;
}

// "1-2 3-4": slots and measures; a measure that is selected in part has its position behind a colon.
std::string text_of(const TMXREGION& r) {
    if (r.IsOrvenaRegionEmpty()) return "nothing";
    const auto time = [](const TMXMUSICPOINT& point, ODU whole) {
        return std::to_string(point.measure) +
               (point.odu == whole ? "" : ":" + std::to_string(point.odu.value));
    };
    return std::to_string(r.start.slot) + "-" + std::to_string(r.end.slot) + " " + time(r.start, 0) + "-" +
           time(r.end, kMeasureEnd);
}

class Selecting : public testing::Test {
protected:
    Selecting() {
        ApplyAutomaticSpacing(1, kMeasures, 0);
        SetCurrentTool(TTID_Selection);
        ScaleMusicView(75);
        NewUpdateMusicView(0);
        run_waiting();
    }

    static IMTREPORT cell(int16_t staff, int16_t measure) {
        run_waiting();
        GetCurrentMusicView()->page_cache();
        const IMTREPORT* report = GetIMTReport(find_imt(staff, measure, nullptr));
        if (!report) throw std::runtime_error("measure " + std::to_string(measure) + " isn't in sight");
        return *report;
    }
    // A little before a time, so many OVPU above the top line: by default in the lowest space.
    static Point at(int16_t staff, int16_t measure, ODU time = 512, OVPU height = -84) {
        const IMTRACKER c = cell(staff, measure).cell;
        return ToViewPoint(c.CellToDevice({c.x + c.IMTOduToOvpu(time, true) - 6, c.topLine + height}));
    }
    static Point above(int16_t staff, int16_t measure, ODU time) { return at(staff, measure, time, 40); }
    static Point margin(int16_t staff) {
        const IMTRACKER c = cell(staff, 1).cell;
        return ToViewPoint(c.CellToDevice({c.barlineX - 40, c.topLine - 48}));
    }
    static Point middle_of(const Report_Object& report) {
        const EBOUNDRECT r = report.bounds;
        return ToViewPoint(
            page_to_device({OVPU((r.left + r.right).value / 128), OVPU((r.top + r.bottom).value / 128)}));
    }

    static std::string selected() { return run_waiting(), text_of(GetCurrentRegion(false)); }
    std::string click(Point place, uint16_t modifiers = 0, int clicks = 1) {
        return robot::click(view, place, modifiers, clicks), selected();
    }
    std::string drag(Point from, Point to, uint16_t modifiers = 0) {
        return robot::drag(view, from, to, modifiers), selected();
    }
    std::string key(uint16_t key, uint16_t modifiers = kShift) {
        return program.press(key, modifiers), selected();
    }

    // Drags to a place and rests there, with the button down.
    std::string drag_until(Point from, Point to, const std::function<bool()>& done) {
        Timer watch([&] {
            if (done()) watch.stop(), robot::release(view, to);
        });
        Timer patience([&] { robot::release(view, to); });
        watch.repeat(5), patience.once(30000);
        robot::press(view, from);
        robot::move(view, to);
        return selected();
    }

    // The measures of the first four that are painted as selected in the empty staff.
    static std::string highlighted(DocumentWindow& in) {
        run_waiting();
        const Image picture = in.GetMusicView().picture();
        const StWindowFocus focus(in);
        const double scale = picture.width() / in.GetMusicView().width();
        std::string measures;
        for (int16_t measure = 1; measure <= 4; ++measure) {
            const IMTRACKER c = cell(3, measure).cell;
            const Point p = ToViewPoint(c.CellToDevice({c.x + c.width / 4, c.topLine - 84}));
            const auto dot = picture.dot(p.x * scale, p.y * scale);
            if (dot.blue > dot.red + 30) measures += std::to_string(measure);
        }
        return measures;
    }

    support::Program program;
    DocumentWindow& window = Document::OpenDocument({}, kNewFromDefaults)->front_window();
    MusicView& view = window.GetMusicView();
    support::Score score{trio(), window.GetDocumentID()};
};

class SelectingInEachView : public Selecting, public testing::WithParamInterface<TMXVIEW> {
protected:
    SelectingInEachView() { view.SetTmxView(GetParam()); }
    void picture(const std::string& name) {
        program.picture("select-" + name + (GetParam() == kPageView ? "-page" : "-scroll"));
    }
};
INSTANTIATE_TEST_SUITE_P(, SelectingInEachView, testing::Values(kPageView, kScrollingView));

}  // namespace

TEST_P(SelectingInEachView, ClicksSelectMeasuresStacksAndStaves) {
    EXPECT_EQ(click(at(1, 2)), "1-1 2-2");
    EXPECT_EQ(click(at(2, 2), kShift), "1-2 2-2");
    EXPECT_EQ(click(at(2, 4), kShift), "1-2 2-4");
    EXPECT_EQ(click(at(2, 1), kShift), "1-2 1-4");
    picture("measures");
    EXPECT_EQ(click(at(1, 3), kShift), "1-1 1-4");
    EXPECT_EQ(click(at(3, 3), 0, 2), "1-3 3-3");
    picture("stack");
    EXPECT_EQ(click(margin(2)), "2-2 1-60");
    EXPECT_EQ(click(margin(3), kShift), "2-3 1-60");
    EXPECT_EQ(click(above(1, 3, 512)), "nothing");
    EXPECT_EQ(click(at(3, 2), kCommand), "1-3 2-2");
    EXPECT_EQ(key('A', kCommand), "1-3 1-60");
    EXPECT_EQ(key(kEscapeKey, 0), "nothing");
}

TEST_P(SelectingInEachView, ABandSelectsByPosition) {
    EXPECT_EQ(drag(above(1, 2, 1024), at(2, 3, 2048)), "1-2 2:1024-3:2047");
    picture("band");
    EXPECT_EQ(click(at(1, 4, 1400), kShift), "1-2 2:1024-4:2047");
    EXPECT_EQ(click(at(1, 1, 2200), kShift), "1-2 1:2048-4:2047");
    EXPECT_EQ(click(at(1, 2), kCommand), "1-2 1-4");
    EXPECT_EQ(drag(above(1, 3, 3072), at(1, 3, 1024)), "1-1 3:1024-3:3071");
    EXPECT_EQ(drag(above(1, 2, 1024), at(2, 3, 2048), kShift), "1-2 2-3");
}

TEST_P(SelectingInEachView, KeysMoveTheEdgeThatMovedFirstAndKeepItInSight) {
    click(at(2, 2));
    EXPECT_EQ(key(kRightKey, 0), "2-2 2-2");
    EXPECT_EQ(key(kRightKey), "2-2 2-3:2047");
    EXPECT_EQ(key(kLeftKey), "2-2 2-2");
    EXPECT_EQ(key(kRightKey, kShift | kOption), "2-2 2-3");
    EXPECT_EQ(key(kUpKey), "1-2 2-3");
    EXPECT_EQ(key(kPageDownKey), "1-3 2-3");
    EXPECT_EQ(key(kDownKey), "2-3 2-3");
    EXPECT_EQ(key(kEndKey), "2-3 2-60");
    EXPECT_TRUE(view.HitTest(ToEHPOINT(at(2, 60))));
    picture("end");
    EXPECT_EQ(key(kHomeKey), "2-3 1-60");
    EXPECT_TRUE(view.HitTest(ToEHPOINT(at(2, 1))));
    EXPECT_EQ(key(kLeftKey, kShift | kOption), "2-3 1-59");
}

TEST_P(SelectingInEachView, ABandAtTheEdgeScrollsAndTurnsPages) {
    const Point beyond{view.width() + 80, GetParam() == kPageView ? view.height() + 80 : at(3, 2).y};
    drag_until(above(1, 2, 1024), beyond, [&] {
        return find_imt(1, 2, nullptr) < 0 &&
               IsInRegion(GetCurrentRegion(false), 1, int16_t(GetIMTReport(0)->cell.measure + 1));
    });
    picture("scrolled");
    EXPECT_THAT(selected(), testing::StartsWith("1-3 2:1024-"));
    EXPECT_LT(find_imt(1, 2, nullptr), 0);
    EXPECT_GT(GetCurrentRegion(false).end.measure, GetIMTReport(0)->cell.measure);
}

TEST_F(Selecting, TheHighlightFollowsZoomEditsAndUndoInAllWindows) {
    window.document().NewWindow();
    DocumentWindow& other = *GetTopDocumentWindow();
    program.choose(command("Tile"));
    other.GetMusicView().SetTmxView(kScrollingView);
    other.GetMusicView().Scale(50);
    window.Activate();
    view.Scale(50);
    click(at(3, 2)), click(at(3, 3), kShift);
    EXPECT_EQ(highlighted(window), "23");
    EXPECT_EQ(highlighted(other), "23");
    set_dark(true);
    program.picture("select-two-windows");
    set_dark(false);

    view.Scale(60);
    EXPECT_EQ(highlighted(window), "23");
    click(at(3, 7)), click(at(3, 8), kShift);
    program.choose(command("MMCr"));
    EXPECT_EQ(highlighted(other), "");
    key(kEscapeKey, 0);
    EXPECT_EQ(click(at(3, 7)), "3-3 7-8");
    program.choose(command("undo"));
    EXPECT_EQ(click(at(3, 1)), "3-3 1-1");
    EXPECT_EQ(click(at(3, 7)), "3-3 7-7");
}

TEST_F(Selecting, PointsMoveToEntriesOrToTheGrid) {
    const struct {
        int16_t staff;
        ODU from, to;
        const char* becomes;
    } cases[] = {
        {1, 1000, 3000, "1-1 2:1024-2:3071"},  // entries
        {3, 500, 2500, "3-3 2:512-2:2559"},    // half beats where there are none
        {1, 1900, 2000, "1-1 2:1024-2:2047"},  // both ends on one note
        {1, 4000, kMeasureEnd, "1-1 2:3072-2"}, {1, 0, 4090, "1-1 2-2"},
    };
    for (const auto& c : cases) {
        TMXREGION region = MakeRegion(GetViewStaffList(), c.staff, 2, c.from, c.staff, 2, c.to);
        DoQuantizeEndPoints(region);
        EXPECT_EQ(text_of(region), c.becomes);
    }
}

TEST_F(Selecting, TheContextMenuActsOnTheMeasureUnderTheMouse) {
    robot::click(view, at(2, 3), kControl);
    robot::close_menu();
    EXPECT_EQ(selected(), "2-2 3-3");
    click(at(1, 7)), click(at(1, 8), kShift);
    robot::click(view, at(1, 8), kControl);
    robot::choose_command(command("MMCr"));
    EXPECT_EQ(selected(), "1-1 7-8");
    EXPECT_EQ(program.state_of(command("MMBr")), "enabled");
    program.choose(command("MMBr"));
    EXPECT_EQ(program.state_of(command("MMBr")), "dim");
}

TEST_F(Selecting, CommandsForWholeMeasuresAskAboutParts) {
    int runs = 0;
    const Commands commands{{.code = command("MUTi"), .run = [&] { ++runs; }}};
    DialogScripts answers({[](EDLG d) { press(d, 2); }, [](EDLG d) { press(d, 6), press(d, 1); }});
    click(at(1, 2));
    DoMenuCommand(command("MUTi"));
    drag(above(1, 2, 1024), at(2, 3, 2048));
    for (int i = 0; i < 3; ++i) DoMenuCommand(command("MUTi"));
    EXPECT_EQ(runs, 3);
    EXPECT_THAT(answers.opened, testing::ElementsAre(192, 192));
}

TEST_F(Selecting, DigitsWithCommandAndShiftAskForAKeptInterval) {
    DialogScripts answers({[](EDLG d) { press(d, 2); }});
    key('5', kCommand | kShift), key('8', kCommand | kShift);
    EXPECT_EQ(answers.opened.size(), 1);
}

TEST_F(Selecting, AToolThatAsksForItGetsTheDropPoint) {
    struct Copier : EditSelectTool {
        Copier() : EditSelectTool(TTID_Repeat, 0) {}
        bool DoMouseClickHandler(const TM_MOUSECLICK_DATA& click) override {
            RegionDrop drop;
            const bool dropped = pair_imt_current({click.point, click.shift, click.option}, &drop);
            landed = dropped ? text_of({drop.point, drop.point}) : "";
            return dropped;
        }
        std::string landed;
    };
    const RegisteredTool<Copier> tool;
    SetCurrentTool(TTID_Repeat);
    const auto landed = [&](const std::string& region) { return region + " to " + tool->landed; };
    EXPECT_EQ(landed(drag(at(1, 2), at(2, 3, 2048))), "1-1 2-2 to 2-2 3-3:0");
    EXPECT_EQ(landed(drag(at(1, 2), at(1, 2, 0))), "1-1 2-2 to ");
    EXPECT_EQ(landed(drag(at(1, 2), above(1, 4, 0))), "1-1 2-2 to ");
    EXPECT_EQ(landed(click(at(3, 4), kOption)), "1-1 2-2 to 3-3 4-4:0");
    drag_until(at(1, 2), at(3, 3, 1100), [&] { return program.picture("select-drop"), true; });
    SetCurrentTool(TTID_Selection);
}

TEST_F(Selecting, MarkingsAreHandedToTheirOwnTool) {
    struct Marks : TamsorTool {
        Marks() : TamsorTool({.id = TTID_Articulation}) {}
        bool DoToolInitHandler(TOOL_INIT_MODE mode) override {
            return Hear(mode == kBorrowTool ? "(" : "open");
        }
        bool DoToolExitHandler(TOOL_INIT_MODE) override { return Hear(")"); }
        bool DoDragItemPrepareHandler(TM_ITEM_DRAG_BEGIN_DATA&) override { return true; }
        bool DoDragItemHandler(const TM_ITEM_DRAG_DATA&) override { return true; }
        bool DoDragItemDoneHandler(TM_ITEM_DRAG_END_DATA& end) override {
            return Hear(end.moved ? "drag" : "");
        }
        bool DoNudgeItemHandler(const TM_ITEM_NUDGE_DATA&) override { return Hear("nudge"); }
        bool DoDeleteHandler(const HitList_Item&) override { return Hear("delete"); }
        bool DoSelectItemHandler(const HitList_Item&) override { return Hear(" select"); }
        bool Hear(const char* what) { return heard += what, true; }
        std::string heard;
    };
    const RegisteredTool<Marks> tool;
    const Point accent = middle_of(cell(1, 1).entries[0].attached.list<Articulation_Object>()[1]);
    click(accent), key(kUpKey, 0);
    EXPECT_EQ(tool->heard, "") << "this edition picks no item";

    const StWholeEdition whole;
    click(at(2, 2));
    EXPECT_EQ(drag(accent, {accent.x + 20, accent.y}), "nothing");
    program.picture("select-marking");
    key(kUpKey, 0), key(kDeleteKey, 0), key(kUpKey, 0);
    click(accent, 0, 2);
    EXPECT_EQ(tool->heard, "(drag)(nudge)(delete)()open select");
    key(kEscapeKey, 0);
    EXPECT_EQ(GetCurrentTool(), TTID_Selection);
}
