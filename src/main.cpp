#include <cstdlib>
#include <exception>

#include "app/shell/start_up.h"
#include "platform/alerts.h"
#include "platform/application.h"
#include "platform/texts.h"

int main(int argc, char** argv) {
    platform::Application application(argc, argv);
    int status = EXIT_FAILURE;
    try {
        InitApp();
        status = application.run();
    } catch (const std::exception& error) {
        platform::show_alert(platform::alert(999, {error.what()}));
    }
    ExitApp();
    return status;
}
