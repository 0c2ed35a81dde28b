// Somebody who has never seen the program writes a tune, changes it, saves it and finds it again: by keys and
// clicks alone. Each step leaves a picture.
#include <gmock/gmock.h>

#include "app/dialogs/answers.h"
#include "app/shell/current_tool.h"
#include "app/shell/current_view.h"
#include "app/shell/documents/document_window.h"
#include "app/shell/life/open_requests.h"
#include "app/shell/life/program_options.h"
#include "app/shell/music_view.h"
#include "app/shell/palettes/palette_view.h"
#include "app/shell/palettes/palette_windows.h"
#include "app/shell/tool_messages.h"
#include "app/tools/simple_entry/tool_state.h"
#include "engine/reports/cell.h"
#include "engine/reports/find_cells.h"
#include "engine/score/measures/measure.h"
#include "platform/event.h"
#include "platform/event_loop.h"
#include "platform/files/file_dialogs.h"
#include "platform/robot.h"
#include "platform/windows/alerts.h"
#include "platform/windows/menus.h"
#include "support/program.h"
#include "support/records.h"
#include "support/score_text.h"

using namespace platform;

namespace {

class FirstVisit : public testing::Test {
protected:
    ~FirstVisit() override { replace_file_dialogs({}); }

    static void pick(TMXTOOLID tool) {
        const auto& palette = *GetToolPalette(PaletteOf(tool));
        const Rect cell = palette.CellOf(tool);
        robot::click(palette, {(cell.left + cell.right) / 2, (cell.top + cell.bottom) / 2});
        run_waiting();
    }
    // So many steps below the top line, and so far through the measure.
    static void click(int16_t measure, int steps, double through, uint16_t modifiers = 0) {
        MusicView& view = *GetCurrentMusicView();
        view.page_cache();
        IMTRACKER cell;
        ASSERT_GE(find_imt(1, measure, &cell), 0);
        const EPOINT place{cell.x + cell.width * through, cell.topLine - kStaffSpace / 2 * steps};
        robot::click(view, ToViewPoint(cell.CellToDevice(place)), modifiers);
        run_waiting();
    }
    // Types into the dialog that the command opens, and ends it with Return.
    void choose(int32_t code, const std::function<void()>& keys) {
        const DialogScripts person({[&](EDLG) { keys(), robot::press_key(kReturnKey); }});
        program.choose(code);
    }

    static std::string tune() {
        const std::string text = support::Score::text();
        const std::string staff = text.substr(text.find("treble: ") + 8);
        return staff.substr(0, staff.find_last_not_of(" |") + 1);
    }
    void picture(const std::string& name) {
        program.picture("visit-" + std::to_string(++step_) + "-" + name);
    }

    support::Program program;
    int step_ = 0;
};

TEST_F(FirstVisit, ATuneIsWrittenChangedSavedAndFoundAgain) {
    const AlertRecorder asked;
    program.restart();
    TamsorStartupAction = kStartWithDefaultDocument;
    BeginWork({});
    run_waiting();
    EXPECT_EQ(CountMeasures(), 32);
    picture("new-score");

    pick(kQuarterNoteTool);
    program.type("E E F G G F E D C C D E E . #4 D #6 D");
    const std::string first_line = "4e5 4e5 4f5 4g5 | 4g5 4f5 4e5 4d5 | 4c5 4c5 4d5 4e5 | 4.e5 8d5 2d5";
    EXPECT_EQ(tune(), first_line);
    picture("typed");

    click(5, 6, 0.2);
    click(5, 4, 0.9);
    pick(kHalfRestTool);
    click(6, 4, 0.2);
    click(6, 4, 0.9);
    EXPECT_EQ(tune(), first_line + " | 2g4 2b4 | 2r 2r");
    picture("clicked");

    program.type("Left Left Alt+Up =");
    EXPECT_EQ(tune(), first_line + " | 2g4 2c#5 | 2r 2r");
    program.type("Left 3 Right Del");
    const std::string changed = first_line + " | 2g4+b4 | 2r 2r";
    EXPECT_EQ(tune(), changed);
    program.press('Z', kCommand);
    EXPECT_EQ(tune(), first_line + " | 2g4+b4 2c#5 | 2r 2r");
    program.press('Z', kCommand | kShift);
    EXPECT_EQ(tune(), changed);
    picture("changed");

    pick(TTID_Selection);
    click(6, 1, 0.5);
    program.press(kDeleteKey);
    EXPECT_EQ(CountMeasures(), 31);
    click(5, 1, 0.9);
    program.choose(command("MECl"));
    EXPECT_EQ(tune(), first_line);
    choose(command("MRAd"), [] { robot::type(U"5"); });
    EXPECT_EQ(CountMeasures(), 36);
    click(1, 1, 0.5);
    click(2, 1, 0.5, kShift);
    picture("selected");
    choose(command("METr"), [] {
        robot::press_key(kTabKey), robot::press_key(kTabKey);
        robot::type(U"Third");
    });
    const std::string finished = "4g5 4g5 4a5 4b5 | 4b5 4a5 4g5 4f5 | 4c5 4c5 4d5 4e5 | 4.e5 8d5 2d5";
    EXPECT_EQ(tune(), finished);
    picture("transposed");

    replace_file_dialogs(
        [&](const FileQuestion&) { return FileAnswer{.files = {program.home() / "Tune.tqs"}}; });
    program.press('S', kCommand);
    const std::string saved = support::all_records();
    program.press('W', kCommand);
    EXPECT_EQ(DocumentWindow::CountDocumentWindows(), 0);
    program.press('O', kCommand);
    ASSERT_EQ(DocumentWindow::CountDocumentWindows(), 1);
    EXPECT_EQ(tune(), finished);
    EXPECT_EQ(support::all_records(), saved);
    EXPECT_EQ(support::lost_records(), "");
    EXPECT_THAT(asked.alerts, testing::IsEmpty());
    picture("opened-again");
}

}  // namespace
