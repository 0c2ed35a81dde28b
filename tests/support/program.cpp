#include "support/program.h"

#include <cstdlib>
#include <filesystem>
#include <map>
#include <sstream>
#include <stdexcept>

#include "app/shell/commands/menu_bar.h"
#include "app/shell/life/preferences.h"
#include "app/shell/life/program_options.h"
#include "app/shell/life/start_up.h"
#include "app/shell/palettes/dialog_dock.h"
#include "platform/event.h"
#include "platform/event_loop.h"
#include "platform/robot.h"
#include "platform/windows/main_window.h"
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
    DialogDock::greets = false;  // the music has all the room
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

void Program::type(const std::string& keys) {
    std::istringstream words(keys);
    for (std::string word; words >> word;) {
        const uint16_t modifiers = take_modifiers(word), key = key_named(word);
        if (!key) throw std::invalid_argument("No such key: " + word);
        press(key, modifiers);
    }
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

uint16_t take_modifiers(std::string& word) {
    using namespace platform;
    for (const auto& [name, bit] :
         {std::pair<std::string, uint16_t>{"Ctrl+", kCommand}, {"Alt+", kOption}, {"Shift+", kShift}})
        if (word.starts_with(name)) return bit | take_modifiers(word.erase(0, name.size()));
    return 0;
}

uint16_t key_named(const std::string& word) {
    using namespace platform;
    static const std::map<std::string, uint16_t> kNamed = {{"Left", kLeftKey},
                                                           {"Right", kRightKey},
                                                           {"Up", kUpKey},
                                                           {"Down", kDownKey},
                                                           {"Return", kReturnKey},
                                                           {"Esc", kEscapeKey},
                                                           {"Del", kDeleteKey},
                                                           {"Tab", kTabKey},
                                                           {"Home", kHomeKey},
                                                           {"End", kEndKey},
                                                           {"Backspace", kBackspaceKey}};
    if (word.size() == 1) return uint16_t(word[0]);
    if (word.size() == 2 && word[0] == '#') return uint16_t(kKeypad0Key + word[1] - '0');
    return kNamed.contains(word) ? kNamed.at(word) : 0;
}

}  // namespace support
