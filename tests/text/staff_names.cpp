#include "engine/text/staff_names.h"

#include <gtest/gtest.h>

#include "engine/graphics/fonts/default_fonts.h"
#include "engine/records/staff_lists.h"
#include "engine/score/asks.h"
#include "engine/score/staves/staff.h"
#include "engine/score/staves/staff_flags.h"
#include "support/score_text.h"

TEST(StaffNames, ReadBackAsTheyWereTyped) {
    const support::Score score("4/4 C\ntreble:\nbass:");
    SetupTamsorFonts();
    STAFFSPEC staff(2);
    // The second byte of タ is that of a caret.
    staff.fullNameBlock = int16_t(CreateStaffName("Flöte ^size(9) ギター", true));
    staff.abbrevNameBlock = int16_t(CreateStaffName("", false));
    staff.staffOptions |= kStaffIsHidden;
    staff.SaveStaffSpec(2);

    EXPECT_EQ(GetStaffNameBySlot(kScoreStaves, 1), "[Staff 1]");
    EXPECT_EQ(GetStaffNameBySlot(kScoreStaves, 2), "Flöte ^size(9) ギター (hidden)");
    EXPECT_EQ(GetStaffNameBySlot(kScoreStaves, 2, {.full = false}), "[Staff 2] (hidden)");
    EXPECT_EQ(GetStaffNameBySlot(kScoreStaves, 2, {.full = false, .or_default = false}), "");
}
