#pragma once

#include <gtest/gtest.h>

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "app/dialogs/answers.h"
#include "platform/geometry.h"
#include "platform/windows/menus.h"
#include "support/program.h"
#include "support/score_text.h"

class DocumentWindow;
class MusicView;

// A score in the whole program, and a person who selects music in it and chooses commands for that.
class RegionTest : public testing::Test {
protected:
    RegionTest();

    // In the place of the one before, with a linked part for the second staff.
    void write(const std::string& text, int pickup = 0);

    // In the lowest space, left of its first note.
    platform::Point at(int16_t staff, int16_t measure);
    void select(int16_t top, int16_t bottom, int16_t first, int16_t last);

    // Lets the person do something, and answers the name of the one step that it made; nothing when all
    // records stayed. Undo and redo must bring back each of them.
    std::string step(const std::function<void()>& act, std::vector<DialogScripts::Script> answers = {});
    // Of the menu bar, or else of a context menu.
    std::string choose(platform::Command code, std::vector<DialogScripts::Script> answers = {});

    support::Program program;
    DocumentWindow& window;
    MusicView& view;
    std::optional<support::Score> score;
};
