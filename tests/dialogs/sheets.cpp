#include "app/dialogs/answers.h"
#include "app/dialogs/items/popups.h"
#include "app/dialogs/sheet.h"
#include "dialogs/desk.h"
#include "platform/event.h"
#include "platform/robot.h"
#include "platform/windows/windows.h"

using namespace platform;

namespace {

constexpr int16_t kWithTabs = 20010, kWithList = 20011, kWizard = 20012;
constexpr int16_t kOk = 1, kSelector = 3, kApply = 4;
constexpr int16_t kField = 2, kPopup = 5;  // of pages

class Page : public KCTmxPropertyPage {
public:
    Page(int16_t id, int wizard_buttons) : KCTmxPropertyPage(id), wizard_buttons_(wizard_buttons) {}

    bool OnInitDialog() override {
        SetDlgItemText(kField, kept);
        for (const int16_t radio : {3, 4}) SetDlgItemRadioGroupNum(radio, 1);
        TamsorPopupAppendString(dialog(), at(kPopup), "Usual");
        sheet()->SetWizardButtons(wizard_buttons_);
        return true;
    }
    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override {
        if (item == kField && notify == kItemHit) SetModified();
        return 0;
    }
    bool OnKillActive() override { return kept = GetDlgItemText(kField), true; }
    bool OnQueryCancel() override { return !std::exchange(refuses_cancel, false); }
    void OnOK() override { accepted += WasShown() ? "(" + GetDlgItemText(kField) + ")" : "-"; }

    std::string kept, accepted;
    bool refuses_cancel = false;

private:
    int wizard_buttons_;
};

struct Sheet : KCTmxPropertySheet {
    explicit Sheet(int16_t id) : KCTmxPropertySheet(id) {
        for (Page* page : {&staves, &notes, &rests}) AddPage(page);
    }
    std::string accepted() const { return staves.accepted + notes.accepted + rests.accepted; }

    Page staves{20013, kWizardNext}, notes{20014, kWizardBack | kWizardNext},
        rests{20015, kWizardBack | kWizardFinish};
};

using Sheets = Desk;

TEST_F(Sheets, each_page_keeps_its_own_items_behind_the_others) {
    Sheet sheet(kWithTabs);
    DialogScripts scripts({[&](EDLG dialog) {
        robot::press_key(kTabKey);
        robot::type(U"Oboe");
        save_in_light_and_dark(dialog, "sheet-tabs");
        robot::press_key(kTabKey, kShift);
        robot::press_key(kRightKey);
        robot::press_key(kTabKey);
        robot::type(U"75");
        run_waiting();
        ASSERT_EQ(sheet.GetActivePage(), &sheet.notes);
        robot::click(*sheet.notes.GetDlgItem(4));
        robot::click(*sheet.GetDlgItem(kApply));
        run_waiting();
        EXPECT_EQ(sheet.accepted(), "(Oboe)(75)-");
        EXPECT_FALSE(IsDlgItemEnabled(dialog, kApply));
        EXPECT_EQ(sheet.staves.WhichRadioIsChecked(3, 0), 3);
        EXPECT_EQ(sheet.notes.WhichRadioIsChecked(3, 0), 4);

        const Rect tabs = sheet.GetDlgItem(kSelector)->bounds();
        robot::click(*dialog.form(), {tabs.left + 10, tabs.top + 10});
        run_waiting();
        ASSERT_EQ(sheet.GetActivePage(), &sheet.staves);
        EXPECT_EQ(GetTamsorPopupItemCount(dialog, sheet.staves.at(kPopup)), 1) << "it is set up anew";
        sheet.staves.accepted = sheet.notes.accepted = sheet.rests.accepted = "";
        robot::press_key(kReturnKey);
    }});
    EXPECT_EQ(sheet.DoModal(), 1);
    EXPECT_EQ(sheet.accepted(), "(Oboe)(75)-");
}

TEST_F(Sheets, a_cancel_that_the_page_refuses_keeps_the_sheet_open) {
    Sheet sheet(kWithList);
    sheet.SetListMode();
    sheet.notes.refuses_cancel = true;
    DialogScripts scripts({[&](EDLG dialog) {
        robot::press_key(kDownKey);
        robot::press_key(kDownKey);
        robot::press_key(kEscapeKey);
        save_in_light_and_dark(dialog, "sheet-list");
        ASSERT_EQ(sheet.dialog(), dialog);
        robot::press_key(kEscapeKey);
    }});
    EXPECT_EQ(sheet.DoModal(), 0);
    EXPECT_EQ(sheet.accepted(), "");
}

TEST_F(Sheets, a_wizard_goes_back_and_forth_and_finishes_each_page_once) {
    Sheet sheet(kWizard);
    sheet.SetWizardMode(true);
    DialogScripts scripts({[&](EDLG dialog) {
        EXPECT_FALSE(IsDlgItemEnabled(dialog, kSelector));
        robot::type(U"a");
        robot::press_key(kReturnKey);
        robot::click(*sheet.GetDlgItem(kSelector));
        robot::press_key(kReturnKey);
        robot::type(U"b");
        robot::press_key(kReturnKey);
        save_in_light_and_dark(dialog, "sheet-wizard");
        EXPECT_EQ(dialog.window()->title(), "Rests (3 of 3)");
        EXPECT_EQ(sheet.GetDlgItemText(kOk), "Finish");
        robot::press_key(kReturnKey);
    }});
    EXPECT_EQ(sheet.DoModal(), 1);
    EXPECT_EQ(sheet.accepted(), "(a)(b)()");
}

}  // namespace
