#include <gmock/gmock.h>

#include "app/dialogs/answers.h"
#include "app/dialogs/items/items.h"
#include "app/settings/duration_palette.h"
#include "app/shell/palettes/palette_view.h"
#include "platform/controls/drawn.h"
#include "platform/controls/form.h"
#include "platform/drawing/images.h"
#include "platform/robot.h"
#include "support/program.h"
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
