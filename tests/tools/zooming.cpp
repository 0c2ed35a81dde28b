#include <gtest/gtest.h>

#include "app/shell/current_tool.h"
#include "app/shell/current_view.h"
#include "app/shell/documents/document.h"
#include "app/shell/music_view.h"
#include "app/tools/edition.h"
#include "platform/event_loop.h"
#include "platform/robot.h"
#include "support/program.h"

namespace {

TEST(ZoomTool, ClicksStepAndARectangleFillsTheView) {
    namespace robot = platform::robot;
    const StWholeEdition whole;
    support::Program program;
    Document::OpenDocument({}, kNewFromDefaults);
    MusicView& view = *GetCurrentMusicView();
    SetTmxView(kPageView), ScaleMusicView(100), SetCurrentTool(TTID_Zoom);
    const auto percent = [] { return platform::run_waiting(), GetViewPercent(); };
    EXPECT_EQ(percent(), 100);

    const double quarter = (GetMusicRect().right - GetMusicRect().left).value / 4;
    robot::drag(view, {100 + quarter, 100}, {100 + 2 * quarter, 150});
    EXPECT_NEAR(percent(), 400, 5);
    program.picture("zoom-to-a-rectangle");

    ScaleMusicView(100);
    robot::drag(view, {100, 100}, {100, 200});
    EXPECT_EQ(percent(), 125) << "no width";
    robot::click(view, {200, 100}, platform::kOption);
    EXPECT_EQ(percent(), 100);
    robot::drag(view, {300, 200}, {300 - quarter, 150}, platform::kOption);
    EXPECT_NEAR(percent(), 25, 1);

    SetTmxView(kScrollingView), ScaleMusicView(100);
    robot::drag(view, {100, 100}, {200, 200});
    EXPECT_EQ(percent(), 125);
}

}  // namespace
