#include <gmock/gmock.h>

#include <random>

#include "app/editing/measures/measures.h"
#include "app/editing/shape_places.h"
#include "app/shell/current_tool.h"
#include "app/shell/current_view.h"
#include "app/shell/documents/document.h"
#include "app/shell/documents/document_window.h"
#include "app/shell/music_view.h"
#include "app/tools/edition.h"
#include "app/tools/selection_table.h"
#include "app/tools/shapes/new_shapes.h"
#include "app/tools/shapes/shape_choice.h"
#include "app/tools/shapes/shape_handles.h"
#include "engine/reports/find_cells.h"
#include "engine/reports/page_space.h"
#include "engine/reports/page_tables.h"
#include "engine/score/marks/line_styles.h"
#include "engine/score/marks/metatools.h"
#include "engine/score/marks/smart_shape_marks.h"
#include "engine/score/staves/staff.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/parts/part_definition.h"
#include "engine/store/tables/arrays.h"
#include "engine/store/undo/edits.h"
#include "engine/utility/scoped_value.h"
#include "platform/event_loop.h"
#include "platform/robot.h"
#include "platform/windows/alerts.h"
#include "platform/windows/menus.h"
#include "support/program.h"
#include "support/records.h"
#include "support/score_text.h"
#include "support/support.h"
#include "texts/4200-shape-edits.h"

using namespace platform;

namespace {

Point shifted(Point place, double x, double y) { return {place.x + x, place.y + y}; }

// Three systems of three measures.
std::string nine_measures(const std::string& shapes = "") {
    std::string music = "4/4 | | | | | | | |\ntreble: 4c5 4d5 4e5 4f5";
    for (int measure = 2; measure <= 9; ++measure) music += " | 4g5 4e5 4d5 4c5";
    return music + (shapes.empty() ? "" : "\n  shapes: " + shapes) + "\nbreak 4\nbreak 7";
}

int count_shapes() {
    int count = 0;
    for (uint16_t number = 0; SMARTSHAPE::Sweep(number);) ++count;
    return count;
}

class Shapes : public testing::Test {
protected:
    void write(const std::string& music, TMXTOOLID tool = SmartSolidSlurTool) {
        score.emplace(music, window.GetDocumentID());
        NewUpdateMusicView(0);
        SetCurrentTool(tool);
        ScaleMusicView(150);
        settle();
    }
    void settle() { run_waiting(), view.page_cache(), view.SyncMusicOrigin(); }
    const ENTREPORT& entry(int16_t measure, int index) {
        return settle(), GetIMTReport(find_imt(1, measure, nullptr))->entries[index];
    }
    static Point middle(const EBOUNDRECT& r) {
        return ToViewPoint(
            page_to_device({to_ovpu((r.left + r.right) / 2), to_ovpu((r.top + r.bottom) / 2)}));
    }
    Point head(int16_t measure, int index) { return middle(entry(measure, index).bounds); }
    // At the time of that entry, so high over the top line.
    Point over(int16_t measure, int index, int height) {
        const double x = head(measure, index).x;
        const IMTRACKER& cell = GetIMTReport(find_imt(1, measure, nullptr))->cell;
        return {x, double(cell.CellToDevice({0, cell.topLine + OVPU(height)}).v)};
    }
    // System 0: any.
    Point handle(SSTRACKPART part, int16_t system = 0, uint16_t shape = 1) {
        settle();
        for (const SELECTIONS& record : SelectTable().all())
            if (const ShapeHandle& of = ShapeHandleOf(record);
                of.shape == shape && of.part == part && (!system || of.system == system))
                return ToViewPoint(record.GetDevicePoint());
        return ADD_FAILURE() << "no handle " << part, Point();
    }

    void click(Point place, uint16_t modifiers = 0) { robot::click(view, place, modifiers), settle(); }
    void drag(Point from, Point to, uint16_t modifiers = 0) {
        robot::drag(view, from, to, modifiers), settle();
    }
    void draw(Point from, Point to) {
        robot::click_and_press(view, from), robot::move(view, to), robot::release(view, to);
        settle();
    }
    void pick(int16_t system = 0, uint16_t shape = 1) { click(handle(kWholePart, system, shape)); }
    void type(const std::string& keys) { program.type(keys), settle(); }
    void choose(Command code) { program.choose(code), settle(); }

    support::Program program;
    DocumentWindow& window = Document::OpenDocument({}, kNewFromDefaultFile)->front_window();
    MusicView& view = window.GetMusicView();
    std::optional<support::Score> score;
};

}  // namespace

TEST_F(Shapes, ADoubleClickSlursToTheNextNoteOrLeavesNoStep) {
    write("4/4 | |\ntreble: 4c5 4r 4e5 4f5 | 1r | 1c5");
    const std::string before = support::all_records();
    draw(head(1, 0), shifted(head(1, 0), 4, 1));  // the second click slips
    const SMARTSHAPE slur(1);
    EXPECT_EQ(slur.kind, kSlurShape);
    EXPECT_EQ(slur.end.point.position, entry(1, 2).entnum);
    EXPECT_FALSE(slur.HasManualPositioning());

    choose(command("undo"));
    EXPECT_EQ(support::all_records(), before);
    type("Up Left");
    robot::click(view, head(1, 3), 0, 2), settle();
    EXPECT_EQ(support::all_records(), before);
    choose(command("redo"));
    EXPECT_EQ(SMARTSHAPE(1), slur);
}

TEST_F(Shapes, WithoutAFreeNumberThePersonIsTold) {
    write("4/4\ntreble: 2c5 2d5");
    {
        const StUndoOff off;
        const uint16_t word = 0;
        for (int number = 1; number <= UINT16_MAX; ++number)
            SaveArrayToOthers(kSmartShapeTag, uint16_t(number), 0, &word, sizeof word);
    }
    const AlertRecorder alerts;
    robot::click(view, head(1, 0), 0, 2), settle();
    EXPECT_EQ(alerts.alerts.size(), 1u);
    for (int copy = 0; copy < 3; ++copy) CopyShapeTo(SMARTSHAPE(kCrescendoShape, 0), 1, 1);
    settle();
    EXPECT_EQ(alerts.alerts.size(), 2u);
    EXPECT_TRUE(LoadSmartShapeMeasMarks(1).empty());
}

TEST_F(Shapes, EachButtonDrawsItsKindOverASystemBreak) {
    const struct {
        TMXTOOLID tool;
        std::optional<int> height;  // none: from note to note
        PRESET_SMART_SHAPE kind;
    } kCases[] = {
        {SmartDashedSlurTool, {}, kDashedSlurShape},   {SmartGlissandoTool, {}, kGlissandoShape},
        {SmartTabBendAngleTool, {}, kBendHatShape},    {SmartCrescendoTool, -150, kCrescendoShape},
        {Smart8vaBracketTool, 10, kOctaveSignUpShape}, {SmartSolidBracketTool, -130, kSolidBracketDownShape}};
    write(nine_measures());
    gSSLineStyleCmp_Glissando = 1, SSLINESTYLE().SaveSmartShapeLineStyle(1);
    EXPECT_FALSE(IsToolOffered(SmartCustomLineTool));
    for (const auto& [tool, height, kind] : kCases) {
        SetCurrentTool(tool);
        height ? draw(over(3, 1, *height), over(4, 2, *height)) : draw(head(3, 1), head(4, 2));
        const SMARTSHAPE shape(1);
        EXPECT_EQ(shape.kind, kind);
        EXPECT_EQ(shape.end.point.measure, 4) << kind;
        EXPECT_EQ(shape.time_of_end(true), 1024) << kind;
        EXPECT_EQ(shape.time_of_end(false), 2048) << kind;
        EXPECT_EQ(SelectTable().CountSelectHandles(0, true), 1);
        EXPECT_EQ(support::lost_records(), "");
        type("Del");
        EXPECT_EQ(count_shapes(), 0);
    }
}

TEST_F(Shapes, AHairpinBetweenStavesBelongsToTheNearerNotes) {
    const struct {
        const char* music;
        int height, staff;
    } kCases[] = {{"4/4\ntreble: 2g3 2a3\ntreble: 1b4", -220, 1},
                  {"4/4\ntreble: 2b4 2b4\ntreble: 1c7", -180, 2},
                  {"4/4\ntreble: 2b4 2b4\ntreble:", -250, 1},
                  {"4/4\ntreble: 2a5 2a5\ntreble: 1g5", -160, 1},
                  {"4/4\ntreble: 2b4 2b4\ntreble: 1c6", -90, 1}};
    for (const auto& c : kCases) {
        write(c.music, SmartCrescendoTool);
        draw(over(1, 0, c.height), over(1, 1, c.height));
        EXPECT_EQ(SMARTSHAPE(1).start.point.staff, c.staff) << c.music;
        EXPECT_EQ(SMARTSHAPE(1).end.point.staff, c.staff) << c.music;
    }

    write("4/4\ntreble: 2r 2r\ntreble: 2b4 2b4\ntreble: 1r", SmartCrescendoTool);
    STAFFSPEC hidden(2);
    hidden.staffOptions |= kStaffIsHidden;
    hidden.SaveStaffSpec(2);
    NewUpdateMusicView(0);
    settle();
    const IMTRACKER& cell = GetIMTReport(find_imt(2, 1, nullptr))->cell;
    const double y = double(cell.CellToDevice({0, cell.bottomLine}).v);
    draw({head(1, 0).x, y}, {head(1, 1).x, y});
    EXPECT_EQ(SMARTSHAPE(1).start.point.staff, 1);
}

TEST_F(Shapes, KeysPresetsAndModesDecideTheKind) {
    write(nine_measures(), SmartTrillTextTool);
    EXPECT_EQ(GetPaletteShapeType(true, ',').preset, kCrescendoShape);
    EXPECT_EQ(GetPaletteShapeType(true, 'S').preset, kSlurShape);
    EXPECT_EQ(GetPaletteShapeType(true, 'S', SmartSolidLineTool).preset, kSolidLineShape);

    SetCurrentTool(SmartSolidSlurTool);
    CurrentTool().DoMenu(TM_MENU_DATA(command("SSUn")));
    EXPECT_EQ(GetPaletteShapeType(true, 0).preset, kSlurDownShape);
    choose(command("undo"));
    {
        const StValue modes(SmartShapeAttachMode, AttachmentMode());
        SmartShapeAttachMode.SetAttachmentMode({true, kSlurShape}, kAttachToNotes);
        EXPECT_EQ(SmartShapeAttachMode.GetAttachmentMode({true, kSlurShape}), kAttachToEntries);
        SmartShapeAttachMode.SetAttachmentMode({true, kSlurShape}, kAttachToMeasures);
        draw(over(1, 0, 60), over(2, 0, 60));
        EXPECT_TRUE(SMARTSHAPE(1).is_on_measures());
        EXPECT_EQ(SMARTSHAPE(1).kind, kSlurUpShape);
    }

    METASHAPE preset;
    preset.shape = METASHAPE::TmxToMetaShapeToolID(SmartDashedSlurTool);
    SaveArrayToOthers(METASHAPE::kTag, 'Q', 0, &preset, sizeof preset);
    RecordShapeMetaTool('Q');  // documents keep the presets that they bring
    TM_MOUSECLICK_DATA press;
    press.point = ToEHPOINT(head(3, 0));
    EXPECT_TRUE(CreateShape(press, 'Q'));
    EXPECT_EQ(SMARTSHAPE(2).kind, kDashedSlurShape);
}

TEST_F(Shapes, ACrescendoDraggedPastItsStartTurnsRound) {
    write(nine_measures("crescendo 2.1-2.4"));
    pick();
    const Point start = handle(kStartPart);
    drag(handle(kEndPart), shifted(start, -80, 9));
    EXPECT_EQ(SMARTSHAPE(1).kind, kDecrescendoShape);
    EXPECT_EQ(handle(kEndPart), start);
    EXPECT_NEAR(handle(kStartPart).x, start.x - 80, 1);
    EXPECT_EQ(support::lost_records(), "");
}

TEST_F(Shapes, ASlurBelongsToTheNotesItIsDroppedOver) {
    write("4/4\ntreble: 4c5 4d5 4e5 4f5\n  shapes: slur 1.1-1.2\n  layer 2: 4c4 4d4 4e4 4f4");
    const auto ends = [&] {
        const SMARTSHAPE slur(1);
        return std::pair(slur.start.point.position, slur.end.point.position);
    };
    const auto notes = [&](int first, int last) {
        return std::pair(entry(1, first).entnum, entry(1, last).entnum);
    };
    pick();
    drag(handle(kEndPart), over(1, 2, 30));
    EXPECT_EQ(ends(), notes(0, 2));
    const Point middle = handle(kWholePart);
    drag(middle, shifted(middle, head(1, 1).x - head(1, 0).x, -4));
    EXPECT_EQ(ends(), notes(1, 3));
    EXPECT_NEAR(handle(kWholePart).y, middle.y - 4, 1);
    EXPECT_EQ(support::lost_records(), "");
}

TEST_F(Shapes, MarksFollowAnEndAndAMiddleSegmentStays) {
    write(nine_measures("line 3.1-9.3"));
    const Point by_itself = handle(kWholePart, 2);
    drag(by_itself, shifted(by_itself, 0, -15));
    pick(3);
    drag(handle(kEndPart), over(8, 1, 30));
    EXPECT_EQ(SMARTSHAPE(1).end.point.measure, 8);
    EXPECT_NEAR(handle(kWholePart, 2).y, by_itself.y - 15, 1);

    const std::string before = support::all_records();
    drag(handle(kEndPart), over(6, 2, -20));
    for (const int16_t measure : {6, 7, 8, 9})
        EXPECT_EQ(LoadSmartShapeMeasMarks(measure).size(), measure == 6);
    EXPECT_EQ(support::lost_records(), "");
    choose(command("undo"));
    EXPECT_EQ(support::all_records(), before);
}

TEST_F(Shapes, ASlurOverTwoSystemsFlipsOnceAndMovesOnce) {
    write(nine_measures("slur 3.2-4.3"));
    choose(command("sall"));
    for (const SMARTDIR side : {kShapeBelow, kShapeAbove}) {
        type("F");
        ASSERT_EQ(SelectedShapeHandles().size(), 2u);
        for (const ShapeHandle& segment : SelectedShapeHandles()) EXPECT_EQ(segment.direction, side);
    }
    const Point first = handle(kWholePart, 1), last = handle(kWholePart, 2);
    drag(first, shifted(first, 6, -12));
    EXPECT_NEAR(handle(kWholePart, 1).y, first.y - 12, 1);
    EXPECT_NEAR(handle(kWholePart, 2).y, last.y - 12, 1);
    EXPECT_NEAR(handle(kWholePart, 2).x, last.x + 6, 1);
    type("Shift+Backspace");
    EXPECT_EQ(handle(kWholePart, 2), last);
}

TEST_F(Shapes, EachHandleStaysUnderThePointerAtAnyZoom) {
    write(nine_measures("slur 1.1-1.4, crescendo 2.1-2.4, bend 3.1-3.2, slur 3.3-4.2"));
    const struct {
        uint16_t shape;
        SSTRACKPART part;
        double x;
    } kCases[] = {
        {1, kWholePart, 1}, {1, kEndPart, 1},   {1, kFirstControlPart, 1},     {1, kSecondControlPart, 1},
        {2, kWholePart, 1}, {2, kStartPart, 1}, {2, kOpeningBeforeEndPart, 0}, {4, kEndPart, 1}};
    for (const int16_t percent : {100, 800})
        for (const auto& [shape, part, x] : kCases) {
            const double way = percent / 10;
            const auto show = [&](SSTRACKPART what) {
                const Point place = handle(what, 1, shape);
                view.PixelScroll(int(place.x) - 300, int(place.y) - 200);
                return handle(what, 1, shape);
            };
            ScaleMusicView(percent);
            const std::string before = support::all_records();
            click(show(kWholePart));
            const Point from = show(part);
            ASSERT_EQ(support::all_records(), before) << "a click changes nothing";
            robot::press(view, from);
            for (int step = 1; step <= 10; ++step)
                robot::move(view, shifted(from, x * way * step / 10, -way * step / 10));
            robot::release(view, shifted(from, x * way, -way));
            const double slack = percent > 100 ? 4 : 1;
            EXPECT_NEAR(handle(part, 1, shape).x, from.x + x * way, slack)
                << percent << ' ' << shape << ' ' << part;
            EXPECT_NEAR(handle(part, 1, shape).y, from.y - way, slack)
                << percent << ' ' << shape << ' ' << part;
            choose(command("undo"));
            EXPECT_EQ(support::all_records(), before);
        }
}

TEST_F(Shapes, KeysWalkTheHandlesAndNudgeThemUpToTheLimit) {
    write(nine_measures("line 2.1-2.4, slur 1.1-1.4"));
    const auto selected = [] { return SelectedShapeHandles().at(0); };
    type("Tab");
    EXPECT_EQ(selected().shape, 2) << "from the left";
    type("Return Tab Tab");
    EXPECT_EQ(selected().part, kSecondControlPart);
    const Point start = handle(kStartPart, 0, 2), first = handle(kFirstControlPart, 0, 2);
    type("Up Up Up");
    EXPECT_EQ(handle(kStartPart, 0, 2), start);
    EXPECT_EQ(handle(kFirstControlPart, 0, 2), first);
    type("Alt+Up Alt+Up Alt+Up");
    EXPECT_NEAR(handle(kFirstControlPart, 0, 2).y, first.y - 3, 1);

    SMARTSHAPE high(2);
    high.controls.y2 = INT16_MAX - 1;
    high.Save();
    type("Up");
    EXPECT_EQ(SMARTSHAPE(2).controls.y2, INT16_MAX);
    type("Esc Shift+Tab");
    EXPECT_EQ(selected().shape, 1);
}

TEST_F(Shapes, TheContextMenuLinesUpAndLevels) {
    write(nine_measures("line 1.1-2.1@40/80, crescendo 2.2-3.3, line 5.1-6.1"));
    choose(command("sall"));
    const auto ask = [&](Command item) {
        TM_MOUSECLICK_DATA press;
        press.point = ToEHPOINT(handle(kWholePart));
        robot::choose_command(item);
        EXPECT_TRUE(CurrentTool().DoRightMouseUp(press));
    };
    ask(command("xSAh"));
    EXPECT_EQ(SMARTSHAPE(2).end.point, SMARTSHAPE(1).end.point);
    EXPECT_EQ(SMARTSHAPE(3).end.point.measure, 6) << "on another system";
    EXPECT_EQ(support::lost_records(), "");
    ask(command("xSbS"));
    EXPECT_EQ(SMARTSHAPE(3).flags & kBreakHeightMask, 0u);
    const bool level = SMARTSHAPE(1).has(kHorizontalShape);
    ask(command("xShH"));
    for (const uint16_t shape : {1, 2, 3}) EXPECT_NE(SMARTSHAPE(shape).has(kHorizontalShape), level);
}

TEST_F(Shapes, APartMovesItsOwnAndTheScoreMovesBoth) {
    write("4/4\ntreble: 4c5 4d5 4e5 4f5\n  shapes: slur 1.1-1.4, crescendo 1.1-1.4");
    KCPartDefinition{.order = 1}.SavePartDefinition(1);
    {
        const StCurrentPart part(1);
        INSTUSED{.staff = 1, .separation = -240}.Save(kScoreStaves, -1, false);
    }
    for (const uint16_t shape : {1, 2}) {
        const auto lift = [&] {
            drag(handle(kWholePart, 0, shape), shifted(handle(kWholePart, 0, shape), 0, -10));
        };
        const SMARTSHAPE at_first(shape);
        lift();
        const SMARTSHAPE in_score(shape);
        EXPECT_NE(in_score, at_first);
        view.SetCurrentOrvenaPart(1);
        EXPECT_EQ(SMARTSHAPE(shape), in_score);
        lift();
        EXPECT_NE(SMARTSHAPE(shape), in_score);
        view.SetCurrentOrvenaPart(0);
        EXPECT_EQ(SMARTSHAPE(shape), in_score);
    }
}

TEST_F(Shapes, TheSelectionToolMovesAndDeletesThem) {
    const StWholeEdition whole;
    write(nine_measures("line 2.1-2.4@80"), TTID_Selection);
    const auto line = [&] {
        return settle(), middle(GetMultiPointTable().list<Meas_Att_Smartshape_Object>()[0].bounds);
    };
    const Point from = line();
    drag(from, shifted(from, 10, -12));
    type("Up Up");
    EXPECT_NEAR(line().x, from.x + 10, 1);
    EXPECT_NEAR(line().y, from.y - 14, 1);
    type("Del");
    EXPECT_EQ(count_shapes(), 0);
}

TEST_F(Shapes, AnotherToolMovesTheEndsOfWordExtensions) {
    write("4/4\ntreble: 4c5 4d5 4e5 4f5\n  verse 1: Oh _ _ yes\n  shapes: slur 1.1-1.3", TTID_Measure);
    ToolReceiver& tool = GetTamsorToolFromID(TTID_SmartShapes);
    ASSERT_TRUE(tool.DoWordExtDisplayInit());
    const SELECTIONS end = SelectTable().all().at(0);
    EXPECT_EQ(SMARTSHAPE(ShapeHandleOf(end).shape).kind, kWordExtensionShape);
    EXPECT_EQ(ShapeHandleOf(end).startEntry, entry(1, 0).entnum);

    TM_MOUSECLICK_DATA press;
    press.point = end.GetDevicePoint();
    tool.DoWordExtEditInit(), tool.DoMouseClick(press), tool.DoToolExit(kBorrowTool);
    EXPECT_EQ(GetLoggedShapeNum(), ShapeHandleOf(end).shape);
    TM_KEYDOWN_DATA right;
    right.virtual_key = kRightKey;
    for (int i = 0; i < 5; ++i) tool.DoWordExtEditInit(), tool.DoKeyDown(right), tool.DoToolExit(kBorrowTool);
    tool.DoWordExtDisplayInit();
    EXPECT_TRUE(SelectTable().all()[0].selected);
    EXPECT_NEAR(SelectTable().all()[0].handle.h.value, end.handle.h.value + 5, 1);
}

TEST_F(Shapes, RandomEditsLeaveEveryShapeWithItsMarks) {
    write(nine_measures());
    std::mt19937 random(21);
    const auto below = [&](size_t count) { return int(random() % count); };
    const auto somewhere = [&] {
        const auto cell = int16_t(below(size_t(CountIMT())));
        const EHPOINT corner = ToEHPOINT(middle(GetIMTReport(cell)->cell.bounds));
        return shifted(ToViewPoint(corner), below(80) - 40, below(40) - 20);
    };
    const auto a_handle = [&] {
        const auto& all = SelectTable().all();
        return all.empty() ? somewhere()
                           : ToViewPoint(all[all.size() - 1 - size_t(below(std::min<size_t>(all.size(), 8)))]
                                             .GetDevicePoint());
    };
    constexpr TMXTOOLID kTools[] = {SmartSolidSlurTool, SmartCrescendoTool, SmartTabBendAngleTool,
                                    SmartSolidBracketTool};
    for (int step = 0; step < 80; ++step) {
        const int act = below(10);
        if (act < 3)
            SetCurrentTool(kTools[below(std::size(kTools))]), settle(), draw(somewhere(), somewhere());
        if (act >= 3 && act < 6) drag(a_handle(), somewhere());
        if (act == 6) click(a_handle()), type("F");
        if (act == 7) click(a_handle()), type("Del");
        if (act == 8) choose(command("undo"));
        if (act == 9) {
            Edit edit(kUndoEditShape);
            ASSERT_TRUE(MMInsertMeasures(1, int16_t(1 + below(8)), true));
            edit.end();
            NewUpdateMusicView(0), settle();
        }
        ASSERT_EQ(support::lost_records(), "") << "step " << step;
    }
    EXPECT_GT(count_shapes(), 3);
}
