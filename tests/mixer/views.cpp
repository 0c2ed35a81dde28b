// Faders, dials and meters, in the columns of the instrument list that nothing offers.
#include <gmock/gmock.h>

#include "app/dialogs/items/items.h"
#include "app/mixer/instruments/list_window.h"
#include "app/mixer/views/meter_view.h"
#include "app/shell/commands/commands.h"
#include "app/shell/documents/document.h"
#include "engine/playback/run/play_state.h"
#include "engine/playback/settings/play_spec_handler.h"
#include "engine/store/current_document.h"
#include "engine/store/undo/edits.h"
#include "platform/controls/form.h"
#include "platform/event.h"
#include "platform/event_loop.h"
#include "platform/robot.h"
#include "platform/windows/look.h"
#include "platform/windows/view.h"
#include "platform/windows/windows.h"
#include "support/program.h"
#include "support/score_text.h"

namespace {

class MixerViews : public testing::Test {
protected:
    MixerViews() {
        Document::OpenDocument({}, kNewFromDefaultFile);
        {
            const StUndoOff off;
            support::Score("4/4 |\ntreble: 1c5 | 1c5\ntreble: 1e5 | 1e5\nbass: 1c3 | 1c3",
                           CurrOrvenaDocClass::CurrentOrvenaDocument);
        }
        program.choose(command("InsL"));
        GetInstrumentListWindow()->show_more_columns();
        platform::run_waiting();
    }

    static platform::TableControl& table() {
        return *item_as<platform::TableControl>(EDLG(platform::window_of_kind(11)), 19);
    }
    enum { kFader = 12, kPanDial, kReverbDial };
    static platform::View& view(int column) { return *table().view_in({0, column}); }
    // Between two places, in shares of the view.
    static void drag(int column, platform::Point from, platform::Point to) {
        const auto place = [&](platform::Point share) {
            return platform::Point{share.x * view(column).width(), share.y * view(column).height()};
        };
        platform::robot::drag(view(column), place(from), place(to));
        platform::run_waiting();
    }

    support::Program program;
};

TEST_F(MixerViews, ADragIsOneStepAndAKeyAnother) {
    const auto volume = [] { return gPlaySpecHandler.GetStaffVolLevel(0); };
    const auto pan = [] { return gPlaySpecHandler.GetStaffPanLevel(0); };
    ASSERT_EQ(volume(), 101);
    ASSERT_EQ(pan(), 64);
    drag(kFader, {0.05, 0.5}, {0.1, 0.5});  // beside the thumb: a page
    EXPECT_EQ(volume(), 91);
    drag(kFader, {0.7, 0.5}, {0.3, 0.5});
    EXPECT_THAT(volume(), testing::AllOf(testing::Gt(25), testing::Lt(45)));
    view(kFader).take_focus();
    program.press(platform::kUpKey), program.press(platform::kEndKey);
    EXPECT_EQ(volume(), 127);
    drag(kPanDial, {0.5, 0.4}, {0.1, 0.5});
    EXPECT_THAT(pan(), testing::AllOf(testing::Gt(15), testing::Lt(28)));
    drag(kPanDial, {0.5, 0.4}, {0.45, 1});
    EXPECT_EQ(pan(), 0);
    program.picture("faders");
    platform::set_dark(true);
    program.picture("faders-dark");
    platform::set_dark(false);

    for (int step = 0; step < 2; ++step) program.choose(command("undo"));
    EXPECT_EQ(pan(), 64);
    for (int step = 0; step < 4; ++step) program.choose(command("undo"));
    EXPECT_EQ(volume(), 101);
    EXPECT_EQ(program.state_of(command("undo")), "dim");
}

TEST_F(MixerViews, ARightClickLeavesASettingOutOfWhatIsSent) {
    for (const auto& [column, which, item] : {std::tuple{kFader, kVolumeController, command("xVlN")},
                                              {kPanDial, kPanController, command("xPnN")}}) {
        EXPECT_EQ(gPlaySpecHandler.GetStaffOn(0, which), 1);
        platform::robot::click(view(column), {5, 5}, platform::kControl);
        platform::robot::choose_command(item);
        platform::run_waiting();
        EXPECT_EQ(gPlaySpecHandler.GetStaffOn(0, which), 0);
    }
}

}  // namespace
