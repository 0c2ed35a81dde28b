#include <cstdlib>
#include <exception>

#include "platform/alerts.h"
#include "platform/application.h"
#include "platform/event_loop.h"
#include "platform/main_window.h"
#include "platform/menus.h"
#include "platform/texts.h"

namespace {

int run(platform::Application& application) {
    platform::MainWindow window;
    platform::add_to_menu_bar(601);
    platform::set_menu_handlers({[](platform::Command command) {
                                     if (command == platform::command("quit")) platform::quit();
                                 },
                                 {}});
    window.show();
    return application.run();
}

}  // namespace

int main(int argc, char** argv) {
    platform::Application application(argc, argv);
    try {
        return run(application);
    } catch (const std::exception& error) {
        platform::show_alert(platform::alert(999, {error.what()}));
        return EXIT_FAILURE;
    }
}
