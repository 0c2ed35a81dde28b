// The dialogs for pages, systems, stems and strings.

#include <gmock/gmock.h>

#include "app/dialogs/answers.h"
#include "app/dialogs/dialog.h"
#include "app/settings/pages/layout_option_dialogs.h"
#include "app/settings/pages/page_margins_dialog.h"
#include "app/settings/pages/page_size_dialog.h"
#include "app/settings/pages/system_margins_dialog.h"
#include "app/settings/staves/stem_settings_dialog.h"
#include "app/shell/documents/document.h"
#include "engine/layout/update.h"
#include "engine/score/pages/pages.h"
#include "engine/score/pitch/string_channels.h"
#include "engine/store/options/option_variables.h"
#include "engine/utility/message_box.h"
#include "platform/controls/form.h"
#include "platform/drawing/images.h"
#include "platform/robot.h"
#include "platform/windows/alerts.h"
#include "platform/windows/menus.h"
#include "support/program.h"
#include "support/support.h"

namespace {

class LayoutDialogs : public testing::Test {
protected:
    LayoutDialogs() { Document::OpenDocument({}, kNewFromDefaults), Force_UpdateLayout(false); }

    static void picture(EDLG dialog, const std::string& name) {
        dialog.form()->picture().save(support::picture_path("layout-dialog-" + name));
    }
    static DialogScripts::Script then_ok(const std::string& name, const DialogScripts::Script& script) {
        return [=](EDLG dialog) { script(dialog), picture(dialog, name), press(dialog, 1); };
    }
    static bool run(KCTamsorDialog&& dialog, const std::string& name, const DialogScripts::Script& script) {
        const DialogScripts scripts({then_ok(name, script)});
        return dialog.DoModal();
    }
    static void type(EDLG dialog, int16_t item, std::u32string_view text) {
        SetDlgItemBlank(dialog, item), SetDlgFocus(dialog, item), platform::robot::type(text);
        platform::run_waiting();
    }

    support::Program program;
};

TEST_F(LayoutDialogs, StringChannelsAreLimitedAndKeptWhileTheMapIsOff) {
    const DialogScripts scripts(
        {then_ok("strings",
                 [](EDLG dialog) {
                     press(dialog, 61);
                     type(dialog, 5, U"0"), type(dialog, 6, U"200"), type(dialog, 16, U"3");
                     EXPECT_EQ(GetDlgItemText(dialog, 5), "1");
                     EXPECT_EQ(GetDlgItemText(dialog, 6), "128");
                     EXPECT_THAT(GetDlgItemText(dialog, 4), testing::EndsWith(" 12"));
                 }),
         then_ok("strings-off", [](EDLG dialog) { type(dialog, 16, U"9"), press(dialog, 61); })});
    for (const bool used : {true, false}) {
        program.choose(platform::command("tMIc"));
        EXPECT_EQ(std::tuple(GetUseTabMidiChannels(), GetMidiStringChannel(2), GetMidiStringChannel(12)),
                  std::tuple(used, 127, 2));
    }
}

TEST_F(LayoutDialogs, StemOffsetsSurviveAChangeOfUnit) {
    STAFFSPEC_BASE staff, expected;
    staff.stemSettings |= kStemsForcedUp | kStemsForcedDown;
    expected.stemEndOffsetUp = staff.stemEndOffsetUp = 640;
    KCStemSettingsDlg stems;
    stems.Init(staff);
    EXPECT_TRUE(run(std::move(stems), "stems", [](EDLG dialog) {
        press(dialog, 36), press(dialog, 12), type(dialog, 14, U"24e");
        SetTamsorPopupByIndex(dialog, 21, kUnitSpaces), SendDlgMessage(dialog, WM_COMMAND, 21, 0);
        EXPECT_EQ(GetDlgItemText(dialog, 14), "1");
    }));
    stems.GetStemSettings(staff);
    expected.stemSettings |= kStemsUseStartOffsets | kStemsStartAtStaff;
    expected.stemStartOffsetDown = 24 * 64;
    EXPECT_TRUE(staff == expected);
}

TEST_F(LayoutDialogs, PageMarginsAreOneStepAndMustLeaveRoom) {
    const platform::AlertRecorder recorder;
    const PAGESPEC before(1);
    const PAGEFORMAT format = uPageFormat;
    KCPgLayoutEditPageMargins margins;
    const EDLG dialog = margins.DoModeless();
    platform::run_waiting();
    press(dialog, 11), type(dialog, 5, U"20in"), press(dialog, 1);
    EXPECT_EQ(recorder.alerts.size(), 1u);
    EXPECT_EQ(PAGESPEC(1).leftMargin, before.leftMargin);

    type(dialog, 5, U"2in"), type(dialog, 4, U"-1in"), press(dialog, 1);
    picture(dialog, "page-margins");
    EXPECT_EQ(std::tuple(PAGESPEC(1).leftMargin, PAGESPEC(1).topMargin, uPageFormat.rightPage.left),
              std::tuple(576, 0, 576));
    EXPECT_EQ(uPageFormat.leftPage, format.leftPage);
    program.choose(platform::command("undo"));
    SendDlgMessage(dialog, WM_ACTIVATE, 1, 0);
    EXPECT_EQ(GetDlgItemUserLong(dialog, 5), OVPU(before.leftMargin));
    press(dialog, 2);
    EXPECT_EQ(PAGESPEC(1).leftMargin, before.leftMargin);
    EXPECT_EQ(uPageFormat, format);
}

TEST_F(LayoutDialogs, SizesAndSystemMarginsGoToTheCaller) {
    KCPgLayoutEditPageSize size({{"Letter", 2448, 3168}, {"Legal", 2448, 4032}}, 1, 2448, 3168);
    run(std::move(size), "page-size", [](EDLG dialog) {
        type(dialog, 17, U"5in");
        EXPECT_EQ(GetTamsorPopupIndex(dialog, 16), 3);
        SetTamsorPopupByIndex(dialog, 16, 2), SendDlgMessage(dialog, WM_COMMAND, 16, 0), press(dialog, 5);
    });
    EXPECT_EQ(std::tuple(size.width, size.height, size.first_page, size.mode),
              std::tuple(OVPU(4032), OVPU(2448), 2, kAlternatePages));

    KCPageLayoutEditSysMargins margins;
    run(std::move(margins), "system-margins",
        [](EDLG dialog) { type(dialog, 6, U"1in"), type(dialog, 15, U"2"), type(dialog, 14, U"3"); });
    EXPECT_EQ(std::tuple(margins.right, margins.left, AdjustSysStart, AdjustSysEnd),
              std::tuple(std::optional(OVPU(-288)), std::optional<OVPU>(), 3, 3));
}

TEST_F(LayoutDialogs, OptionsAreGatheredWithinTheirLimits) {
    const platform::AlertRecorder recorder({kNoButtonAnswer, kYesAnswer});
    run(KCSpaceSystemsEvenly(), "spacing", [](EDLG dialog) {
        type(dialog, 13, U"150"), press(dialog, 9), type(dialog, 12, U"1"), press(dialog, 1);
    });
    EXPECT_EQ(recorder.alerts.size(), 2u);
    EXPECT_EQ(std::tuple(KCSpaceSystemsEvenly::m_nPercentFull, KCSpaceSystemsEvenly::m_nNbrSystemsPerPage),
              std::tuple(100, 2));
    run(KCSSOptimizeDlg(), "optimizing", [](EDLG dialog) { type(dialog, 10, U"0"), press(dialog, 5); });
    EXPECT_EQ(std::tuple(KCSSOptimizeDlg::m_bChangeWholeDoc, KCSSOptimizeDlg::m_nStartSys,
                         KCSSOptimizeDlg::m_nEndSys),
              std::tuple(false, 1, kThroughTheLast));
    run(KCInsertSystems(), "inserting", [](EDLG dialog) { type(dialog, 4, U"6"); });
    EXPECT_EQ(KCInsertSystems::m_nNumMeasPerSys, 6);
    EXPECT_TRUE(run(KCPageAttributes(), "attributes", [](EDLG dialog) { press(dialog, 3); }));
}

}  // namespace
