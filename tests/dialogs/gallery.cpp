#include <gmock/gmock.h>

#include "app/dialogs/answers.h"
#include "app/dialogs/caret.h"
#include "app/dialogs/dialog_class.h"
#include "dialogs/desk.h"
#include "platform/controls/drawn.h"
#include "platform/controls/form.h"
#include "platform/drawing/canvas.h"
#include "platform/drawing/images.h"
#include "platform/event.h"
#include "platform/event_loop.h"
#include "platform/files/resources.h"
#include "platform/robot.h"
#include "platform/windows/look.h"
#include "platform/windows/main_window.h"
#include "platform/windows/screens.h"
#include "platform/windows/windows.h"
#include "support/support.h"

using namespace platform;

namespace {

const int16_t kGallery = 20001;

using Gallery = Desk;

// Shows a page, and lets its margins be dragged.
intptr_t preview(ControlRef control, unsigned message, intptr_t wParam, intptr_t lParam, void* data) {
    auto& log = *static_cast<std::string*>(data);
    if (message == WM_PAINT) {
        EHRECT own;
        GetCntlClientRect(control, own);
        paint_canvas(lParam).stroke_rectangle({20, 20, double(own.right) - 20, double(own.bottom) - 20},
                                              {.color = {0x2F, 0x6F, 0xDE}});
        return 0;
    }
    if (message == WM_GETDLGCODE) return kWantsAllKeys;
    if (message == WM_ERASEBKGND) return DefCntlProc(control, message, wParam, lParam);
    static bool held;
    static ControlRef previous;
    if (message == WM_LBUTTONDOWN) TmxCntlCaptureMouse(control, &previous, &held);
    if (message == WM_LBUTTONUP) TmxCntlReleaseMouse(previous, &held);
    if (message == WM_CHAR || message == WM_LBUTTONDOWN || message == WM_LBUTTONUP || message == WM_MOUSEMOVE)
        log += std::to_string(message) + ":" +
               std::to_string(message == WM_CHAR ? wParam : low_word(lParam)) + " ";
    return message == WM_CHAR;
}

class MarginsDialog : public KCTamsorDialog {
public:
    MarginsDialog() : KCTamsorDialog(kGallery) {}
    bool OnInitDialog() override {
        CreateDlgDisplayWnd(dialog(), 7, preview, &log);
        for (const int16_t radio : {9, 10, 13}) SetDlgItemRadioGroupNum(radio, 1);
        return true;
    }
    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override {
        log += std::to_string(item) + (notify == kGotFocus ? "+ " : notify == kLostFocus ? "- " : " ");
        return 1;
    }
    std::string log;
};

TEST_F(Gallery, looks) {
    MarginsDialog dialog;
    const EDLG handle = dialog.DoModeless();
    save_in_light_and_dark(handle, "dialog");
    dialog.SetDlgFocus(14);
    run_waiting();
    EXPECT_TRUE(handle.form()->picture().save(support::picture_path("dialog-focus")));
    dialog.EndModeless();
}

TEST_F(Gallery, one_that_is_higher_than_the_screen_scrolls_above_its_buttons) {
    constexpr int16_t kSixtyItems = 20002, kLastButOne = 117;
    struct Tall : KCTamsorDialog {
        Tall() : KCTamsorDialog(kSixtyItems) {}
        bool OnInitDialog() override { return dialog().form()->append(kSixtyItems); }
    } dialog;
    const EDLG handle = dialog.DoModeless();
    run_waiting();
    const Form& form = *handle.form();
    const Rect window = handle.window()->frame(), screen = screen_of(window).usable;
    EXPECT_GE(window.top, screen.top);
    EXPECT_LE(window.bottom, screen.bottom);
    const Rect button = form.item(1)->bounds();
    EXPECT_LT(button.bottom, form.height());
    EXPECT_GT(form.item(kLastButOne)->bounds().top, button.top);
    dialog.SetDlgFocus(kLastButOne);
    run_waiting();
    EXPECT_LT(form.item(kLastButOne)->bounds().bottom, button.top);
    dialog.EndModeless();
}

TEST_F(Gallery, a_caret_blinks_in_a_painted_item_until_the_focus_moves_on) {
    MarginsDialog dialog;
    const EDLG handle = dialog.DoModeless();
    dialog.SetDlgFocus(7);
    run_waiting();
    View& view = *item_as<DrawnControl>(handle, 7)->view();
    const auto lit_at = [&](int x) { return view.picture().dot(x, 45) == kBlack; };
    CreateCaret(dialog.GetDlgItem(7), 0, 14);
    SetCaretPos(30, 40);
    EXPECT_FALSE(lit_at(30));
    ShowCaret();
    EXPECT_TRUE(lit_at(30));

    bool late = false;
    Timer limit([&] { late = true; });
    limit.once(10 * caret_blink_milliseconds());
    run_until([&] { return late || !lit_at(30); });
    EXPECT_FALSE(late);
    SetCaretPos(50, 40);
    EXPECT_TRUE(lit_at(50) && !lit_at(30));
    dialog.SetDlgFocus(4);
    EXPECT_FALSE(lit_at(50));

    CreateCaret(dialog.GetDlgItem(7), 0, 14);
    dialog.EndModeless();
    run_waiting();
    ShowCaret();  // it went with its item
}

TEST_F(Gallery, a_caret_that_shows_itself_is_turned_on_and_off_in_turn) {
    struct Poser : CaretPoser {
        void PoseCaretOn() override { log += '+'; }
        void PoseCaretOff() override { log += '-'; }
        std::string log;
    } poser;
    MarginsDialog dialog;
    dialog.DoModeless();
    CreateCaret(poser);
    ShowCaret();
    ShowCaret();
    SetCaretPos(3, 4);
    dialog.SetDlgFocus(5);
    ShowCaret();
    EXPECT_EQ(poser.log, "+-+-");
}

TEST_F(Gallery, a_painted_item_hears_of_its_size_the_wheel_and_its_end_while_its_data_live) {
    const DisplayProcedure listen = [](ControlRef, unsigned message, intptr_t wParam, intptr_t, void* log) {
        const char* word = message == WM_CREATE      ? "made "
                           : message == WM_SIZE      ? "sized "
                           : message == WM_VSCROLL   ? (wParam == kLineDown ? "down " : "up ")
                           : message == WM_DESTROY   ? "gone "
                           : message == MAC_SPECIFIC ? "warned "
                                                     : "";
        *static_cast<std::string*>(log) += word;
        return intptr_t(0);
    };
    std::string log;
    auto dialog = std::make_unique<KCTamsorDialog>(kGallery);
    EDLG handle = dialog->DoModeless();
    const ControlRef item = CreateDlgDisplayWnd(handle, 7, listen, &log);
    run_waiting();
    EXPECT_THAT(std::exchange(log, ""), testing::StartsWith("made sized "));
    for (const double notches : {0.5, 0.5, -2.0})
        robot::wheel(*handle.form(), {item->bounds().left + 9, item->bounds().top + 9}, notches);
    run_waiting();
    dialog->EndModeless();
    run_waiting();
    EXPECT_EQ(std::exchange(log, ""), "down up up warned gone ");

    CreateDlgDisplayWnd(dialog->DoModeless(), 7, listen, &log);
    dialog.reset();  // as a rule the data are members of this object
    run_waiting();
    EXPECT_THAT(log, testing::Not(testing::ContainsRegex("warned|gone")));
}

TEST_F(Gallery, a_dialog_goes_with_its_object) {
    class Fleeting : public MarginsDialog {
        intptr_t OnWM_COMMAND(int, int, intptr_t, intptr_t) override { return delete this, 1; }
    };
    const EDLG handle = (new Fleeting)->DoModeless();
    press(handle, 14);
    EXPECT_FALSE(handle);
}

TEST_F(Gallery, keys_and_mouse_reach_every_kind) {
    MarginsDialog dialog;
    std::vector<std::string> seen;
    DialogScripts scripts({[&](EDLG handle) {
        const auto item = [&](int16_t number) -> const Control& { return *handle.form()->item(number); };
        const auto step = [&](const char* what) {
            run_waiting();
            seen.push_back(what + (": " + std::exchange(dialog.log, "")));
        };
        step("the first field is selected");
        robot::type(U"2");
        robot::press_key(kTabKey);
        robot::press_key(kTabKey);
        robot::press_key(kEndKey);
        robot::type(U"34");  // the limit is 3
        step("type, Tab, Tab, type");
        EXPECT_EQ(dialog.GetDlgItemText(4) + " " + dialog.GetDlgItemText(6), "2 123");

        robot::press_key(kTabKey);
        robot::type(U"x");
        const Rect page = item(7).bounds();
        robot::drag(*handle.form(), {page.left + 11, page.top + 9}, {page.left + 51, page.top + 9});
        step("Tab, type and drag in the painted item");

        robot::press_key(kTabKey);
        robot::press_key(kUpKey);
        step("Tab to the radio button that is on, Up");
        EXPECT_EQ(dialog.WhichRadioIsChecked(9, 13), 13);
        robot::press_key('F', kOption);
        robot::click(item(14));
        step("Alt+F, click on the other check box");
        EXPECT_TRUE(dialog.IsCheckboxChecked(15));
        EXPECT_FALSE(dialog.IsCheckboxChecked(14));

        robot::click(item(16));
        robot::type(U"a");
        robot::press_key(kReturnKey);
        robot::press_key(kTabKey);
        step("a field of several lines keeps Return");
        EXPECT_EQ(dialog.GetDlgItemText(16), "a\n");
        robot::press_key(kReturnKey);
    }});
    EXPECT_EQ(dialog.DoModal(), 1);
    EXPECT_THAT(seen, testing::ElementsAre("the first field is selected: 4+ ",
                                           "type, Tab, Tab, type: 4 4- 5+ 5- 6+ 6 ",
                                           "Tab, type and drag in the painted item: 6- 7+ 258:120 513:10 "
                                           "512:20 512:30 512:40 512:50 514:50 ",
                                           "Tab to the radio button that is on, Up: 7- 13 ",
                                           "Alt+F, click on the other check box: 15 14 ",
                                           "a field of several lines keeps Return: 16+ 16 16 16- "));
}

}  // namespace
