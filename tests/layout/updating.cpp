#include <gtest/gtest.h>

#include <random>

#include "engine/layout/locks.h"
#include "engine/layout/spacing.h"
#include "engine/layout/update.h"
#include "engine/records/staff_lists.h"
#include "engine/records/tags.h"
#include "engine/score/entry.h"
#include "engine/score/frame.h"
#include "engine/score/measure.h"
#include "engine/score/pages.h"
#include "engine/score/staff_slots.h"
#include "engine/score/systems.h"
#include "engine/store/edits.h"
#include "engine/store/option_variables.h"
#include "engine/store/undo_steps.h"
#include "support/drawing.h"
#include "support/score_text.h"
#include "support/support.h"

namespace {

// Systems and pages as they are stored, one a line.
std::string layout_text() {
    std::string text;
    SSPEC system;
    for (int16_t s = 1; system.Load(s); ++s)
        text += "system " + std::to_string(s) + ": " + std::to_string(system.startMeasure) + "-" +
                std::to_string(system.endMeasure) + " " + std::to_string(system.GetHorzStretch()) + " left " +
                std::to_string(system.leftMargin) + " distance " +
                std::to_string(system.distanceBetweenSystems) + "\n";
    for (int16_t page = 0; PAGESPEC::SweepPageSpec(page);)
        text += "page " + std::to_string(page) + ": " + std::to_string(PAGESPEC(page).firstSystem) + "\n";
    return text;
}

std::string long_score(int measures) {
    std::string metres = "4/4 D", treble = "treble:", bass = "bass:";
    for (int m = 0; m < measures; ++m) {
        metres += m ? " |" : "";
        treble += m % 3 ? " 8d5 8e5 8f#5 8g5 4a5 4b5 |" : " 16d5 16e5 16f#5 16g5 4a5 2b5 |";
        bass += m % 4 ? " 2d3 2a2 |" : " 1d3 |";
    }
    return metres + "\n" + treble + "\n" + bass;
}

class Editor {
public:
    explicit Editor(uint32_t seed) : random_(seed) {}

    std::string step() {
        switch (number(0, 12)) {
            case 0:
                return undo();
            case 1:
                return redo();
            case 2:
                return insert_measure();
            case 3:
                return delete_measure();
            case 4:
                return toggle(&MSPEC::flags2, kSystemBreak, "system break");
            case 5:
                return toggle(&MSPEC::flags3, kPageBreak, "page break");
            case 6:
                return change_key();
            case 7:
                return lock();
            case 8:
                return move_system();
            default:
                return change_note();
        }
    }

private:
    int number(int low, int high) { return std::uniform_int_distribution(low, high)(random_); }
    int16_t any_measure() { return int16_t(number(1, CountMeasures())); }

    static std::string undo() { return "undo " + std::to_string(UndoOrvenaEdit()); }
    static std::string redo() { return "redo " + std::to_string(RedoOrvenaEdit()); }
    std::string insert_measure() {
        Edit edit(1);
        const int16_t before = any_measure();
        MSPEC(any_measure()).InsertMSPEC(before);
        edit.end();
        return "insert before " + std::to_string(before);
    }
    std::string delete_measure() {
        if (CountMeasures() < 5) return "nothing";
        Edit edit(1);
        const int16_t measure = any_measure();
        MSPEC::Delete(measure);
        edit.end();
        return "delete " + std::to_string(measure);
    }
    std::string toggle(uint16_t MeasSpecData::*word, uint16_t bit, const char* what) {
        Edit edit(1);
        MSPEC measure(any_measure());
        measure.*word ^= bit;
        measure.SaveMSPEC();
        edit.end();
        return what + (" " + std::to_string(measure.measure));
    }
    std::string change_key() {
        Edit edit(1);
        const int16_t first = any_measure();
        const auto key = uint16_t(number(0, 7));
        for (int16_t m = first; m <= std::min<int>(first + number(0, 20), CountMeasures()); ++m) {
            MSPEC measure(m);
            measure.key = key;
            measure.SaveMSPEC();
        }
        edit.end();
        return "key from " + std::to_string(first);
    }
    std::string lock() {
        Edit edit(1);
        const int16_t first = any_measure();
        FREEZMEAS lock;
        lock.endMeasure = int16_t(first + number(0, 7));
        if (!FREEZMEAS::Delete(first)) lock.Save(first);
        edit.end();
        return "lock " + std::to_string(first);
    }
    std::string move_system() {
        Edit edit(1);
        SSPEC system(FindSystem(any_measure()));
        system.leftMargin = int16_t(number(0, 500));
        system.distanceBetweenSystems = int16_t(-number(0, 300));
        system.Save();
        edit.end();
        return "system " + std::to_string(system.systemNumber);
    }
    std::string change_note() {
        Edit edit(1);
        const int16_t m = any_measure();
        TGRAF frame;
        if (frame.fetch_GHFRAME(int16_t(number(1, 2)), m, 0) && frame.CountEntries()) {
            HENTRY entry(frame.entry(int16_t(number(0, frame.CountEntries() - 1)))->entnum);
            entry.duration = entry.duration == 512 ? int16_t(256) : int16_t(512);
            entry.SaveEntry();
        }
        ApplyAutomaticSpacing(m);
        edit.end();
        return "note in " + std::to_string(m);
    }

    std::mt19937 random_;
};

// Whatever happened before, systems and pages are those of laying out everything anew.
TEST(Updating, AfterAnyEditsTheLayoutIsThatOfAllTheMusic) {
    const support::Drawing device(1, 1);
    const auto end = std::chrono::steady_clock::now() + support::soak_time();
    for (uint32_t seed = 1; seed < 3 || std::chrono::steady_clock::now() < end; ++seed) {
        const support::Score score(long_score(60));
        Editor editor(seed);
        std::string steps;
        for (int step = 0; step < 100; ++step) {
            steps += editor.step() + "\n";
            EnsureLayout(kScoreStaves, 1);
            const std::string incremental = layout_text();
            Force_UpdateLayout(false);
            ASSERT_EQ(layout_text(), incremental) << "twice; seed " << seed << "\n" << steps;
            UpdateLayout_RecalcMeasures();
            ASSERT_EQ(layout_text(), incremental) << "seed " << seed << "\n" << steps;
        }
    }
}

}  // namespace
