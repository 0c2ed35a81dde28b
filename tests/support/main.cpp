#include <gmock/gmock.h>

#include "platform/application.h"

// Every test program runs inside an application object: fonts, pictures and windows need one.
int main(int argc, char** argv) {
    platform::Application application(argc, argv);
    testing::InitGoogleMock(&argc, argv);
    return RUN_ALL_TESTS();
}
