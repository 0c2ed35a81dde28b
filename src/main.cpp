#include "platform/application.h"
#include "platform/event_loop.h"
#include "platform/main_window.h"
#include "platform/menus.h"

int main(int argc, char** argv) {
    platform::Application application(argc, argv);
    platform::MainWindow window;
    platform::add_to_menu_bar(601);
    platform::set_command_handler([](platform::Command command) {
        if (command == platform::command("quit")) platform::quit();
    });
    window.show();
    return application.run();
}
