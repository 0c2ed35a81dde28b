#include <gmock/gmock.h>

#include <filesystem>
#include <set>

#include "app/dialogs/answers.h"
#include "app/dialogs/default_procedure.h"
#include "app/dialogs/dialog.h"
#include "app/dialogs/editing.h"
#include "app/dialogs/focus.h"
#include "app/dialogs/items/item_fonts.h"
#include "app/dialogs/items/item_lists.h"
#include "app/dialogs/items/items.h"
#include "app/dialogs/number_question.h"
#include "dialogs/desk.h"
#include "engine/utility/texts/local_forms.h"
#include "platform/controls/form.h"
#include "platform/drawing/fonts.h"
#include "platform/drawing/images.h"
#include "platform/event.h"
#include "platform/event_loop.h"
#include "platform/files/resources.h"
#include "platform/robot.h"
#include "platform/web.h"
#include "platform/windows/alerts.h"
#include "platform/windows/main_window.h"
#include "platform/windows/menus.h"
#include "platform/windows/windows.h"
#include "support/support.h"

using namespace platform;

namespace {

constexpr int16_t kGallery = 20001;

using Dialogs = Desk;

// Ends its dialog while it handles item 15, and then still reads from it.
intptr_t end_and_read(EDLG dialog, unsigned message, intptr_t wParam, intptr_t, void* data) {
    auto& seen = *static_cast<std::string*>(data);
    if (message == WM_DESTROY) seen += "destroyed";
    if (message != WM_COMMAND || wParam != 15) return 0;
    EndTamsorModelessDialog(dialog);
    seen += GetDlgItemText(dialog, 15) + ", ";
    return 1;
}

}  // namespace

TEST_F(Dialogs, one_that_ends_in_its_own_procedure_lives_until_that_returns) {
    std::string seen;
    const EDLG dialog = TamsorModelessDialog(nullptr, kGallery, end_and_read, &seen);
    EXPECT_EQ(active_window(), dialog.window());
    robot::click(*GetDlgItem(dialog, 15));
    run_waiting();
    EXPECT_EQ(seen, "Facing pages, destroyed");
    EXPECT_FALSE(dialog);
    EXPECT_EQ(GetDlgItemText(dialog, 15), "");
    EXPECT_EQ(SendDlgMessage(dialog, WM_COMMAND, 15, 0), 0);
}

TEST_F(Dialogs, the_question_for_a_number_answers_it_unless_cancelled) {
    const auto type_and_press = [](int16_t button) {
        return [button](EDLG dialog) { SetDlgItemText(dialog, 3, "-70000"), press(dialog, button); };
    };
    const DialogScripts scripts({type_and_press(1), type_and_press(2)});
    EXPECT_EQ(AskForLongDialog(), -70000);
    EXPECT_EQ(AskForLongDialog(), 0);
}

TEST_F(Dialogs, modal_ones_answer_what_they_ended_with) {
    const DialogProcedure end_at_once = [](EDLG dialog, unsigned message, intptr_t, intptr_t, void*) {
        if (message == WM_INITDIALOG) TamsorEndDialogInt(dialog, 7);
        return intptr_t(message == WM_INITDIALOG);
    };
    EXPECT_EQ(TamsorModalDialogInt(kGallery, end_at_once), 7);

    // Each of these keys alone; the last script opens a dialog above the dialog.
    DialogScripts scripts({
        [](EDLG) { robot::press_key(kReturnKey); },
        [](EDLG) { robot::press_key(kEscapeKey); },
        [](EDLG) { robot::press_key('.', kCommand); },
        [](EDLG dialog) { EXPECT_FALSE(dialog.window()->close()); },
        [](EDLG dialog) {
            EXPECT_EQ(TamsorModalDialogInt(kGallery), 2);
            press(dialog, 18);
        },
        [](EDLG) { robot::press_key(kEscapeKey); },
    });
    for (const int answer : {1, 2, 2, 2, 18}) EXPECT_EQ(TamsorModalDialogInt(kGallery), answer);
    EXPECT_EQ(TamsorModalDialogInt(kGallery), 0);  // nobody answers
    EXPECT_EQ(scripts.opened.size(), 7u);

    AlertRecorder alerts;
    EXPECT_FALSE(TamsorModalDialog(4711));
    ASSERT_EQ(alerts.alerts.size(), 1u);
    EXPECT_EQ(alerts.alerts[0].text, "Dialog 4711 is missing.");
}

TEST_F(Dialogs, return_answers_one_that_begins_with_a_button_and_escape_one_that_has_no_other) {
    constexpr int16_t kSynthesizer = 2332, kNotice = 10200;
    const DialogScripts scripts({[](EDLG) { robot::press_key(kReturnKey); },
                                 [](EDLG) { robot::press_key(kEscapeKey); },
                                 [](EDLG dialog) { dialog.window()->close(); }});
    for (const int16_t id : {kSynthesizer, kNotice, kNotice}) EXPECT_EQ(TamsorModalDialogInt(id), 1);
}

TEST_F(Dialogs, escape_still_closes_one_after_its_help) {
    constexpr int16_t kChoices = 20006;
    std::string page;
    address_opener = [&](const std::string& address) { return page = address, true; };
    const DialogScripts scripts({[](EDLG dialog) {
        const Rect cancel = GetDlgItem(dialog, 2)->bounds();  // its neighbour has no number
        robot::click(*dialog.form(), {cancel.right + cancel.width() / 2, cancel.top + 5});
        robot::press_key(kEscapeKey);
    }});
    EXPECT_EQ(TamsorModalDialogInt(kChoices), 2);
    EXPECT_THAT(page, testing::HasSubstr("help"));
    address_opener = {};
}

TEST_F(Dialogs, one_can_be_answered_by_a_double_click_on_a_choice) {
    const DialogProcedure end_then = [](EDLG dialog, unsigned message, intptr_t wParam, intptr_t lParam,
                                        void*) -> intptr_t {
        if (message != WM_COMMAND || command_notify(lParam) != kButtonClickedAgain) return 0;
        return TamsorEndDialogInt(dialog, IsRadioButtonChecked(dialog, int16_t(wParam)) ? int(wParam) : 0), 1;
    };
    const DialogScripts scripts({[](EDLG dialog) { robot::click(*GetDlgItem(dialog, 13), 0, 2); }});
    EXPECT_EQ(TamsorModalDialogInt(kGallery, end_then), 13);
}

TEST_F(Dialogs, numbers_are_read_from_what_a_person_types) {
    const EDLG dialog = TamsorModelessDialog(nullptr, kGallery);
    const struct {
        const char* text;
        int16_t small;
        uint16_t positive;
        int32_t large;
        double decimal;
    } cases[] = {
        {" 12 bars", 12, 12, 12, 12},
        {"-40000", INT16_MIN, 0, -40000, -40000},
        {"70000", INT16_MAX, INT16_MAX, 70000, 70000},
        {"99999999999", INT16_MAX, INT16_MAX, INT32_MAX, 99999999999.},
        {"-2.5in", -2, 0, -2, -2.5},
        {"", 0, 0, 0, 0},
        {"nan", 0, 0, 0, 0},
    };
    for (const auto& [text, small, positive, large, decimal] : cases) {
        SetDlgItemText(dialog, 5, text);
        EXPECT_EQ(GetDlgItemSignedShort(dialog, 5), small) << text;
        EXPECT_EQ(GetDlgItemUnsignedShort(dialog, 5), positive) << text;
        EXPECT_EQ(GetDlgItemSignedLong(dialog, 5), large) << text;
        EXPECT_EQ(GetDlgItemFloat(dialog, 5), decimal) << text;
    }
    SetDlgItemFloat(dialog, 5, 2.5, 2);
    EXPECT_EQ(GetDlgItemText(dialog, 5), "2.50");
    char cut[4];
    SetDlgItemText(dialog, 5, "Bär");
    EXPECT_EQ(GetDlgItemText(dialog, 5, cut, 3), 1);  // not half an ä
    EXPECT_STREQ(cut, "B");
    EndTamsorModelessDialog(dialog);
}

TEST_F(Dialogs, an_item_that_goes_hands_the_keys_on) {
    const EDLG dialog = TamsorModelessDialog(nullptr, kGallery);
    EXPECT_EQ(GetFocusItem(dialog), 4);
    DisableDlgControl(dialog, 4);
    EXPECT_EQ(GetFocusItem(dialog), 5);
    HideDlgControl(dialog, 5);
    EXPECT_EQ(GetFocusItem(dialog), 6);
    EXPECT_FALSE(SetDlgFocus(dialog, 5));

    constexpr int16_t kGroup = 8, kFirstPage = 11, kBehindGroup = 14;
    SetDlgFocus(dialog, kFirstPage), DisableDlgControl(dialog, kGroup);
    EXPECT_EQ(GetFocusItem(dialog), kBehindGroup);
    DisableDlgControl(dialog, 9), EnableDlgControl(dialog, kGroup);
    EXPECT_FALSE(IsDlgItemEnabled(dialog, 9));
    SetDlgFocus(dialog, kFirstPage), HideDlgControl(dialog, kGroup);
    EXPECT_EQ(GetFocusItem(dialog), kBehindGroup);
    EndTamsorModelessDialog(dialog);
}

TEST_F(Dialogs, one_that_refuses_to_let_the_keys_go_is_not_asked_when_it_is_cancelled) {
    const DialogProcedure strict = [](EDLG dialog, unsigned message, intptr_t wParam, intptr_t lParam,
                                      void* refusals) -> intptr_t {
        if (message != MAC_SPECIFIC) return GenericCallBack(dialog, message, wParam, lParam, nullptr);
        if (wParam == MC_MESSAGES_WANTED) return *reinterpret_cast<uint32_t*>(lParam) |= MC_MS_VALIDATION;
        if (wParam == MC_GET_DEFPUSHBUTTON) return 2;
        return wParam == MC_DONT_LOSE_FOCUS && high_word(lParam) == 4 ? ++*static_cast<int*>(refusals) : 0;
    };
    int refusals = 0;
    DialogScripts scripts({[](EDLG dialog) {
        EXPECT_TRUE(GetDlgItem(dialog, 2)->is_default() && !GetDlgItem(dialog, 1)->is_default());
        robot::press_key(kTabKey);
        robot::click(*GetDlgItem(dialog, 6));
        run_waiting();
        EXPECT_FALSE(SetDlgFocus(dialog, 0));
        EXPECT_EQ(GetFocusItem(dialog), 4);
        robot::press_key(kReturnKey);
    }});
    EXPECT_EQ(TamsorModalDialogInt(kGallery, strict, nullptr, &refusals), 2);
    EXPECT_EQ(refusals, 3);
}

TEST_F(Dialogs, one_stands_in_the_middle_of_its_parent_and_is_resized_only_where_something_grows) {
    Window parent(kFirstModeless, std::make_unique<View>());
    parent.set_frame({0, 0, 1000, 700});
    parent.show();
    for (const auto& [id, grows] : {std::pair<int16_t, bool>{kGallery, false}, {20006, true}}) {
        const EDLG dialog = TamsorModelessDialog(&parent, id);
        run_waiting();
        const Rect first = dialog.window()->frame();
        EXPECT_NEAR(first.left + first.right, parent.frame().left + parent.frame().right, 10);
        EXPECT_NEAR(first.top + first.bottom, parent.frame().top + parent.frame().bottom, 10);
        dialog.window()->set_frame(parent.frame());
        EXPECT_EQ(dialog.window()->frame().width() > first.width(), grows);

        SetDlgFont(dialog, Font(text_style().family(), 24));
        for (int turn = 0; turn < 5; ++turn) run_waiting();  // the news goes up one layout at a time
        EXPECT_GT(dialog.window()->frame().height(), first.height());
        EXPECT_TRUE(
            dialog.form()->picture().save(support::picture_path("dialog-large-" + std::to_string(id))));
        EndTamsorModelessDialog(dialog);
    }
}

TEST_F(Dialogs, keys_of_items_outlast_new_words_and_follow_items_that_take_turns) {
    constexpr int16_t kTranspose = 404, kWithinKey = 11, kChromatic = 12, kKeepNotes = 16;
    const EDLG dialog = TamsorModelessDialog(nullptr, kTranspose);
    HideDlgControl(dialog, kWithinKey);
    ShowDlgControl(dialog, kChromatic);
    SetDlgItemText(dialog, kKeepNotes, "Rests & notes");
    run_waiting();
    robot::press_key('I', kOption);
    run_waiting();
    EXPECT_EQ(GetFocusItem(dialog), kChromatic);
    robot::press_key('N', kOption);
    bool late = false;  // the toolkit shows the press for a moment
    Timer limit([&] { late = true; });
    limit.once(5000);
    run_until([&] { return late || IsCheckboxChecked(dialog, kKeepNotes); });
    EXPECT_FALSE(late);
    EXPECT_EQ(GetDlgItemText(dialog, kKeepNotes), "Rests & notes");
    EndTamsorModelessDialog(dialog);
}

TEST_F(Dialogs, as_a_palette_it_docks_and_only_hides_when_closed) {
    main.show();
    const EDLG dialog = TamsorModelessDialog(nullptr, 20005, nullptr, nullptr, 12);
    EXPECT_FALSE(dialog.window()->visible());
    dialog.window()->show();
    run_waiting();
    EXPECT_TRUE(main.save_picture(support::picture_path("dialog-as-palette")));
    robot::click(*GetDlgItem(dialog, 1));
    run_waiting();
    EXPECT_TRUE(IsCheckboxChecked(dialog, 1));
    dialog.window()->close();
    EXPECT_TRUE(dialog && !dialog.window()->visible());
    EndTamsorModelessDialog(dialog);
    EXPECT_FALSE(dialog);
}

TEST_F(Dialogs, menus_and_pages_of_a_dialog_are_its_own) {
    static std::vector<intptr_t> commands;
    commands.clear();
    const DialogProcedure procedure = [](EDLG, unsigned message, intptr_t wParam, intptr_t lParam, void*) {
        if (message == MAC_SPECIFIC && wParam == MC_ADJUSTMENUS)
            reinterpret_cast<Menu*>(lParam)->find(command("cut "))->enabled = false;
        if (message == WM_COMMAND && command_notify(lParam) == kItemHit) commands.push_back(wParam);
        return intptr_t(message == WM_INITDIALOG || (message == WM_COMMAND && wParam == command("bold")));
    };
    const EDLG dialog = TamsorModelessDialog(nullptr, 20003, procedure);
    robot::press_key('B', kCommand);
    run_waiting();
    EXPECT_THAT(commands, testing::ElementsAre(command("bold")));
    DialogCut(dialog);
    EXPECT_EQ(GetDlgItemText(dialog, 3), "");  // the first field was selected

    ASSERT_TRUE(TmxMac_AppendDialogItemList(dialog, 20005));
    run_waiting();
    EXPECT_TRUE(dialog.form()->picture().save(support::picture_path("dialog-with-page")));
    commands.clear();
    robot::click(*GetDlgItem(dialog, 4));
    run_waiting();
    EXPECT_THAT(commands, testing::ElementsAre(4));
    EXPECT_TRUE(IsCheckboxChecked(dialog, 4));
    TmxMac_ShortenDITL(dialog, 2);
    EXPECT_EQ(GetNumDlgItems(dialog), 3);
    EndTamsorModelessDialog(dialog);
}

// Whoever adds a dialog to the program finds its faults here.
TEST_F(Dialogs, every_file_makes_a_dialog_for_everybody) {
    for (const char* folder : {"resources/dialogs", "tests/dialogs/resources/dialogs"}) {
        if (!std::filesystem::exists(folder)) continue;
        for (const auto& file : std::filesystem::directory_iterator(folder)) {
            const std::string name = file.path().filename();
            const EDLG dialog = TamsorModelessDialog(nullptr, int16_t(std::stoi(name)));
            const Form* form = dialog.form();
            ASSERT_TRUE(form) << name;
            run_waiting();
            EXPECT_LE(form->width(), 1200) << name << " is too wide for a small screen";
            EXPECT_LE(form->height(), 720) << name << " is too high for a small screen";
            EXPECT_TRUE(dialog.form()->picture().save(
                support::picture_path("dialog-" + file.path().stem().string())));
            for (int16_t number = 1; number <= form->item_count(); ++number) {
                const Control* item = form->item(number);
                if (!item || item->kind() == ItemKind::line) continue;
                EXPECT_NE(item->name(), "") << name << ": item " << number << " has no words before it";
            }
            EndTamsorModelessDialog(dialog);
        }
    }
}
