#pragma once

#include "engine/layout/passes/measure_pass.h"
#include "engine/reports/cell.h"
#include "engine/reports/filing.h"

struct MusicPlace;

// While it lives, drawing has the scale of a staff in its system.
class StaffScale {
public:
    StaffScale(const SSYSINFO& system, const ShownStaff& staff);
    // A place or length of the system, in the units of the staff.
    OVPU own(OVPU v) const { return percent_ == 100 ? v : scaled(v, 100, percent_); }

private:
    SAVEFONT font_;
    ESCALING scaling_;
    int16_t percent_;
};

// One staff in one measure, while it is drawn, measured or searched: the scale, the left edge of the music
// and the top line are its own as long as this lives. All its places are in the units of the staff.
//
//     for (const ShownStaff& staff : ShownStaves(system, pass.measure)) {
//         const CellPass cell(system, staff, pass);
//         frames.PrepTgrafsForDrawing(..., cell.music_place());
class CellPass : public StaffScale {
public:
    CellPass(const SSYSINFO& system, const ShownStaff& staff, const MEASUREPASS& pass);
    ~CellPass();

    const SSYSINFO& system;
    const MEASUREPASS& pass;
    const STAFFSPEC& definition;
    const int16_t staff, slot, markSlot;
    const OVPU barlineX, left, right;
    const OVPU musicLeft, musicRight;  // within the separations
    const OVPU reference, top;         // heights: the reference position and the top line
    IMTREPORT* const report;           // null when the system files nothing

    OVPU middle_line() const { return (top + definition.GetStaffBottomOVPU(reference)) / 2; }
    // A stored horizontal offset, as the system stretches it.
    OVPU stretched(OVPU offset) const { return own(scaled(offset, pass.stretch, 10000)); }
    MusicPlace music_place() const;
    OVPU x_of(ODU time) const;
    // Whether a time lies in the shown piece of a split measure.
    bool shows(ODU time) const;

    // Unless nothing was drawn.
    template <class Report>
    void file(const Report& drawn) const {
        if (report && !IsEmpty(drawn.bounds)) report->attached.AddItem(drawn);
    }

private:
    OVPU music_left_before_, top_before_;
};

// Null when the system files nothing, or doesn't show it.
IMTREPORT* FindCell(const SSYSINFO& system, int16_t staff, int16_t measure);
