#include <gmock/gmock.h>

#include "app/dialogs/dialog_class.h"
#include "app/dialogs/items/popup_classes.h"
#include "app/shell/documents/bookmark.h"
#include "app/shell/music_view.h"
#include "app/shell/palettes/dialog_palette.h"
#include "app/shell/palettes/palette_view.h"
#include "engine/records/staff_lists.h"
#include "platform/controls/drawn.h"
#include "platform/controls/edit.h"
#include "platform/controls/form.h"
#include "platform/drawing/canvas.h"
#include "platform/drawing/images.h"
#include "platform/event.h"
#include "platform/files/resources.h"
#include "platform/robot.h"
#include "shell/scores.h"
#include "support/program.h"
#include "support/support.h"

using namespace platform;

namespace {

enum Item : int16_t { kPalette = 3, kMeasure, kStaff, kSwatch };

struct PlaceDialog : KCTamsorDialog {
    PlaceDialog() : KCTamsorDialog(20008) {}
    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override {
        if (notify == kItemHit) heard.push_back(item);
        return 1;
    }
    intptr_t OnMSG(unsigned message, intptr_t wParam, intptr_t lParam) override {
        EHPOINT place;
        GET_WM_MOUSE_PNT(wParam, lParam, &place);
        if (message == WM_LBUTTONDOWN) heard.push_back(FindDlgItem(dialog(), place, true));
        return 0;
    }
    std::vector<int> heard;
};

TEST(DialogItems, know_palettes_bookmarks_and_staves) {
    support::Program program;
    const AddedResources resources(support::pack_resources("tests/dialogs/resources"));
    Document& document = new_score();
    for (int more = 0; more < 4; ++more) change(document);
    BOOKMARK coda;
    std::ranges::copy("Coda", coda.name);
    coda.viewKind = kScrollingView;
    coda.where = 4;
    coda.CreateBookmark();

    PlaceDialog dialog;
    const EDLG handle = dialog.DoModeless();
    dialog.SetDlgItemMeasureNumber(kMeasure, 2, kLastMeasureField);
    EXPECT_EQ(dialog.GetDlgItemMeasureNumber(kMeasure), 2);
    const auto offers = item_as<EditControl>(handle, kMeasure)->offers();
    ASSERT_EQ(offers.size(), 1u);
    EXPECT_EQ(offers[0].title + " → " + offers[0].text, "4 : Coda → 3");

    UStaffPopupMenu staves;
    staves.Init(handle, kStaff, kStudioStaves, false);
    EXPECT_EQ(staves.GetCount(), 1);
    EXPECT_EQ(staves.GetValue(), 1);

    const std::vector<ToolButton> buttons = Palette::Load(129).buttons;
    InitDlgToolPalette(handle, kPalette, 129, buttons[0].tool, {.double_click_is_ok = true});
    SetDialogUserItemProc(handle, kSwatch, [](Canvas& canvas, const EHRECT& rect) {
        canvas.fill_rectangle({0, 0, double(rect.right), double(rect.bottom)}, {0xD9, 0x82, 0x2B});
    });
    run_waiting();
    auto& palette = dynamic_cast<PaletteView&>(*item_as<DrawnControl>(handle, kPalette)->view());
    const Rect third = palette.CellOf(buttons[2].tool);
    robot::click(*dialog.GetDlgItem(kSwatch));
    robot::click(palette, {third.left + 5, third.top + 5});
    run_waiting();
    EXPECT_THAT(dialog.heard, testing::ElementsAre(kSwatch, kPalette));
    EXPECT_EQ(GetDlgPaletteTool(handle, kPalette), buttons[2].tool);
    EXPECT_TRUE(handle.form()->picture().save(support::picture_path("dialog-with-palette")));
    robot::click(palette, {third.left + 5, third.top + 5}, 0, 2);
    run_waiting();
    EXPECT_FALSE(handle);
}

}  // namespace
