#include "platform/windows/alerts.h"

#include <gtest/gtest.h>

#include "support/support.h"

using platform::Alert;
using platform::AlertKind;
using platform::AlertRecorder;

namespace {

const Alert kSave{"Save the changes to “Quartet”?",
                  "Without saving, your last changes are lost.",
                  AlertKind::kCaution,
                  {{"Save", 6}, {"Cancel", 2}, {"Don’t Save", 7}},
                  6,
                  2};

}  // namespace

TEST(Alerts, nobody_waits_without_a_display) { EXPECT_EQ(platform::show_alert(kSave), 2); }

TEST(Alerts, the_innermost_recorder_answers_in_turn) {
    AlertRecorder outer({7});
    {
        AlertRecorder inner({2});
        EXPECT_EQ(platform::show_alert(kSave), 2);
        EXPECT_EQ(platform::show_alert(kSave), 6);
        ASSERT_EQ(inner.alerts.size(), 2u);
        EXPECT_EQ(inner.alerts[0].text, kSave.text);
    }
    EXPECT_EQ(platform::show_alert(kSave), 7);
    EXPECT_EQ(outer.alerts.size(), 1u);
}

TEST(Alerts, takes_its_picture) {
    EXPECT_TRUE(platform::save_alert_picture(kSave, support::picture_path("alert")));
}
