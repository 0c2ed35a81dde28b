#include "support/program.h"

#include <cstdlib>
#include <filesystem>

#include "app/shell/menu_bar.h"
#include "app/shell/preferences.h"
#include "app/shell/program_options.h"
#include "app/shell/start_up.h"
#include "platform/event_loop.h"
#include "platform/main_window.h"
#include "platform/robot.h"
#include "support/support.h"

namespace support {

namespace {

// The test program's main() has made them its own.
void empty_folders() {
    for (const platform::FilePath& folder : {platform::settings_folder(), platform::data_folder()})
        std::filesystem::remove_all(folder);
}

void start() {
    InitApp();
    platform::run_waiting();
}

void end() {
    platform::run_waiting();
    ExitApp();
    platform::run_waiting();
}

}  // namespace

Program::Program() : home_(platform::temporary_folder() / "home") {
    std::filesystem::create_directories(home_);
    setenv("HOME", home_.c_str(), 1);
    empty_folders();
    start();
    NewWindowViewPercent = 100;  // until a restart: most of a page is in sight
}

Program::~Program() {
    end();
    empty_folders();
    std::filesystem::remove_all(home_);
    InitProgramOptions();  // the next test finds the factory settings
}

void Program::restart(const std::function<void()>& meanwhile) {
    end();
    if (meanwhile) meanwhile();
    start();
}

void Program::choose(int32_t command) {
    platform::robot::choose_command(command);
    platform::run_waiting();
}

void Program::press(uint16_t key, uint16_t modifiers) {
    platform::robot::press_key(key, modifiers);
    platform::run_waiting();
}

std::string Program::state_of(int32_t command) {
    AdjustMenuBar();
    const platform::MenuItem* item = platform::menu_item(command);
    if (!item || item->hidden) return "hidden";
    return !item->enabled ? "dim" : item->checked ? "checked" : "enabled";
}

void Program::picture(const std::string& name) {
    platform::run_waiting();
    platform::MainWindow::the()->save_picture(picture_path(name));
}

}  // namespace support
