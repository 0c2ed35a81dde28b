#pragma once

#include <gmock/gmock.h>

#include <functional>
#include <string>

#include "app/shell/documents/document.h"
#include "platform/clock_thread.h"
#include "platform/windows/alerts.h"
#include "platform/windows/menus.h"
#include "support/program.h"
#include "support/sound_server.h"

// The bundle rightly drops a note that is half a second late, as when its output takes so long to open. So
// one that isn't heard is struck again, but only if the machine was seen to be busy meanwhile.
inline bool sounds(support::Recording& recording, const std::function<void()>& strike) {
    constexpr int kTries = 5, kPatienceMs = 3000, kLooksWhenIdle = 1200;  // a look takes 2 ms
    EXPECT_TRUE(recording.falls_silent());
    for (int tries = 0, looks = 0; tries < kTries && looks < kLooksWhenIdle; ++tries) {
        strike();
        looks = 0;
        for (const int64_t end = platform::monotonic_ms() + kPatienceMs; platform::monotonic_ms() < end;
             ++looks)
            if (!recording.next_sound(1, 0).samples.empty()) return true;
    }
    return false;
}

class Hearing : public testing::Test {
protected:
    void open_score() {
        Document::OpenDocument({}, kNewFromDefaultFile);
        program.choose(platform::command("ToSE"));
    }
    int key_after(const std::string& keys, support::Recording& recording) {
        return sounds(recording, [&] { program.type(keys); }) ? recording.next_key(120) : 0;
    }

    support::SoundServer server;
    platform::AlertRecorder alerts;
    support::Program program;
};
