#include "engine/score/marks/articulations.h"

#include <gmock/gmock.h>

#include "app/dialogs/answers.h"
#include "app/dialogs/items/items.h"
#include "app/editing/current_region.h"
#include "app/editing/notes/articulation_places.h"
#include "app/settings/choosers/selection_grid.h"
#include "app/shell/current_tool.h"
#include "app/shell/current_view.h"
#include "app/shell/documents/document.h"
#include "app/shell/documents/document_window.h"
#include "app/shell/music_view.h"
#include "app/tools/articulations/articulation_edits.h"
#include "app/tools/edition.h"
#include "app/tools/selection_table.h"
#include "engine/layout/update.h"
#include "engine/reports/cell.h"
#include "engine/reports/find_cells.h"
#include "engine/reports/page.h"
#include "engine/reports/page_space.h"
#include "engine/score/frames/layers.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/score/time/regions.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/parts/part_definition.h"
#include "engine/store/tables/entries.h"
#include "platform/controls/drawn.h"
#include "platform/controls/form.h"
#include "platform/drawing/images.h"
#include "platform/robot.h"
#include "platform/windows/menus.h"
#include "support/program.h"
#include "support/records.h"
#include "support/score_picture.h"
#include "support/score_text.h"
#include "support/support.h"

using namespace platform;
using testing::ElementsAre;

namespace {

// As the default file has them.
enum Mark : int16_t {
    kStaccato = 1,
    kAccent = 3,
    kFermata = 10,

    kRolled = 34,
    kWavy = 35,
    kMarks = 35
};

SelectionGrid& grid_of(EDLG dialog) {
    run_waiting();
    return static_cast<SelectionGrid&>(*item_as<DrawnControl>(dialog, 3)->view());
}

DialogScripts::Script pick(Mark mark) {
    return [mark](EDLG dialog) { grid_of(dialog).Select(mark - 1), press(dialog, 1); };
}

Point moved(Point place, double x, double y) { return {place.x + x, place.y + y}; }

class Articulations : public testing::Test {
protected:
    // With the articulations and layers of a new score.
    void write(const std::string& music) {
        std::vector<ARTICULATION> marks;
        for (int16_t number = 0; ARTICULATION::SweepArticulations(number);) marks.emplace_back(number);
        const LAYERATTS first(0), second(1);
        score.emplace(music, window.GetDocumentID());
        first.SaveLayerAttributes(0), second.SaveLayerAttributes(1);
        for (int16_t number = 0; const ARTICULATION& mark : marks) mark.SaveArticulation(++number);
        NewUpdateMusicView(0);
        SetCurrentTool(TTID_Articulation);
    }
    void settle() { run_waiting(), view.page_cache(), view.SyncMusicOrigin(); }
    const ENTREPORT& entry(int index, int16_t measure = 1) {
        settle();
        return GetIMTReport(find_imt(1, measure, nullptr))->entries[index];
    }
    static Point middle(const EBOUNDRECT& r) {
        return ToViewPoint(
            page_to_device({to_ovpu((r.left + r.right) / 2), to_ovpu((r.top + r.bottom) / 2)}));
    }
    Point head(int index) { return middle(entry(index).notes[0].bounds); }
    Point drawn(int index, int item = 0) {
        return middle(entry(index).attached.list<Articulation_Object>()[item].bounds);
    }
    Point handle(size_t index) {
        return settle(), ToViewPoint(SelectTable().all().at(index).GetDevicePoint());
    }
    ArticAssign assignment(int index, int16_t item = 0) { return {entry(index).entnum, item}; }

    void add(int index, Mark mark) {
        const DialogScripts scripts({pick(mark)});
        robot::click(view, head(index)), settle();
    }
    void drag(Point from, double x, double y) { robot::drag(view, from, moved(from, x, y)), settle(); }
    void choose(Command code) { program.choose(code), settle(); }

    support::Program program;
    DocumentWindow& window = Document::OpenDocument({}, kNewFromDefaultFile)->front_window();
    MusicView& view = window.GetMusicView();
    std::optional<support::Score> score;
};

}  // namespace

TEST_F(Articulations, AStaccatoStandsInTheSpaceAwayFromTheStem) {
    write("4/4\ntreble: 4g4 4d5 2c6");
    ScaleMusicView(200);
    for (const int note : {0, 1, 2}) add(note, kStaccato);
    const double half_space = (head(0).y - head(1).y) / 4;
    EXPECT_NEAR(drawn(0).y, head(0).y + 3 * half_space, 2)
        << "the next space is too near; under the bottom line";
    EXPECT_NEAR(drawn(1).y, head(1).y - 3 * half_space, 2);
    EXPECT_LT(drawn(2).y, head(2).y) << "a note on ledger lines takes a click too";
    for (const int note : {0, 1, 2}) EXPECT_NEAR(drawn(note).x, head(note).x, 1);
    EXPECT_EQ(SelectTable().CountSelectHandles(0, true), 1);

    const std::string before = support::all_records();
    const DialogScripts cancel({[](EDLG dialog) { press(dialog, 2); }});
    robot::click(view, head(0)), settle();
    EXPECT_EQ(support::all_records(), before);
}

TEST_F(Articulations, GoToTheClickedNoteOfAnyLayerAndFermatasToItsSide) {
    write("4/4\ntreble: 1e5\n  layer 2: 1c4");
    ASSERT_EQ(GetCurrentLayer(), 0);
    for (const int note : {0, 1}) add(note, kFermata);
    EXPECT_LT(drawn(0).y, head(0).y);
    EXPECT_GT(drawn(1).y, head(1).y);
    const Point from = handle(1);
    drag(from, 0, 20);
    EXPECT_NEAR(handle(1).y, from.y + 20, 1);

    const Point between = {head(0).x, (head(0).y + head(1).y) / 2};
    const DialogScripts scripts({pick(kAccent), pick(kAccent)});
    for (const double away : {-3, 3}) robot::click(view, moved(between, 0, away)), settle();
    for (const int note : {0, 1}) EXPECT_EQ(entry(note).attached.list<Articulation_Object>().count(), 2);
}

TEST_F(Articulations, AMovedFermataOfALowerVoiceStaysWhereItWasPut) {
    write("4/4\ntreble: 1c6\n  layer 2: 1a5");
    add(1, kFermata);
    ScaleMusicView(400);
    EXPECT_GT(handle(0).y, head(1).y);
    drag(handle(0), 0, head(1).y - 160 - handle(0).y);
    // Also past the place that a new one is given.
    for (Point last = handle(0); last.y < head(1).y - 30; last = handle(0)) {
        program.type("Down");
        ASSERT_NEAR(handle(0).y, last.y + 1, 1);
    }
}

TEST_F(Articulations, FollowTheMouseOnBothSidesAtAnyZoomInOneStep) {
    write("4/4\ntreble: 2a4 2g5");  // the first one's is pushed out of the staff
    add(0, kAccent), add(1, kAccent);
    for (const int16_t percent : {50, 400}) {
        ScaleMusicView(percent);
        for (const int note : {0, 1}) {
            settle();
            view.PixelScroll(int(handle(note).x) - 300, int(handle(note).y) - 200);
            const Point from = handle(note);
            const ArticAssign before = assignment(note);
            const double away = note ? -21 : 21;
            drag(from, 13, away);
            EXPECT_NEAR(handle(note).x, from.x + 13, 1) << percent;
            EXPECT_NEAR(handle(note).y, from.y + away, 1) << percent;
            const ArticAssign after = assignment(note);
            choose(command("undo"));
            EXPECT_EQ(assignment(note), before);
            choose(command("redo"));
            EXPECT_EQ(assignment(note), after);
            robot::click(view, handle(note)), program.press(kKeypadClearKey);
            EXPECT_EQ(assignment(note), before);
        }
    }
}

TEST_F(Articulations, AfterTheFirstOfTwoIsDeletedTheOtherMoves) {
    write("4/4\ntreble: 1d5");
    add(0, kStaccato), add(0, kFermata);
    robot::click(view, handle(0)), program.press(kDeleteKey);
    const ArticAssign fermata = assignment(0);
    ASSERT_EQ(fermata.articNum, kFermata);
    robot::click(view, handle(0)), program.press(kUpKey);
    EXPECT_GT(assignment(0).vertOffset, fermata.vertOffset);

    robot::click(view, handle(0), kControl), robot::choose_command(command("xArX")), settle();
    EXPECT_FALSE(HENTRY(entry(0).entnum).flags & kHasArticulations);
    EXPECT_TRUE(SelectTable().all().empty());
}

TEST_F(Articulations, ANoteIsHitThoughItLiesNearerToAnotherStaff) {
    write("4/4\ntreble: 4a2\nbass: 4c3");
    add(0, kStaccato);
    EXPECT_EQ(entry(0).attached.list<Articulation_Object>().count(), 1);
}

TEST_F(Articulations, RowsAndColumnsStretchByTheirSecondHandle) {
    write("4/4\ntreble: 2e4+g4+c5 2d5");
    ScaleMusicView(200);
    add(0, kRolled), add(1, kWavy);
    const Point lower_end = handle(1), right_end = handle(3);
    drag(lower_end, 0, 30), drag(right_end, 60, 0);
    EXPECT_NEAR(handle(1).y, lower_end.y + 30, 1);
    EXPECT_NEAR(handle(3).x, right_end.x + 60, 1);

    const ArticAssign column = assignment(0), row = assignment(1);
    choose(command("sall")), drag(handle(0), -20, -20);
    EXPECT_EQ(assignment(0).lowerEnd - column.lowerEnd, assignment(0).vertOffset - column.vertOffset);
    EXPECT_EQ(assignment(1).stretch, row.stretch);

    robot::click(view, moved(handle(3), 0, -100)), drag(handle(3), -200, 0);
    EXPECT_EQ(assignment(1).stretch, 0);
    EXPECT_GT(handle(3).x, handle(2).x);
}

TEST_F(Articulations, AreAppliedToAllThatIsStruckInARegion) {
    write("4/4 | | | |\ntreble: 2c5 2r | 1d5~ | 2~d5 2e5~+g5 | 1~e5+a5 | 1f5");
    SetCurrentTool(TTID_Selection);
    SetCurrentRegion(MakeStackRegion(0, 1, 4));
    const auto marked = [&] {
        std::vector<int> notes;
        for (int16_t measure = 1; measure <= 5; ++measure)
            for (int i = 0; i < (measure == 1 || measure == 3 ? 2 : 1); ++i)
                notes.push_back(entry(i, measure).attached.list<Articulation_Object>().count());
        return notes;
    };
    const DialogScripts scripts({pick(kAccent), pick(kAccent)});
    choose(command("MEAr"));
    EXPECT_THAT(marked(), ElementsAre(1, 0, 1, 0, 1, 1, 0));
    choose(command("MEAr"));
    EXPECT_THAT(marked(), ElementsAre(1, 0, 1, 0, 1, 1, 0)) << "some notes have two of them";
    choose(command("undo"));
    EXPECT_THAT(marked(), testing::Each(0));
}

TEST_F(Articulations, TheSelectionToolMovesAndDeletesThem) {
    const StWholeEdition whole;
    write("4/4\ntreble: 1g5");
    add(0, kAccent);
    SetCurrentTool(TTID_Selection);
    const Point from = drawn(0);
    robot::click(view, from), drag(from, 20, -20);
    EXPECT_NEAR(drawn(0).y, from.y - 20, 1);
    const ArticAssign dragged = assignment(0);
    program.press(kLeftKey);
    EXPECT_LT(assignment(0).horzOffset, dragged.horzOffset);
    program.press(kDeleteKey);
    EXPECT_FALSE(ArticAssign::ExistArticAssign(entry(0).entnum));
}

TEST_F(Articulations, InAPartADragLeavesTheScoresMarkWhereItWas) {
    write("4/4\ntreble: 1g5");
    add(0, kAccent);
    const ArticAssign in_score = assignment(0);
    KCPartDefinition{.order = 1}.SavePartDefinition(1);
    {
        const StCurrentPart part(1);
        INSTUSED{.staff = 1, .separation = -240}.Save(kScoreStaves, -1, false);
    }
    view.SetCurrentOrvenaPart(1);
    drag(handle(0), 20, -20);
    EXPECT_NE(assignment(0), in_score);
    view.SetCurrentOrvenaPart(0);
    EXPECT_EQ(assignment(0), in_score);
}

TEST_F(Articulations, AllOfANewScoreAreListedAndStandAtTheirNotes) {
    std::string measures = "5/4", upper = "treble: ", lower = "  layer 2: ";
    for (int mark = 1; mark <= kMarks; ++mark) {
        const std::string bar = mark < kMarks ? " | " : "";
        measures += " | 1/4" + (mark < kMarks ? bar + "5/4" : "");
        upper += "4g4 4d5 4f4+a4+c5 2a5 | 4e5" + bar, lower += "| 4f4" + bar;
    }
    write(measures + "\n" + upper + "\n" + lower);
    uPageFormat.systemPercent = 60;
    for (int16_t mark = 1; mark <= kMarks; ++mark)
        ASSERT_TRUE(AddArticulation(MakeStackRegion(0, int16_t(2 * mark - 1), int16_t(2 * mark)), mark));
    {
        const support::StPaperLook look;
        support::space_music();
        Force_UpdateLayout(true, -1, -1, true);
        EPage page;
        ASSERT_TRUE(support::draw_page(page, 1, 300, "articulations"));
        for (const IMTREPORT& cell : page.cells)
            for (const ENTREPORT& note : cell.entries) {
                const EBOUNDRECT mark = note.attached.list<Articulation_Object>()[0].bounds;
                const bool before = (cell.cell.measure + 1) / 2 == kRolled;
                EXPECT_TRUE(mark.left < note.bounds.right && (mark.right > note.bounds.left) != before)
                    << cell.cell.measure;
            }
    }
    const DialogScripts scripts({[](EDLG dialog) {
        EXPECT_EQ(grid_of(dialog).count(), kMarks);
        dialog.form()->picture().save(support::picture_path("articulation-grid-1"));
        robot::wheel(grid_of(dialog), {20, 20}, 4), run_waiting();
        EXPECT_LE(grid_of(dialog).CellOf(kMarks - 1).bottom, grid_of(dialog).height());
        dialog.form()->picture().save(support::picture_path("articulation-grid-2"));
        press(dialog, 2);
    }});
    EXPECT_EQ(SelectArticulation(nullptr), 0);
}
