#include <gmock/gmock.h>

#include <cstdlib>
#include <string_view>

#include "engine/utility/texts/local_forms.h"
#include "platform/application.h"
#include "platform/files/files.h"
#include "support/judge.h"
#include "support/no_devices.h"
#include "support/score_picture.h"

// Every test program runs inside an application object: fonts, pictures and windows need one.
int main(int argc, char** argv) {
    // Settings, data, logs and caches of the tests are not those of the person who runs them.
    for (const char* place : {"XDG_CONFIG_HOME", "XDG_DATA_HOME", "XDG_STATE_HOME", "XDG_CACHE_HOME"}) {
        setenv(place, (platform::temporary_folder() / place).c_str(), 1);
    }
    support::hide_devices();
    PaperIsA4 = false;  // in each country
    platform::Application application(argc, argv);
    if (argc > 1 && argv[1] == std::string_view("draw")) return support::draw_command(argc, argv);
    if (argc > 1 && argv[1] == std::string_view("judge")) return support::judge_command(argc, argv);
    testing::InitGoogleMock(&argc, argv);
    return RUN_ALL_TESTS();
}
