#include "tools/region_test.h"

#include "app/editing/current_region.h"
#include "app/shell/commands/commands.h"
#include "app/shell/current_tool.h"
#include "app/shell/current_view.h"
#include "app/shell/documents/document.h"
#include "app/shell/documents/document_window.h"
#include "app/shell/music_view.h"
#include "engine/engraving/items/lyric_lines.h"
#include "engine/layout/spacing/spacing.h"
#include "engine/layout/update.h"
#include "engine/records/staff_lists.h"
#include "engine/reports/cell.h"
#include "engine/reports/find_cells.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/pickup.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/score/time/regions.h"
#include "engine/store/options/options.h"
#include "engine/store/parts/part_definition.h"
#include "engine/store/undo/edits.h"
#include "engine/store/undo/undo_commands.h"
#include "platform/event_loop.h"
#include "platform/robot.h"
#include "support/edit_checks.h"

using namespace platform;

RegionTest::RegionTest()
    : window(Document::OpenDocument({}, kNewFromDefaults)->front_window()), view(window.GetMusicView()) {}

void RegionTest::write(const std::string& text, int pickup) {
    ClearCurrentRegion();
    view.SetCurrentOrvenaPart(0);
    score.emplace(text, window.GetDocumentID());
    Edit edit(0);
    KCPartDefinition().SavePartDefinition(1);
    if (const StCurrentPart part(1); true)
        INSTUSED{.staff = 2, .separation = 0}.Save(kScoreStaves, -1, false);
    SetPickup(pickup);
    PackGlobals();
    ApplyAutomaticSpacing(1, CountMeasures(), 0);
    recalc(kScoreStaves);
    edit.end();
    SetCurrentTool(TTID_Selection);
    ScaleMusicView(100);
    NewUpdateMusicView(0);
    run_waiting();
}

Point RegionTest::at(int16_t staff, int16_t measure) {
    run_waiting();
    view.page_cache();
    const IMTRACKER cell = GetIMTReport(find_imt(staff, measure, nullptr))->cell;
    return ToViewPoint(cell.CellToDevice({cell.x + 4, cell.topLine - 84}));
}

void RegionTest::select(int16_t top, int16_t bottom, int16_t first, int16_t last) {
    program.press(kEscapeKey);
    robot::click(view, at(top, first));
    robot::click(view, at(bottom, last), kShift);
    run_waiting();
}

std::string RegionTest::step(const std::function<void()>& act, std::vector<DialogScripts::Script> answers) {
    const std::string before = support::records_of_all_parts();
    const DialogScripts scripts(answers);
    act();
    run_waiting();
    view.page_cache();
    EXPECT_EQ(scripts.opened.size(), answers.size());
    EXPECT_EQ(support::lost_by_edits(), "");
    const std::string after = support::records_of_all_parts();
    UpdateHyphensAndWordExtensions(true, true, 0, false);
    EXPECT_TRUE(support::records_of_all_parts() == after) << "hyphens were left behind";
    if (after == before) return "";
    std::string name;
    GetUndoString(name);
    program.choose(command("undo"));
    EXPECT_EQ(support::records_of_all_parts(), before);
    program.choose(command("redo"));
    EXPECT_EQ(support::records_of_all_parts(), after);
    return name;
}

std::string RegionTest::choose(Command code, std::vector<DialogScripts::Script> answers) {
    const bool on_bar = program.state_of(code) != "hidden";
    return step([&] { on_bar ? void(program.choose(code)) : void(DoMenuCommand(code)); }, answers);
}
