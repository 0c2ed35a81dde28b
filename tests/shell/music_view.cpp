// The view of the music and what stands around it, worked with menus, keys and mouse in the whole program.
#include "app/shell/music_view.h"

#include <gmock/gmock.h>

#include <array>

#include "app/editing/measures/measures.h"
#include "app/shell/current_view.h"
#include "app/shell/documents/bookmark.h"
#include "app/shell/documents/document.h"
#include "app/shell/documents/document_window.h"
#include "app/shell/documents/music_window_content.h"
#include "app/shell/message_bar.h"
#include "app/shell/view/ruler_scale.h"
#include "app/shell/view/scrollers.h"
#include "app/shell/view_options.h"
#include "app/shell/view_positions.h"
#include "app/tools/tool.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/layout/pages/locks.h"
#include "engine/records/staff_lists.h"
#include "engine/reports/find_cells.h"
#include "engine/reports/highlights.h"
#include "engine/reports/page.h"
#include "engine/score/frames/layers.h"
#include "engine/score/measures/measure_numbers.h"
#include "engine/score/time/regions.h"
#include "engine/store/open_documents.h"
#include "engine/store/undo/edits.h"
#include "platform/drawing/images.h"
#include "platform/event.h"
#include "platform/robot.h"
#include "platform/windows/look.h"
#include "platform/windows/main_window.h"
#include "platform/windows/menus.h"
#include "support/program.h"
#include "support/score_picture.h"
#include "support/score_text.h"

namespace {

namespace robot = platform::robot;
using platform::command;
using platform::kCommand;
using platform::Point;
using shell::BandButton;
using testing::ElementsAre;

constexpr int kMeasures = 120;

std::string trio() {
    const char* const kStaves[] = {"treble: ", "treble: ", "bass: "};
    const char* const kMusic[] = {"4d5 8e5 8f#5 4a5 4g5 | 8f#5 8e5 8d5 8c#5 2d5 |",
                                  "2f#4+a4 4e4+a4 4r | 4a4 4g4 2f#4 |", "4d3 4a2 2c#3 | 4d3 4a2 4d2 4r |"};
    std::string text = "4/4 D";
    for (int measure = 1; measure < kMeasures; ++measure) text += " |";
    for (int staff = 0; staff < 3; ++staff) {
        text += std::string("\n") + kStaves[staff];
        for (int measure = 0; measure < kMeasures; measure += 2) text += kMusic[staff];
    }
    return text;
}

class View : public testing::Test {
protected:
    View() {
        Document::OpenDocument({}, kNewFromDefaults);
        {
            const StUndoOff off;
            const support::Score score(trio(), GetActiveDocumentID());
            support::space_music();
        }
        NewUpdateMusicView(kUpdateNow);
        platform::run_waiting();
    }
    ~View() override { PageInRows = false; }

    static MusicWindowContent& content() { return GetSelectedDocumentWindow()->content(); }
    static MusicView& view() { return content().GetMusicView(); }

    static void wheel(double notches, uint16_t modifiers = 0, Point place = {300, 200}) {
        robot::wheel(view(), place, notches, modifiers);
        platform::run_waiting();
    }
    static void click(const platform::View& part, Point place = {8, 8}) {
        robot::click(part, place);
        platform::run_waiting();
    }
    void type_in_box(std::u32string_view text, uint16_t ending) {
        click(content().band().box());
        robot::type(text);
        program.press(ending);
    }

    // Where a measure's music begins on the top staff, as tools are told.
    static std::optional<Point> place_of(int16_t measure) {
        view().page_cache();
        IMTRACKER cell;
        if (find_imt(1, measure, &cell) < 0) return {};
        return Point{double(cell.GetHardLeft() + GState::CurGState.device_left),
                     double(cell.GetHardTopStaffLine() + GState::CurGState.device_top)};
    }
    static bool in_sight(int16_t measure) {
        return place_of(measure) && view().bounds().contains(*place_of(measure));
    }

    static std::vector<std::byte> dots_of(MusicView& shown) { return shown.picture().encode("bmp"); }

    support::Program program;
};

TEST_F(View, IsSeenInBothViewsAndLooks) {
    program.picture("view-page");
    program.choose(command("ShRu"));
    program.choose(command("Marg"));
    program.choose(command("SyLk"));
    FREEZMEAS lock;
    lock.endMeasure = 4;
    lock.Save(1);
    program.choose(command("VwRd"));
    program.choose(command("FtWd"));
    EXPECT_EQ(view().GetHorizontalPageMax(), 0);
    program.picture("view-rulers");
    program.choose(command("VwSc"));
    MSGBARSTATE{10, 4, "Measure 12"}.SetMsgBarState();
    program.picture("view-scroll");
    MSGBARSTATE().SetMsgBarState();

    platform::set_dark(true);
    program.choose(command("VwPg"));
    program.choose(command("V50 "));
    program.choose(command("MlPg"));
    program.picture("view-rows-dark");
    platform::set_dark(false);
}

TEST_F(View, LookingChangesNoDocument) {
    GetCurrentDocument()->SetModified(false);
    for (const auto code :
         {command("VwSc"), command("V200"), command("VwPg"), command("VwRe"), command("FtPg")})
        program.choose(code);
    program.press(platform::kPageDownKey);
    EXPECT_EQ(view().GetCurrentPage(), 2);
    EXPECT_FALSE(GetCurrentDocument()->IsModified());
}

TEST_F(View, ZoomsByMenusAndKeys) {
    program.choose(command("VZin"));
    EXPECT_EQ(GetViewPercent(), 125);
    program.press(platform::kKeypadPlusKey, kCommand);
    EXPECT_EQ(GetViewPercent(), 150);
    EXPECT_EQ(GetCurrentEPagePtr()->viewScale, 15000);
    program.choose(command("V%La"));
    EXPECT_EQ(GetViewPercent(), 125);

    const int16_t kSteps[][3] = {
        {5, 5, 10}, {10, 10, 25}, {130, 125, 150}, {1000, 900, 1000}, {2000, 1000, 2000}};
    for (const auto [from, lower, higher] : kSteps)
        EXPECT_THAT((std::array{GetNextLowerViewPercent(from), GetNextHigherViewPercent(from)}),
                    ElementsAre(lower, higher));

    int16_t fitting = 0;
    EXPECT_TRUE(CalcFitInPageViewPercent(1, {0, 0, 836, 636}, fitting, false));
    EXPECT_EQ(fitting, 98);
    EXPECT_FALSE(CalcFitInPageViewPercent(1, {0, 0, 836, 107}, fitting, false));
}

TEST_F(View, WheelAndPinchZoomAroundThePointer) {
    for (const auto kind : {command("VwPg"), command("VwSc")}) {
        program.choose(kind);
        program.choose(command("V200"));
        wheel(1);
        const Point before = *place_of(2);
        for (int i = 0; i < 3; ++i) wheel(-1, kCommand, before);
        for (int i = 0; i < 20; ++i)
            view().wheel({.kind = platform::EventKind::pinch, .point = before, .screen = {}, .zoom = 1.001});
        EXPECT_EQ(GetViewPercent(), 287);
        EXPECT_EQ(GetPreviousViewPercent(), 200);
        EXPECT_NEAR(place_of(2)->x, before.x, 3);
        if (kind == command("VwPg")) {
            EXPECT_NEAR(place_of(2)->y, before.y, 3);
        }
    }
}

TEST_F(View, ZoomingKeepsThePageInRowsThatIsPointedAt) {
    program.choose(command("V50 "));
    program.choose(command("MlPg"));
    const EHRECT first = view().page_cache().GetHardPageRect();
    const Point there{double(first.right) + 60, double(first.top) + 60};
    for (int i = 0; i < 4; ++i) wheel(-1, kCommand, there);
    const EPage& page = view().page_cache();
    EXPECT_EQ(page.number, 2);
    EXPECT_LT(double(page.GetHardPageRect().left), there.x);
}

TEST_F(View, WheelGoesOnToTheNextPageAndBack) {
    program.choose(command("V200"));
    wheel(100);
    EXPECT_EQ(view().GetCurrentPage(), 1);
    wheel(0.5);
    EXPECT_EQ(view().GetCurrentPage(), 1);
    wheel(0.5);
    EXPECT_EQ(view().GetCurrentPage(), 2);
    EXPECT_EQ(view().GetVerticalOffset(), 0);
    wheel(-1);
    EXPECT_EQ(view().GetCurrentPage(), 1);
    EXPECT_EQ(view().GetVerticalOffset(), view().GetVerticalScrollMax());

    click(content().band().page_button(BandButton::kLast));
    for (int i = 0; i < 10; ++i) program.press(platform::kPageDownKey);
    EXPECT_EQ(view().GetCurrentPage(), CountPages());
    EXPECT_EQ(view().GetVerticalOffset(), view().GetVerticalScrollMax());
}

TEST_F(View, PagesAreKeptUntilTheDocumentChanges) {
    constexpr uint16_t kMark = 77;  // gone when the page is drawn anew
    const auto visit_page_two = [&] {
        click(content().band().page_button(BandButton::kNext));
        click(content().band().page_button(BandButton::kPrevious));
    };
    view().page_cache().staffList = kMark;
    wheel(1);
    visit_page_two();
    EXPECT_EQ(view().page_cache().staffList, kMark);
    support::shorten_a_note(1);
    visit_page_two();
    EXPECT_NE(view().page_cache().staffList, kMark);
}

TEST_F(View, BoxesTakeOnlyWhatIsEnteredAndExists) {
    platform::EntryField& box = content().band().box();
    type_in_box(U"x3", platform::kReturnKey);
    EXPECT_EQ(view().GetCurrentPage(), 3);
    type_in_box(U"99", platform::kReturnKey);
    EXPECT_EQ(box.text(), "3");

    program.choose(command("VwSc"));
    type_in_box(U"12", platform::kTabKey);
    EXPECT_EQ(view().GetCurrentMeasure(), 12);
    EXPECT_TRUE(in_sight(12));

    click(box);
    robot::type(U"40");
    wheel(3, platform::kShift);
    EXPECT_EQ(box.text(), "40");
    click(view());
    EXPECT_EQ(box.text(), MeasureNumberToMeasureStr(view().GetCurrentMeasure()));
    EXPECT_LT(view().GetCurrentMeasure(), 20);
}

TEST_F(View, ClicksBesideTheThumbsScrollAScreenful) {
    program.choose(command("V400"));
    click(content().scroll_bar(), {6, content().scroll_bar().height() - 4});
    EXPECT_EQ(view().GetVerticalOffset(), rounded(view().height() * 3 / 4));
    EXPECT_EQ(content().scroll_bar().value(), view().GetVerticalOffset());

    program.choose(command("VwSc"));
    const int16_t next_screen = view().MeasNumberScreenRight(view().GetCurrentMeasure());
    platform::ScrollBar& bar = content().band().bar();
    click(bar, {bar.width() - 4, 6});
    EXPECT_EQ(view().GetCurrentMeasure(), next_screen);
    EXPECT_EQ(bar.value(), next_screen);
}

TEST_F(View, ADraggedThumbSaysWhereItIs) {
    for (const auto& [kind, report] :
         {std::pair{command("VwPg"), "From the top: "}, {command("VwSc"), "Staff: "}}) {
        program.choose(kind);
        program.choose(command("V400"));
        const std::string before = GetMessage();
        std::string meanwhile;
        robot::drag(content().scroll_bar(), {6, 20}, {6, 200});
        platform::run_waiting([&](const platform::Event&) { return meanwhile = GetMessage(), false; });
        EXPECT_THAT(meanwhile, testing::StartsWith(report));
        EXPECT_GT(view().GetVerticalOffset(), 200);
        EXPECT_EQ(GetMessage(), before);
    }
}

TEST_F(View, ScrollViewMovesEvenlyFromStretchToStretch) {
    program.choose(command("VwSc"));
    view().SetCurrentMeasure(40);
    for (const int step : {170, -230}) {
        for (int i = 0; i < 14; ++i) {
            const auto watched = int16_t(view().GetCurrentMeasure() + 3);
            const double before = place_of(watched)->x;
            view().PixelScroll(step, 0);
            ASSERT_NEAR(place_of(watched).value().x, before - step, 1.5) << step << " " << i;
            const EPage& drawn = view().page_cache();
            const IMTRACKER& last = drawn.cells[drawn.cells.count() - 1].cell;
            ASSERT_GE(double(last.GetHardRight() + GState::CurGState.device_left), view().width() - 1);
        }
    }
    view().PixelScroll(-100000, 0);
    EXPECT_EQ(view().GetCurrentMeasure(), 1);
    view().PixelScroll(100000, 0);
    view().PixelScroll(100000, 0);
    EXPECT_TRUE(in_sight(kMeasures));
}

TEST_F(View, MeasuresAreBroughtIntoSight) {
    for (const auto kind : {command("VwPg"), command("VwSc")}) {
        program.choose(kind);
        program.choose(command("V400"));
        for (const int16_t measure : {70, 3, kMeasures}) {
            IMTRACKER cell;
            ASSERT_TRUE(GetIMT(MoveToMeasure(1, int16_t(measure - 1), kMeasureAfter), &cell));
            EXPECT_EQ(cell.measure, measure);
            EXPECT_TRUE(in_sight(measure));
        }
        EXPECT_EQ(MoveToMeasure(1, kMeasures, kMeasureAfter), -1);
        EXPECT_EQ(MoveToMeasure(1, kMeasures, kStaffAbove), -1);
        EXPECT_EQ(MoveToMeasure(1, kMeasures, kStaffBelow), find_imt(2, kMeasures, nullptr));
    }
    program.choose(command("VwPg"));
    EXPECT_TRUE(in_sight(kMeasures));
}

TEST_F(View, AClickMakesOneOfThePagesInRowsCurrent) {
    program.choose(command("V50 "));
    program.choose(command("MlPg"));
    program.press(platform::kEscapeKey);  // the caret shows on the current page alone
    const auto before = dots_of(view());
    const EHRECT first = view().page_cache().GetHardPageRect();
    click(view(), {double(first.right) + 40, double(first.top) + 10});
    EXPECT_EQ(GetCurrentEPagePtr()->number, 2);
    EXPECT_EQ(GetCurrentEPagePtr()->GetHardPageRect().left, first.right + 18);
    EXPECT_TRUE(dots_of(view()) == before);

    const int16_t there = view().page_cache().cells[0].cell.measure;
    ASSERT_TRUE(MMDeleteRegion(MakeStackRegion(kScoreStaves, there, there)));
    EXPECT_EQ(view().page_cache().GetHardPageRect().left,
              first.right + 18);  // the first page is still in sight
}

TEST_F(View, TwoWindowsShowAnEditAndKeepTheirOwnState) {
    MusicView& first = view();
    GetCurrentDocument()->NewWindow();
    MusicView& second = view();
    program.choose(command("VwSc"));
    program.choose(command("V200"));
    robot::click(content().band().layer_button(), {8, 8});
    program.choose(command("Lyr3"));
    platform::MainWindow::the()->tile_documents();
    platform::run_waiting();

    const auto first_before = dots_of(first), second_before = dots_of(second);
    support::shorten_a_note(1);
    NewUpdateMusicView(kUpdateSoon);
    program.picture("view-two-windows");
    EXPECT_FALSE(dots_of(first) == first_before);
    EXPECT_FALSE(dots_of(second) == second_before);
    EXPECT_EQ(GetCurrentLayer(), 2);
    EXPECT_EQ(GetCurrentEPagePtr(), &second.page_cache());

    click(first);
    EXPECT_EQ(GetCurrentLayer(), 0);
    EXPECT_EQ(GState::CurGState.document_scaling, 100);
}

// Marks the cell that is clicked, and keeps the End key for itself.
class MarkingTool : public TamsorTool {
public:
    MarkingTool() : TamsorTool({.id = TTID_Measure}) {}
    IMTRACKER clicked;
    std::vector<int16_t> pages_built;
    std::optional<OverlayItems> marks;

private:
    bool DoMouseClickHandler(const TM_MOUSECLICK_DATA& click) override {
        HardPointToIMT(click.point, &clicked);
        const EPOINT at = GState::CurGState.EHPOINTtoEPOINT(click.point);
        marks.emplace(GetCurrentMusicView()->overlay());
        marks->add(OverlayItem::fill(ERECT{at.x - 8, at.y + 8, at.x + 8, at.y - 8}, ECOLOR_RED));
        return true;
    }
    bool DoKeyDownHandler(const TM_KEYDOWN_DATA& key) override { return key.event.key == platform::kEndKey; }
    bool DoBuildDoneHandler() override { return pages_built.push_back(GetCurrentEPagePtr()->number), true; }
};

TEST_F(View, ToolsWorkOnWhatIsSeen) {
    const RegisteredTool<MarkingTool> tool;
    SetCurrentTool(TTID_Measure);
    for (const int page : {2, 1}) {
        view().SetCurrentPage(page);
        platform::run_waiting();
    }
    EXPECT_THAT(tool->pages_built, ElementsAre(2, 1));
    program.press(platform::kEndKey);
    EXPECT_EQ(view().GetVerticalOffset(), 0);

    for (const auto kind : {command("VwPg"), command("VwSc")}) {
        program.choose(kind);
        program.choose(command("V100"));
        const Point place{place_of(2)->x + 5, place_of(2)->y + 5};
        wheel(-6, kCommand, place);  // the click comes before the zoom has come to rest
        const Point at{place.x, kind == command("VwPg") ? place.y : place_of(2)->y + 5};
        click(view(), at);
        EXPECT_EQ(tool->clicked.measure, 2);
        EXPECT_EQ(view().picture().dot(int(at.x), int(at.y)), (platform::Color{255, 0, 0}));
    }
    tool->marks.reset();

    const auto plain = dots_of(view());
    const int32_t entry = GetIMTReport(find_imt(1, 2, nullptr))->entries[0].entnum;
    HiliteEntry(1, 2, entry, kHiliteInvert);
    EXPECT_FALSE(dots_of(view()) == plain);
    HiliteEntry(1, 2, entry, kHiliteInvert);
    EXPECT_TRUE(dots_of(view()) == plain);
    CloseCurrentTool();
}

TEST_F(View, FollowsAScoreThatShrinksToNothing) {
    for (const TMXVIEW kind : {kPageView, kScrollingView, kLayerMapView}) {
        for (const char* text : {"4/4 C |\ntreble: 1c5 | 1d5", "4/4 C"}) {
            const StUndoOff off;
            const support::Score whole(trio(), GetActiveDocumentID());
            SetTmxView(kind);
            NewUpdateMusicView(kUpdateNow);
            MoveToMeasure(1, 100);
            view().PixelScroll(900, 900);
            const support::Score rest(text, GetActiveDocumentID());
            NewUpdateMusicView(kUpdateSoon);
            wheel(2, kCommand);
            wheel(2, platform::kShift);
            program.press(platform::kPageDownKey, kCommand);
            EXPECT_EQ(view().GetCurrentPage(), 1);
            EXPECT_LE(view().GetCurrentMeasure(), 2);
        }
    }
}

TEST_F(View, BookmarksLeadBack) {
    program.choose(command("V400"));
    view().SetCurrentPage(3);
    view().PixelScroll(200, 500);
    BOOKMARK on_page, in_scroll;
    on_page.SetFromCurrentView();
    on_page.options = BOOKMARK::kSetsPercent;
    on_page.positionFlags = BOOKMARK::kSetsHorizontal | BOOKMARK::kSetsVertical;
    const uint16_t number = on_page.CreateBookmark();

    program.choose(command("VwSc"));
    program.choose(command("V200"));
    view().SetCurrentMeasure(17);
    in_scroll.SetFromCurrentView();
    in_scroll.vertical = int16_t(kFirstStaffSet);  // there is none
    in_scroll.positionFlags = BOOKMARK::kSetsVertical;
    EXPECT_NE(in_scroll.CreateBookmark(), number);

    BOOKMARK(number).DoBookmark();
    EXPECT_THAT((std::array<int, 5>{GetTmxView(), GetViewPercent(), GetPageScrollVal(),
                                    GetFinePageScrollVal(), GetVerticalScrollVal()}),
                ElementsAre(kPageView, 400, 3, 200, 500));
    in_scroll.DoBookmark();
    EXPECT_EQ(GetViewPercent(), 400);
    EXPECT_EQ(GetMeasureScrollVal(), 17);
    EXPECT_TRUE(in_sight(17));
}

TEST(Rulers, AreDividedAsFinelyAsCanBeSeen) {
    const struct {
        EUNIT unit;
        int16_t percent;
        double length;
        int label;
        size_t ticks;
    } kCases[] = {{kUnitInches, 100, 72, 1, 16},  {kUnitInches, 25, 36, 2, 16},
                  {kUnitOVPUs, 100, 72, 288, 12}, {kUnitEighthInches, 10, 28.8, 32, 8},
                  {EUNIT(9), 100, 72, 288, 12},   {kUnitEighthInches, 1, 0, 0, 0}};
    for (const auto& wanted : kCases) {
        const shell::RulerScale scale(wanted.unit, wanted.percent);
        EXPECT_DOUBLE_EQ(scale.segmentLength, wanted.length);
        EXPECT_EQ(scale.labelStep, wanted.label);
        EXPECT_EQ(scale.tickHeights.size(), wanted.ticks);
    }
    EXPECT_THAT(shell::RulerScale(kUnitInches, 100).tickHeights,
                ElementsAre(15, 2, 4, 2, 6, 2, 4, 2, 8, 2, 4, 2, 6, 2, 4, 2));
}

TEST(MessageBar, TheOutermostLongEditHasItAndGivesItBack) {
    const support::Score score("4/4 C | |\ntreble: 1c5 | 1c5 | 1c5");
    HardMessage(std::string(298, '%') + "é");
    const std::string before = GetMessage();
    EXPECT_EQ(before, std::string(298, '%'));
    {
        const TMXREGION region{{0, 1, 1, 0}, {0, 2, 3, 0}};
        PROGRESSDATA outer, inner;
        outer.StartMassEdit(&region);
        inner.StartMassEdit(nullptr, 500);
        EXPECT_TRUE(outer.EditProgress(0, 5, 2, 3, 0, true));
        EXPECT_TRUE(inner.EditProgress(0, 100, 9, 1, -1, true));
        inner.EndMassEdit();
        EXPECT_EQ(GetMessage(), "Measure #3   Staff 2   Layer 1");
        EXPECT_EQ(GetMsgBarMeterLimit(), 24);
        EXPECT_EQ(GetMsgBarMeterValue(), 5);
    }
    EXPECT_EQ(GetMessage(), before);
    EXPECT_EQ(GetMsgBarMeterLimit(), 0);
}

}  // namespace
