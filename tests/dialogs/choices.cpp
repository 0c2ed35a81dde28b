#include <array>

#include "app/dialogs/answers.h"
#include "app/dialogs/context_menu.h"
#include "app/dialogs/dialog.h"
#include "app/dialogs/dialog_class.h"
#include "app/dialogs/items/item_fonts.h"
#include "app/dialogs/items/item_lists.h"
#include "app/dialogs/items/list_boxes.h"
#include "app/dialogs/items/long_text.h"
#include "app/dialogs/items/patch_group.h"
#include "app/dialogs/items/popup_classes.h"
#include "app/dialogs/items/spin_control.h"
#include "app/dialogs/items/tree.h"
#include "app/dialogs/timers.h"
#include "dialogs/desk.h"
#include "platform/drawing/fonts.h"
#include "platform/event.h"
#include "platform/robot.h"
#include "platform/web.h"

using namespace platform;
using testing::ElementsAre;

namespace {

enum Item : int16_t {
    kUnit = 3,
    kUnitName,
    kVerse,
    kSpinner,
    kVolume,
    kPlace,
    kFile = 12,
    kList,
    kTable,
    kTree
};

class PartsTable : public KCEditableTable {
    int InitialColumnCount() const override { return 3; }
    ColumnType GetColumnType(int column) const override {
        return ColumnType(std::array{kTextColumn, kCheckColumn, kPaintedColumn}[column]);
    }
    void SetInitialTitles() override {
        SetColumnTitleText(0, "Name");
        SetInitialColumn(1, "Print", kJustifyLeft, 50);
        SetInitialColumn(2, "Sign", kJustifyCentre, 50);
    }
    void SetInitialCells() override {
        for (const char* name : {"Flute", "Oboe", "Horn"}) SetCellText({GetRowCount(), 0}, name, true);
        SetCellCheckbox({0, 1}, true);
        SetCellObject({1, 2}, std::make_unique<CellPictID>(20001));
    }
};

class ChoicesDialog : public KCTamsorDialog {
public:
    ChoicesDialog() : KCTamsorDialog(20006) {}

    bool OnInitDialog() override {
        InitTamsorPopup(dialog(), kUnit, kUnitName);
        verse.Init(dialog(), kSpinner, 1, 3, 1);
        SetDlgItemSignedLong(kVerse, 1);
        SetDlgItemFullPath(dialog(), kFile,
                           "/home/anna/Music/Scores/Chamber Music/Winds/Quintet in E flat.mus");
        list = KCListBox(dialog(), kList, {.multiple = true, .sorted = true});
        for (const char* name : {"Violin", "Bass", "alto", "Cello", "Harp", "Tuba", "Viola", "Piano"})
            list.AddListBoxText(name);
        table.OnInitDialog(dialog(), kTable);
        tree.OnInitDialog(dialog(), kTree);
        const KCTreeControlItem scales = tree.InsertItemAtEnd({}, "Scales", 10, true, false);
        tree.InsertItemAtEnd(scales, "Major", 11, false, true);
        tree.InsertItemAtEnd(scales, "Minor", 12, false, true);
        tree.InsertItemAtEnd({}, "Rhythms", 20, true, false);
        return true;
    }

    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override {
        if (notify < kGotFocus)
            log += std::to_string(item) + (notify ? "/" + std::to_string(notify) : "") + " ";
        return 1;
    }

    intptr_t OnMSG(unsigned message, intptr_t wParam, intptr_t lParam) override {
        if (verse.ProcessMessage(message, wParam, lParam))
            return SetDlgItemSignedLong(kVerse, verse.GetValue()), 1;
        if (message == WM_HSCROLL) log += "scroll " + std::to_string(wParam) + " ";
        if (message == WM_TIMER) ++ticks;
        return 0;
    }

    USpinControl verse;
    KCListBox list;
    PartsTable table;
    KCTreeControl tree;
    std::string log;
    int ticks = 0;
};

struct Choices : Desk {
    Choices() { run_waiting(); }

    // What the dialog was told since the last time.
    std::string told() {
        run_waiting();
        return std::exchange(dialog.log, "");
    }
    void keys(std::initializer_list<uint16_t> codes) {
        for (const uint16_t code : codes) robot::press_key(code);
    }
    // Shares of the item's width and height.
    void click(int16_t item, double across, double down, uint16_t modifiers = 0, int clicks = 1) {
        const Rect rect = dialog.GetDlgItem(item)->bounds();
        robot::click(*handle.form(), {rect.left + across * rect.width(), rect.top + down * rect.height()},
                     modifiers, clicks);
    }

    ChoicesDialog dialog;
    const EDLG handle = dialog.DoModeless();
};

TEST_F(Choices, looks) {
    dialog.list.ListBoxSelItemRange(1, 2, true);
    dialog.table.SetSelection(1);
    dialog.tree.SetSelection(2, false, true);
    save_in_light_and_dark(handle, "dialog-choices");
    EXPECT_EQ(told(), "") << "only what a person does is told";
    EXPECT_THAT(dialog.GetDlgItemText(kFile), testing::MatchesRegex("/home/.*….*flat.mus"));
}

TEST_F(Choices, popups_spinners_sliders_and_scroll_bars_answer_keys_and_mouse) {
    keys({kDownKey, kDownKey});  // over the line
    EXPECT_EQ(told(), "3 3 ");
    EXPECT_EQ(dialog.GetDlgItemText(kUnitName), "Points");
    keys({kSpaceKey, kUpKey, kReturnKey});
    EXPECT_EQ(told(), "3/7 3 ");
    ASSERT_TRUE(handle) << "Return belongs to the open list";
    EXPECT_EQ(GetTamsorPopupIndex(handle, kUnit), 2);

    keys({kTabKey, kTabKey, kUpKey, kUpKey, kUpKey});
    told();
    EXPECT_EQ(dialog.GetDlgItemText(kVerse), "3");
    click(kSpinner, 0.5, 0.75);
    keys({kTabKey, kRightKey});
    click(kPlace, 0.7, 0.5);
    EXPECT_EQ(told(), "7 scroll 3 ");
    EXPECT_EQ(dialog.GetDlgItemText(kVerse), "2");
    EXPECT_EQ(GetDlgControlValue(handle, kVolume), 41);
    EXPECT_EQ(GetScrollPos(dialog.GetDlgItem(kPlace)), 0) << "the dialog hasn't moved it";
}

TEST_F(Choices, dials_follow_the_mouse_swatches_take_colours_and_both_are_copied) {
    constexpr int16_t kPan = 16, kColour = 17;
    for (const auto& [across, down, value] :
         {std::tuple{0.5, 0.0, 60}, {0.0, 0.5, 20}, {0.4, 0.95, 0}, {0.6, 0.95, 120}}) {
        click(kPan, across, down);
        EXPECT_EQ(told(), "16 ");
        EXPECT_NEAR(GetDlgControlValue(handle, kPan), value, 1);
    }
    keys({kLeftKey});
    const Color orange{0xF0, 0x80, 0x10};
    robot::drop_color(*dialog.GetDlgItem(kColour), orange);
    EXPECT_EQ(told(), "16 17 ");

    EXPECT_EQ(DuplicateControl(dialog.GetDlgItem(kList), handle), 0);
    EXPECT_EQ(GetDlgControlValue(handle, DuplicateControl(dialog.GetDlgItem(kPan), handle)), 119);
    EXPECT_EQ(GetDlgItemColor(handle, DuplicateControl(dialog.GetDlgItem(kColour), handle)), orange);
    const double height = dialog.GetDlgItem(kVerse)->bounds().height();
    SetDlgItemFont(handle, kVerse, Font(text_style().family(), 30, kBold));
    EXPECT_EQ(told(), "");
    EXPECT_GT(dialog.GetDlgItem(kVerse)->bounds().height(), height);
    save_in_light_and_dark(handle, "dialog-copies");
}

TEST_F(Choices, a_press_on_a_swatch_asks_for_a_colour) {
    constexpr int16_t kColour = 17;
    for (const auto& [last_key, news] : {std::pair{kEscapeKey, ""}, {kReturnKey, "17 "}}) {
        robot::click(*dialog.GetDlgItem(kColour));
        run_waiting();
        robot::press_key('H', kOption);  // the field for hexadecimal digits
        robot::press_key('A', kCommand);
        robot::type(U"#f08010");
        keys({last_key});
        EXPECT_EQ(told(), news);
        ASSERT_TRUE(handle) << "the keys were the chooser's";
    }
    EXPECT_EQ(GetDlgItemColor(handle, kColour), (Color{0xF0, 0x80, 0x10}));
}

TEST_F(Choices, values_of_a_popup_go_with_their_entries) {
    UPopupEditMenu popup;
    popup.Init(handle, kUnit, kUnitName);
    popup.Clear();
    EXPECT_EQ(popup.GetIndex(), 0);
    for (const auto& [text, value] : {std::pair{"c", 3}, {"b", 1}, {"A", 2}, {"7 beats", 4}})
        popup.Add(text, value);
    popup.SetEnabled(3, false);
    popup.Sort(1, UPopupValueMenu::kByText);
    EXPECT_FALSE(IsTamsorPopupItemEnabled(handle, kUnit, 2));
    EXPECT_TRUE(SetTamsorPopupByValue(handle, kUnit, 7));
    EXPECT_EQ(popup.GetData(), 4);
    popup.DeleteItem(1);
    EXPECT_TRUE(popup.SetByValue(3));
    EXPECT_FALSE(popup.SetByValue(4));
    EXPECT_EQ(dialog.GetDlgItemText(kUnitName), "c");
    AppendSeparator(handle, kUnit);
    popup.Add("none", 0);
    EXPECT_TRUE(popup.SetByValue(0));
    EXPECT_EQ(popup.GetString(), "none") << "a line stands for no number";

    SetTamsorPopupItemStyle(handle, kUnit, 2, kBoldEntry | kUnderlinedEntry);
    EXPECT_EQ(GetTamsorPopupItemStyle(handle, kUnit, 2), kBoldEntry | kUnderlinedEntry);
    SetTamsorPopupMultItem(handle, kUnit, 2, true);
    EXPECT_EQ(GetTamsorPopupNextMultSel(handle, kUnit, 0), 2);
    TamsorPopupClear(handle, kUnit, 3);
    EXPECT_EQ(popup.GetIndex(), 2);
}

TEST_F(Choices, lists_select_and_deselect) {
    KCListBox& list = dialog.list;
    EXPECT_EQ(GetListBoxString(handle, kList, 1) + GetListBoxString(handle, kList, 7), "Celloalto");
    dialog.SetDlgFocus(kList);
    keys({kDownKey});
    click(kList, 0.5, 2.5 / 6, kShift);
    EXPECT_EQ(told(), "13 13 ");
    list.ListBoxSelItemRange(1, 1, false);
    list.ListBoxSelItemRange(5, 3, true);
    EXPECT_THAT(list.GetListBoxSelItems(), ElementsAre(0, 2));

    list.SetListBoxItemData(2, INTPTR_MAX);
    ListBoxAddString(handle, kList, 0, "Flute");
    EXPECT_EQ(list.GetListBoxItemData(3), INTPTR_MAX);
    click(kList, 0.5, 4.5 / 6, 0, 2);
    EXPECT_EQ(told(), "13 13/2 ");

    InitListBox(handle, kList);
    list.SetListBoxSelection(8);
    EXPECT_EQ(ListBoxVisibleCells(handle, kList).end, 9);
    list.ListBoxDelete(8, 5);
    EXPECT_THAT(list.GetListBoxSelItems(), ElementsAre());

    list.ListBoxDelete(2, 6);
    list.SetListBoxSelection(0);
    click(kList, 0.5, 0.5 / 6, kCommand);
    click(kList, 0.5, 0.9);
    EXPECT_EQ(told(), "") << "a person can't take a single selection away";
    EXPECT_THAT(list.GetListBoxSelItems(), ElementsAre(0));
}

TEST_F(Choices, cells_of_a_table_are_typed_in_and_outlive_the_dialog) {
    PartsTable& table = dialog.table;
    table.MoveEdit(1);
    robot::type(U"Tuba");
    keys({kTabKey, kBackspaceKey, kTabKey});  // an empty text is refused; from the last row to the first
    robot::type(U"Fife");
    keys({kReturnKey, kDownKey, kSpaceKey});
    EXPECT_EQ(told(), "14 ");
    ASSERT_TRUE(handle) << "Return only ends the typing";
    table.MoveEdit(2);
    robot::type(U"x");
    keys({kEscapeKey});
    click(kTable, 0.95, 2.5 / 6);
    keys({kF2Key});  // the row's first cell that can be typed in
    robot::type(U"Bass Tuba");
    keys({kReturnKey});
    told();
    ASSERT_TRUE(handle);

    click(kTable, 0.72, 1.5 / 6);  // its check box
    robot::type(U"ho");
    told();
    EXPECT_EQ(table.GetSelection(), 2);

    const std::array<int64_t, 2> block{-1, INT64_MAX};
    table.SetCellUserData({2, 0}, &block, sizeof block);
    dialog.EndModeless();
    EXPECT_EQ(table.GetCellText({0, 0}) + table.GetCellText({1, 0}) + table.GetCellText({2, 0}),
              "FifeBass TubaHorn");
    EXPECT_TRUE(table.GetCellCheckbox({1, 1}));
    EXPECT_TRUE(std::ranges::equal(table.GetCellUserData({2, 0}), std::as_bytes(std::span(block))));
}

TEST_F(Choices, a_tree_opens_and_keeps_its_data_when_rows_go) {
    KCTreeControl& tree = dialog.tree;
    tree.SetSelection(2, true);
    EXPECT_EQ(tree.GetSelection(), 0) << "the nearest row in sight";
    dialog.SetDlgFocus(kTree);
    keys({kRightKey, kDownKey, kDownKey});
    EXPECT_EQ(told(), "15 15 ");
    EXPECT_EQ(tree.GetSelectedItem(), (KCTreeControlItem{0, 2}));
    EXPECT_EQ(tree.GetNextItem(tree.ItemAt(0), false), (KCTreeControlItem{-1, 3}));
    EXPECT_FALSE(tree.GetNextItem(tree.ItemAt(2), false));
    tree.DeleteRow(0);
    EXPECT_EQ(tree.ItemAt(1), (KCTreeControlItem{-1, 1}));
    EXPECT_EQ(tree.GetItemData(tree.ItemAt(1)), 12);
}

TEST_F(Choices, a_dialog_paints_rows_itself_and_hears_of_clicks_when_it_asks) {
    static std::vector<int> painted, heard;
    const DialogProcedure procedure = [](EDLG, unsigned message, intptr_t wParam, intptr_t lParam,
                                         void*) -> intptr_t {
        if (message == MAC_SPECIFIC && wParam == MC_MESSAGES_WANTED)
            return *reinterpret_cast<uint32_t*>(lParam) |= MC_MS_PARENTNOTIFY;
        if (message == WM_PARENTNOTIFY || (message == WM_COMMAND && wParam == kList))
            heard.push_back(message);
        if (message != WM_DRAWITEM) return 0;
        const auto& order = *reinterpret_cast<DRAWITEMSTRUCT*>(lParam);
        if (order.selected) painted = {order.row, order.rect.top.value, order.rect.bottom.value};
        return 1;
    };
    painted = heard = {};
    const EDLG own = TamsorModelessDialog(nullptr, 20006, procedure);
    InitListBox(own, kList, {.owner_draw = true});
    ListBoxAdd(own, kList, 0, 9);
    SetListBoxRowHeight(own, kList, 40);
    run_waiting();
    robot::click(*GetDlgItem(own, kList));
    run_waiting();
    own.form()->picture();
    EXPECT_THAT(heard, ElementsAre(WM_PARENTNOTIFY, WM_COMMAND));
    EXPECT_THAT(painted, ElementsAre(1, 40, 80));
    EndTamsorModelessDialog(own);
}

TEST_F(Choices, a_timer_ends_with_its_window) {
    EXPECT_EQ(SetTimer(handle, 7, 1), 7);
    EXPECT_EQ(SetTimer(handle, 8, 1), 0);
    run_until([&] { return dialog.ticks >= 3; });
    dialog.EndModeless();
    const int before = dialog.ticks;
    const EDLG next = dialog.DoModeless();
    bool waited = false;
    Timer wait([&] { waited = true; });
    wait.once(20);
    run_until([&] { return waited; });
    EXPECT_EQ(dialog.ticks, before);
    EXPECT_FALSE(KillTimer(next));
}

TEST_F(Choices, a_context_menu_is_a_copy_for_one_click) {
    UTamsorContextMenu menu;
    EXPECT_FALSE(menu.ITamsorContextMenu(handle.window(), {}, 4711));
    ASSERT_TRUE(menu.ITamsorContextMenu(handle.window(), {}, 20004));
    menu.DisableItem(command("bold"));
    menu.DeleteItem(-(20004 << 16 | 1));
    EXPECT_EQ(menu.AppendString(command("more"), "More"), 3);
    robot::choose_command(command("bold"));
    EXPECT_EQ(menu.DoTamsorContextMenu(), UTamsorContextMenu::kNothingChosen);
    robot::choose_command(command("more"));
    EXPECT_EQ(menu.DoTamsorContextMenu(), command("more"));

    std::string opened;
    address_opener = [&](const std::string& address) { return opened = address, true; };
    robot::choose_command(command("help"));
    EXPECT_EQ(menu.DoTamsorContextMenu(), UTamsorContextMenu::kNothingChosen);
    address_opener = {};
    EXPECT_THAT(opened, testing::EndsWith("texts.htm"));
    EXPECT_TRUE(platform::menu(20004)->find(command("sall")));
}

TEST_F(Desk, the_items_of_a_patch_keep_in_step) {
    const EDLG dialog = TamsorModelessDialog(nullptr, 20007);
    UMidiPatchGroup group;
    group.Init(
        dialog,
        {.type = 3, .msb = 4, .lsb = 6, .program = 7, .lsb_caption = 5, .general_midi = 8, .device = 9});
    group.SetTmxPatch({kBankMSBOnly, 40, 5, 6});
    group.EnableDlgItems();
    EXPECT_EQ(group.GetTmxPatch(), TMX_PATCH(kBankMSBOnly, 40, 5, 0));
    EXPECT_TRUE(IsDlgItemEnabled(dialog, 4) && !IsDlgItemEnabled(dialog, 6) && !IsDlgItemVisible(dialog, 9));
    EXPECT_EQ(GetTamsorPopupIndex(dialog, 8), 129);

    SetTamsorPopupByIndex(dialog, 8, 74);
    EXPECT_TRUE(group.OnWM_COMMAND(8, kItemHit));
    EXPECT_EQ(group.GetTmxPatch(), TMX_PATCH(kProgramOnly, 73));
    SetDlgItemText(dialog, 7, "41");
    group.OnWM_COMMAND(7, kItemHit);
    EXPECT_EQ(GetTamsorPopupString(dialog, 8), "41. Violin");
    EndTamsorModelessDialog(dialog);
}

TEST_F(Desk, a_long_text_is_only_read) {
    DialogScripts scripts({[](EDLG dialog) {
        robot::type(U"x");
        run_waiting();
        EXPECT_EQ(GetDlgItemText(dialog, 4), "one\ntwo");
        robot::press_key(kReturnKey);
    }});
    EXPECT_TRUE(KCScrollingTextDialog("Report", "one\ntwo").RunDialog());
}

TEST_F(Desk, an_answer_with_ctrl_holds_for_the_dialogs_that_follow_at_once) {
    DialogScripts scripts({[](EDLG) { robot::press_key(kReturnKey, kCommand); }});
    EXPECT_EQ(TamsorModalDialogInt(20007), 1);
    EXPECT_EQ(TamsorModalDialogInt(20001), 1);
    run_waiting();
    EXPECT_EQ(TamsorModalDialogInt(20001), 0);
}

}  // namespace
