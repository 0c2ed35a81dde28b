#include "app/settings/bracket_dialog.h"

#include <gmock/gmock.h>

#include "app/dialogs/answers.h"
#include "app/dialogs/focus.h"
#include "app/dialogs/items/items.h"
#include "app/dialogs/items/typed_items.h"
#include "platform/controls/form.h"
#include "platform/drawing/images.h"
#include "support/program.h"
#include "support/support.h"

namespace {

enum Item : int16_t { kOK = 1, kThickLineButton = 5, kTop = 13, kNumber = 18, kAdd = 20, kDelete = 21 };

TEST(BracketDialog, EditsAListAndKeepsAKindThatItLacks) {
    support::Program program;
    BRACKSPEC brackets[] = {{kBracket7, 1, 2, 3, 4}, {kThinBracket}, {}};
    const DialogScripts scripts({[&](EDLG dialog) {
                                     SetDlgItemUserShort(dialog, kTop, 24);
                                     press(dialog, kAdd), press(dialog, kAdd);
                                     SetDlgFocus(dialog, kNumber);
                                     program.type("Up");
                                     EXPECT_EQ(GetDlgItemText(dialog, kNumber), "2");
                                     dialog.form()->picture().save(support::picture_path("bracket-dialog"));
                                     press(dialog, kDelete), press(dialog, kThickLineButton),
                                         press(dialog, kOK);
                                 },
                                 [&](EDLG dialog) {
                                     for (int i = 0; i < 3; ++i) press(dialog, kDelete);
                                     EXPECT_EQ(GetDlgItemText(dialog, kNumber), "");
                                     press(dialog, kOK);
                                 },
                                 [&](EDLG dialog) { press(dialog, kOK); }});
    const auto kinds = [&] { return std::tuple(brackets[0].kind, brackets[1].kind, brackets[2].kind); };
    EXPECT_TRUE(BracketDialog(nullptr, brackets));
    EXPECT_EQ(kinds(), std::tuple(kBracket7, kThickLine, kNoBracket));
    EXPECT_EQ(std::tuple(brackets[0].top, brackets[0].reserved, brackets[1].horz), std::tuple(24, 4, -12));
    BracketDialog(nullptr, brackets);
    EXPECT_EQ(kinds(), std::tuple(kNoBracket, kNoBracket, kNoBracket));
    BracketDialog(nullptr, brackets);
    EXPECT_EQ(kinds(), std::tuple(kPianoBrace, kNoBracket, kNoBracket));
}

}  // namespace
