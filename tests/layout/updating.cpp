#include <gtest/gtest.h>

#include <functional>
#include <random>

#include "engine/layout/pages/locks.h"
#include "engine/layout/spacing/spacing.h"
#include "engine/layout/update.h"
#include "engine/records/staff_lists.h"
#include "engine/records/tags.h"
#include "engine/score/entries/entry.h"
#include "engine/score/frames/cells.h"
#include "engine/score/frames/frame.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/measure_rests.h"
#include "engine/score/pages/pages.h"
#include "engine/score/pages/systems.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/score/time/time_signature.h"
#include "engine/store/current_document.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/arrays.h"
#include "engine/store/tables/measure_move.h"
#include "engine/store/undo/edits.h"
#include "engine/store/undo/undo_steps.h"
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
                std::to_string(system.distanceBetweenSystems) + " size " +
                std::to_string(system.GetStaffPerc(1)) + "/" + std::to_string(system.GetStaffPerc(2)) + "\n";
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
        switch (number(0, 22)) {
            case 0:
                return undo();
            case 1:
                return redo();
            case 2:
                return insert_measure();
            case 3:
                return delete_measure();
            case 4:
                return change_measure("system break", [](MSPEC& m) { m.flags2 ^= kSystemBreak; });
            case 5:
                return change_measure("page break", [](MSPEC& m) { m.flags3 ^= kPageBreak; });
            case 6:
                return change_key();
            case 7:
                return lock();
            case 8:
                return move_system();
            case 9:
                return change_clef();
            case 10:
                return change_measure("metre",
                                      [&](MSPEC& m) { m.SetTimeSig(TIMESIG::of(number(2, 12), ODU(1024))); });
            case 11:
                return change_measure("barline",
                                      [&](MSPEC& m) { m.SetBarline(number(0, 1), Barline(number(0, 5))); });
            case 12:
                return change_measure("repeat", [&](MSPEC& m) {
                    m.SetHasForwardRepeatBar(number(0, 1));
                    m.SetHasBackwardRepeatBar(number(0, 1));
                });
            case 13:
                return change_measure("long rest", [&](MSPEC& m) {
                    MULTIMEASREST rest(DefaultMultiMeasRest);
                    rest.endMeasure = int16_t(std::min(m.measure + number(2, 6), CountMeasures() + 1));
                    rest.Save(m.measure);
                });
            case 14:
                return change_measure("split points", [&](MSPEC& m) {
                    const int16_t places[] = {1024, 2048, 3072};
                    SaveArrayToOthers(kSplitPointsTag, uint16_t(m.measure), 0, places, sizeof places);
                    m.flags1 |= kHasSplitPoints;
                    m.width = int16_t(number(400, 3000));
                });
            case 15:
                return change_measure("staff size", [&](MSPEC& m) {
                    SetStaffPerc(FindSystem(m.measure), int16_t(number(1, 2)), int16_t(number(2, 6) * 25));
                });
            case 16:
                return insert_music();
            case 17:
                return delete_music();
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
    // All that lies behind moves along, as when a person does it. Long rests are moved by others.
    std::string insert_music() {
        Edit edit(1);
        delete_long_rests();
        const MeasureMove move{any_measure(), int16_t(number(1, 3))};
        MSPEC model(any_measure());
        model.set_positioning(kPositionNew);
        MoveMeasures(move);
        for (int16_t m = move.first; m < move.first + move.by; ++m) MSPEC(m, model).SaveMSPEC();
        edit.end();
        return "insert music before " + std::to_string(move.first);
    }
    std::string delete_music() {
        if (CountMeasures() < 5) return "nothing";
        Edit edit(1);
        delete_long_rests();
        const MeasureMove move{any_measure(), int16_t(-number(1, 3))};
        MoveMeasures(move);
        edit.end();
        return "delete music from " + std::to_string(move.first);
    }
    static void delete_long_rests() {
        for (int16_t m = 0; MULTIMEASREST::Sweep(m);) MULTIMEASREST::Delete(m);
    }
    std::string change_measure(const char* what, const std::function<void(MSPEC&)>& change) {
        Edit edit(1);
        const StCurrentPart part(int16_t(number(0, 1)));  // most is the score's, too
        MSPEC measure(any_measure());
        change(measure);
        measure.SaveMSPEC();
        edit.end();
        return what + (" " + std::to_string(measure.measure));
    }
    std::string change_clef() {
        return change_measure("clef", [&](const MSPEC& m) {
            const auto staff = int16_t(number(1, 2));
            GFHOLD cell(staff, m.measure);
            cell.clef = int16_t(number(0, 4));
            cell.SaveGFHOLD(staff, m.measure);
        });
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
        for (int step = 0; step < 60; ++step) {
            for (int unseen = step % 3; unseen >= 0; --unseen) steps += editor.step() + "\n";
            EnsureLayout(kScoreStaves, 1);
            const std::string incremental = layout_text();
            Force_UpdateLayout(false);
            ASSERT_EQ(layout_text(), incremental) << "twice; seed " << seed << "\n" << steps;
            if (step % 2) continue;  // laying out anew forgets what was measured
            UpdateLayout_RecalcMeasures();
            ASSERT_EQ(layout_text(), incremental) << "seed " << seed << "\n" << steps;
        }
    }
}

// Without automatic updates lines keep their measures, and are stretched as a whole layout would do it.
TEST(Updating, ByHandLinesStillMeetTheMargin) {
    const support::Drawing device(1, 1);
    const support::Score score(long_score(14) + "\nbreak 14");
    ApplyAutomaticSpacing(1, 14, 0);
    recalc(kScoreStaves);
    const int16_t last = FindSystem(14);
    SetStaffPerc(1, 1, 150);
    SetStaffPerc(last, 1, 75);
    RecalcGlobals.autoUpdate = 0;
    EnsureLayout(kScoreStaves, 1);
    const std::string by_hand = layout_text();
    RecalcGlobals.autoUpdate = 1;
    recalc(kScoreStaves);
    EXPECT_EQ(by_hand, layout_text());
    EXPECT_EQ(SSPEC(last).GetHorzStretch(), 10000);  // a lone last measure isn't pulled over the page
}

}  // namespace
