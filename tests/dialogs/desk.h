#pragma once

#include <gmock/gmock.h>

#include "app/dialogs/handle.h"
#include "platform/controls/form.h"
#include "platform/drawing/images.h"
#include "platform/event_loop.h"
#include "platform/files/resources.h"
#include "platform/windows/look.h"
#include "platform/windows/main_window.h"
#include "support/support.h"

// The dialogs of the tests, and the main window that dialogs need.
struct Desk : testing::Test {
    platform::AddedResources resources{support::pack_resources("tests/dialogs/resources")};
    platform::MainWindow main;
};

inline void save_in_light_and_dark(EDLG dialog, const std::string& name) {
    for (const bool dark : {true, false}) {
        platform::set_dark(dark);
        platform::run_waiting();
        EXPECT_TRUE(dialog.form()->picture().save(support::picture_path(name + (dark ? "-dark" : "-light"))));
    }
}
