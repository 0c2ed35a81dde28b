#pragma once

#include <gtest/gtest.h>

#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/records/tools.h"
#include "platform/geometry.h"
#include "support/program.h"
#include "support/score_text.h"

class MusicView;
struct STAFFSPEC;

// A score in the whole program, and a person who writes into it with simple entry.
class SimpleEntryTest : public testing::Test {
protected:
    using Preparation = std::function<void()>;
    static const std::map<std::string, TMXTOOLID> kButtons;

    // In the place of the one before, with the palettes as they are at first.
    void open(const std::string& text, const Preparation& prepare = {});
    static Preparation on_first_staff(std::function<void(STAFFSPEC&)> change);
    static MusicView& view();

    // "2:d5" is at the end of measure 2, where a treble clef has that pitch; "2.1:d5" in the column of its
    // first entry, "2.1<d5" before that. "2.1#", "2.1.", "2.1~" and "2.1^" are the entry's accidental, dots,
    // tie and tuplet. "2/" before any of them means the second staff.
    static std::optional<platform::Point> place(const std::string& word);
    static void press_button(TMXTOOLID tool, int clicks);
    // Words: a button alone, "+button" beside the others, a place to click, a key or a menu's code.
    void act(const std::string& script);

    // Without the line of the measures, the first clef and empty measures at the end.
    std::string music() const;
    // "staff/measure.entry:notes" for a selection, "caret staff/measure@quarters" while that shows.
    static std::string focus();

    struct Case {
        std::string before, script, after;
    };
    void expect_music(const std::vector<Case>& cases, const std::string& measures = "4/4 C | | |",
                      const Preparation& prepare = {});

    support::Program program;
    std::optional<support::Score> score;
};
