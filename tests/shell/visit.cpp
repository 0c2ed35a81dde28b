// A person's visit to the program's windows, by menus, keys and mouse alone. Each step leaves a picture.
#include <gmock/gmock.h>

#include "app/shell/documents/music_window_content.h"
#include "app/shell/music_view.h"
#include "app/shell/tool_messages.h"
#include "app/shell/view/scrollers.h"
#include "engine/layout/spacing/spacing.h"
#include "engine/reports/cell.h"
#include "engine/reports/find_cells.h"
#include "platform/drawing/images.h"
#include "platform/event.h"
#include "platform/files/file_dialogs.h"
#include "platform/robot.h"
#include "platform/windows/alerts.h"
#include "platform/windows/menus.h"
#include "platform/windows/windows.h"
#include "scores.h"
#include "support/program.h"
#include "support/score_text.h"

using namespace platform;

namespace {

FilePath write_duet(const FilePath& path) {
    constexpr int kMeasures = 80;
    std::string measures = "4/4 D", upper = "treble: ", lower = "bass: ";
    for (int measure = 1; measure < kMeasures; ++measure) measures += " |";
    for (int measure = 0; measure < kMeasures; measure += 2) {
        upper += "4d5 8e5 8f#5 4a5 4g5 | 8f#5 8e5 8d5 8c#5 2d5 |";
        lower += "4d3 4a2 2c#3 | 4d3 4a2 4d2 4r |";
    }
    Document& document = new_score();
    const support::Score score(measures + "\n" + upper + "\n" + lower, document.number());
    ApplyAutomaticSpacing(1, kMeasures, 0);
    ORVENAFILE file(path);
    SaveMusicFileCopy(file);
    document.Close();
    return path;
}

// In the lowest space of the top staff, in the view that has the focus.
Point place_of(MusicView& view, int16_t measure) {
    view.page_cache();
    IMTRACKER cell;
    EXPECT_GE(find_imt(1, measure, &cell), 0);
    return ToViewPoint(cell.CellToDevice({cell.x + cell.width / 2, cell.topLine - 84}));
}

std::vector<std::byte> dots_of(MusicView& view) { return run_waiting(), view.picture().encode("bmp"); }

TEST(Visit, TwoWindowsOfOneScoreFromOpeningToQuitting) {
    constexpr int kSaveIt = 1, kCancel = 2, kDontSave = 3;
    support::Program program;
    const FilePath file = write_duet(program.home() / "Duet.tqs");
    program.restart();
    int step = 0;
    const auto picture = [&](const std::string& name) {
        program.picture("windows-" + std::to_string(++step) + "-" + name);
    };
    const auto open = [&] {
        replace_file_dialogs([&](const FileQuestion&) {
            FileAnswer answer;
            answer.files = {file};
            return answer;
        });
        program.press('O', kCommand);
        replace_file_dialogs({});
    };

    open();
    ASSERT_EQ(DocumentWindow::CountDocumentWindows(), 1);
    DocumentWindow& first = *GetTopDocumentWindow();
    MusicView& pages = first.GetMusicView();
    EXPECT_EQ(pages.GetViewPercent(), 150);
    picture("opened");

    program.choose(command("NWin"));
    program.choose(command("Tile"));
    DocumentWindow& second = *GetTopDocumentWindow();
    MusicView& strip = second.GetMusicView();
    EXPECT_EQ(second.window().title(), "Duet.tqs:2");
    picture("tiled");

    program.press('E', kCommand);
    program.press('-', kCommand);
    EXPECT_EQ(strip.GetTmxView(), kScrollingView);
    EXPECT_EQ(strip.GetViewPercent(), 125);
    EXPECT_EQ(pages.GetViewPercent(), 150);
    picture("scroll-view");

    robot::click(pages, {5, 5});
    robot::wheel(pages, {200, 200}, 3);
    run_waiting();
    EXPECT_EQ(GetSelectedDocumentWindow(), &first);
    EXPECT_GT(pages.GetVerticalOffset(), 0);
    picture("scrolled");

    program.choose(command("FtPg"));
    robot::click(first.content().band().page_button(shell::BandButton::kNext), {8, 8});
    run_waiting();
    EXPECT_EQ(pages.GetCurrentPage(), 2);
    picture("turned");

    program.press(kPageUpKey);
    EXPECT_EQ(pages.GetCurrentPage(), 1);
    program.choose(command("TOSe"));
    const auto before = dots_of(strip);
    robot::click(pages, place_of(pages, 2));
    program.press(kDeleteKey);
    picture("cleared");
    program.press(kEscapeKey);
    EXPECT_NE(dots_of(strip), before);
    EXPECT_TRUE(second.window().modified());

    AlertRecorder asked({kCancel, kSaveIt, kCancel, kDontSave});
    program.press('W', kCommand);
    EXPECT_EQ(second.window().title(), "Duet.tqs");
    EXPECT_TRUE(second.window().filling());
    program.press('W', kCommand);
    ASSERT_EQ(DocumentWindow::CountDocumentWindows(), 1);
    picture("one-left");
    program.press('W', kCommand);
    EXPECT_EQ(DocumentWindow::CountDocumentWindows(), 0);
    picture("closed");

    open();
    program.choose(command("sall"));
    program.press(kKeypadClearKey);
    program.press('Q', kCommand);
    EXPECT_FALSE(quitting());
    program.press('Q', kCommand);
    EXPECT_TRUE(quitting());
    EXPECT_EQ(asked.alerts.size(), 4);
}

}  // namespace
