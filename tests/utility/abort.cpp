#include "engine/utility/abort.h"

#include <gtest/gtest.h>

#include <chrono>
#include <thread>

#include "platform/event.h"
#include "platform/event_loop.h"
#include "platform/robot.h"
#include "platform/windows/main_window.h"
#include "platform/windows/view.h"
#include "platform/windows/windows.h"

using namespace platform;

TEST(Abort, a_person_stops_long_work_with_keys) {
    struct Sheet : View {
        bool key(const Event&) override { return ++keys; }
        int keys = 0;
    };
    MainWindow main;
    auto content = std::make_unique<Sheet>();
    Sheet& sheet = *content;
    Window window(kDocumentWindow, std::move(content));
    main.show();
    window.show();
    run_waiting();

    const struct {
        uint16_t key, modifiers;
        bool stops;
    } cases[] = {{'A', 0, false}, {'.', 0, false}, {'.', kCommand, true}, {kEscapeKey, 0, true}};
    for (const auto& [key, modifiers, stops] : cases) {
        std::this_thread::sleep_for(std::chrono::milliseconds(220));  // it looks five times a second
        robot::press_key(key, modifiers);
        EXPECT_EQ(abortEDIT(kAbortByKeys), stops) << key;
        robot::press_key(kEscapeKey);
        EXPECT_FALSE(abortEDIT(kAbortByKeys));  // too soon to look again
        run_waiting([](const Event&) { return true; });
    }
    EXPECT_EQ(sheet.keys, 0);
}
