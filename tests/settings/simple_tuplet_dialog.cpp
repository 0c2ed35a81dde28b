#include "app/settings/tuplet_dialog.h"

#include <gtest/gtest.h>

#include "app/dialogs/answers.h"
#include "app/dialogs/items/popups.h"
#include "engine/score/entries/tuplets.h"
#include "platform/controls/form.h"
#include "platform/drawing/images.h"
#include "platform/event_loop.h"
#include "platform/windows/alerts.h"
#include "support/program.h"
#include "support/support.h"

TEST(TupletDialog, RefusesZeroAndKeepsADurationThatItDoesNotList) {
    const support::Program program;
    TUPLETDEF tuplet(TupletData{.symbolicNum = 3, .symbolicDur = 512, .refNum = 2, .refDur = 8192});
    platform::AlertRecorder alerts;
    const DialogScripts scripts({[](EDLG dialog) {
        platform::run_waiting();
        dialog.form()->picture().save(support::picture_path("tuplet-dialog"));
        EXPECT_EQ(GetTamsorPopupString(dialog, 7), "Eighths");
        SetDlgItemText(dialog, 6, "5"), SetDlgItemText(dialog, 8, "0");
        SetTamsorPopupByIndex(dialog, 7, 10);
        press(dialog, 10), press(dialog, 1);
        SetDlgItemText(dialog, 8, "4"), press(dialog, 1);
    }});
    KCSimpleTupletDialog dialog;
    dialog.Init(&tuplet);
    ASSERT_TRUE(dialog.DoModal());
    EXPECT_EQ(alerts.alerts.size(), 1u);
    EXPECT_EQ(tuplet, (TupletData{.symbolicNum = 5, .symbolicDur = 256, .refNum = 4, .refDur = 8192}));
    EXPECT_TRUE(dialog.SaveAsDefault());
}
