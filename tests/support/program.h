#pragma once

#include <cstdint>
#include <functional>
#include <string>

#include "platform/files/files.h"

namespace support {

// The whole program inside a test, for as long as this lives: main window, menus, tools and palettes, with
// factory settings and folders of its own. No document is open at first. One at a time, as often as you like.
class Program {
public:
    Program();
    ~Program();
    Program(const Program&) = delete;
    Program& operator=(const Program&) = delete;

    // Ends it, without saving anything, and starts it again in the same folders.
    void restart(const std::function<void()>& meanwhile = {});

    // An empty folder for the test's files.
    const platform::FilePath& home() const { return home_; }

    // Chooses the item in the menu bar as a person does, and lets all happen that follows from it.
    void choose(int32_t command);
    // A key, to whoever has the keys; codes as in platform/event.h.
    void press(uint16_t key, uint16_t modifiers = 0);
    // Keys with blanks between them, as in "C Shift+Left Del". #5 is the keypad's.
    void type(const std::string& keys);

    // How the item of a command stands in the menu bar now: "hidden", "dim", "enabled" or "checked".
    std::string state_of(int32_t command);

    // Writes the main window into build/check/pictures.
    void picture(const std::string& name);

private:
    platform::FilePath home_;
};

// Takes Shift+, Alt+ and Ctrl+ from the front of a word.
uint16_t take_modifiers(std::string& word);
// The code of a key as Program::type names it; 0 for any other word.
uint16_t key_named(const std::string& word);

}  // namespace support
