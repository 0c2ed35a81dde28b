#include <gtest/gtest.h>

#include "app/dialogs/answers.h"
#include "app/dialogs/items/items.h"
#include "engine/files/asks.h"
#include "engine/files/conversion.h"
#include "engine/utility/files/file_object.h"
#include "platform/controls/form.h"
#include "platform/drawing/images.h"
#include "platform/event_loop.h"
#include "platform/windows/main_window.h"
#include "support/support.h"

namespace {

TEST(OldDocuments, AreCheckedAsThePersonWants) {
    platform::MainWindow main;
    const ORVENAFILE file("/music/Sonata in D.tqs");
    struct {
        int16_t button;
        bool always;
        R6_WARNING answer, setting;
    } const cases[] = {
        {1, false, kCheckOldFiles, kAskAboutOldFiles},
        {2, false, kLeaveOldFiles, kAskAboutOldFiles},
        {2, true, kLeaveOldFiles, kLeaveOldFiles},
        {1, true, kCheckOldFiles, kCheckOldFiles},
    };
    for (const auto& c : cases) {
        SetShowR6WarningMessage(kAskAboutOldFiles);
        DialogScripts scripts({[&](EDLG dialog) {
            EXPECT_EQ(GetDlgItemText(dialog, 5), "Sonata in D.tqs");
            platform::run_waiting();
            dialog.form()->picture().save(support::picture_path("check-old-document"));
            if (c.always) press(dialog, 4);
            press(dialog, c.button);
        }});
        EXPECT_EQ(AskWhetherToCheck(file), c.answer);
        EXPECT_EQ(GetShowR6WarningMessage(), c.setting);
    }
    SetShowR6WarningMessage(kAskAboutOldFiles);
}

}  // namespace
