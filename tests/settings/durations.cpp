#include <gmock/gmock.h>

#include "app/dialogs/answers.h"
#include "app/dialogs/items/items.h"
#include "app/settings/duration_palette.h"
#include "app/shell/documents/document.h"
#include "app/shell/documents/document_window.h"
#include "app/shell/palettes/palette_view.h"
#include "engine/score/measures/pickup.h"
#include "platform/controls/drawn.h"
#include "platform/controls/form.h"
#include "platform/drawing/images.h"
#include "platform/robot.h"
#include "platform/windows/alerts.h"
#include "platform/windows/menus.h"
#include "support/program.h"
#include "support/score_text.h"
#include "support/support.h"

using namespace platform;

namespace {

// Both from 0.
void click_button(EDLG dialog, int16_t item, int row, int column) {
    const auto& view = dynamic_cast<PaletteView&>(*item_as<DrawnControl>(dialog, item)->view());
    const Rect first = view.CellOf(view.palette().buttons.front().tool);
    robot::click(view, {first.left + (column + 0.5) * first.width(), (row + 0.5) * first.height()});
}

}  // namespace

TEST(DurationPalette, StartsAtTheNearestValue) {
    const support::Program program;
    for (const auto& [given, nearest] :
         {std::pair{1024, 1024}, {700, 768}, {640, 512}, {9000, 3072}, {1, 128}, {0, 0}}) {
        const DialogScripts scripts({[](EDLG dialog) { press(dialog, 1); }});
        EXPECT_EQ(SetDurationDialog(nullptr, ODU(given)), nearest);
    }
    const DialogScripts scripts({[](EDLG dialog) {
        dialog.form()->picture().save(support::picture_path("set-duration"));
        click_button(dialog, 3, 1, 4);
        robot::click(*GetDlgItem(dialog, 1));
    }});
    EXPECT_EQ(SetDurationDialog(nullptr, 1024), 192);
}

TEST(DurationPalette, InOneRowTheDotHasItsOwnButton) {
    const support::Program program;
    const DialogScripts scripts({[](EDLG dialog) {
        UDurationPalette palette;
        palette.Init(dialog, 3, {.one_row = true});
        palette.SetOdus(1024);
        click_button(dialog, 3, 0, 5);
        click_button(dialog, 3, 0, 2);
        robot::click(*GetDlgItem(dialog, 1));
    }});
    EXPECT_EQ(SetDurationDialog(nullptr, 0), 768);
}

TEST(PickupDialog, SetsWhatFitsIntoTheMeasureInOneStep) {
    support::Program program;
    const support::Score score("3/4 | |\ntreble: 8g4 | 2c5 4e5 | 2.d5",
                               Document::OpenDocument({}, kNewFromDefaults)->front_window().GetDocumentID());
    const std::string before = score.text();
    AlertRecorder alerts;
    const DialogScripts scripts({[](EDLG dialog) {
                                     dialog.form()->picture().save(support::picture_path("pickup-dialog"));
                                     click_button(dialog, 4, 0, 2);
                                     click_button(dialog, 4, 1, 0);  // a whole measure: dim
                                     robot::click(*GetDlgItem(dialog, 1));
                                 },
                                 [](EDLG dialog) {
                                     SetDlgItemText(dialog, 5, "3072");
                                     press(dialog, 1);
                                     EXPECT_EQ(GetMeasureStart(1), 2560);
                                     press(dialog, 3);
                                     press(dialog, 1);
                                 }});
    program.choose(command("SPic"));
    EXPECT_EQ(GetMeasureStart(1), 2560);
    EXPECT_EQ(program.state_of(command("SPic")), "checked");
    program.picture("pickup");

    program.choose(command("SPic"));
    EXPECT_EQ(GetPickupValue(1), 0);
    EXPECT_EQ(score.text(), before);
    program.choose(command("undo"));
    EXPECT_EQ(GetPickupValue(1), 512);
    program.choose(command("undo"));
    EXPECT_EQ(GetPickupValue(1), 0);
}
