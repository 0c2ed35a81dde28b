#pragma once

#include <cstdint>
#include <vector>

#include "engine/reports/cell.h"
#include "engine/score/time/time_range.h"
#include "engine/store/current_document.h"
#include "platform/geometry.h"

class EPage;
namespace platform {
class Canvas;
}

// While one lives, kTemporaryStaves holds one staff. Those within it are for the same staff. The document
// doesn't count as changed by it.
class StStaffAlone {
public:
    explicit StStaffAlone(int16_t staff);
    ~StStaffAlone();
    StStaffAlone(const StStaffAlone&) = delete;
    StStaffAlone& operator=(const StStaffAlone&) = delete;

private:
    inline static int depth_ = 0;
    const EDIRTYFLAG dirty_before_ = GetCurrentOrvenaDocumentDirtyFlag();
};

// The current layer of a staff, drawn in a pane from a measure on, and where its music lies there. Places
// count in dots of the pane; all that is drawn below takes its x from here.
class MusicStrip {
public:
    struct Wanted {
        int16_t staff = 0, measure = 1;
        bool one_measure = false;  // else as many as there is room for
        double width = 0, height = 0;
    };
    struct Measure {
        IMTRACKER cell;
        double left = 0, right = 0;
        double dots_per_ovpu = 0;
    };
    struct Note {
        int32_t entry = 0;
        int16_t id = 0, measure = 0, in_chord = 0;
        ODU start, length;
        int16_t key = 0;  // of MIDI
        platform::Point head;
    };

    void LayOut(const Wanted& wanted);
    void Paint(platform::Canvas& canvas) const;

    int16_t staff() const { return wanted_.staff; }
    const std::vector<Measure>& measures() const { return measures_; }
    const std::vector<Note>& notes() const { return notes_; }
    double XOf(const Measure& measure, ODU position) const;
    double XOf(int16_t measure, ODU position) const;
    // The nearest time; behind the last measure its end.
    MEASPOINT TimeAt(double x) const;

private:
    void Draw(platform::Canvas& canvas, EPage& page) const;
    void AddNotes(const IMTREPORT& report);

    Wanted wanted_;
    double top_ = 0;
    std::vector<Measure> measures_;
    std::vector<Note> notes_;
};
