#pragma once

#include <cstdint>

#include "engine/records/staff_lists.h"
#include "engine/records/units.h"
#include "engine/records/view_kinds.h"

// Where tools work. Each view has its own; these are those of the view that has the focus.
struct ToolPlaces {
    int16_t lyricNumber = 1, lyricSyllable = 1;
    int16_t caretValue = 4, caretStaff = 1, caretMeasure = 1;
    ODU caretPosition;
};
inline ToolPlaces gToolPlaces;

// From the top of a scroll view to its first staff.
OVPU GetScrollViewFirstStaffDrop();
void SetScrollViewFirstStaffDrop(OVPU drop);
constexpr OVPU GetStudioViewOVPUMargin(bool vertical) { return OVPU(vertical ? 144 : 36); }

// The variables of the engine and the tools of which each view has a value of its own.
class MusicGlobalsRec {
public:
    MusicGlobalsRec() = default;
    ~MusicGlobalsRec();
    MusicGlobalsRec(const MusicGlobalsRec&) = delete;
    MusicGlobalsRec& operator=(const MusicGlobalsRec&) = delete;

    // In the place of those that are installed, which are archived. The view's page is the current one.
    void MusicGlobals_Install(TMXVIEW kind);
    void MusicGlobals_Archive();
    bool installed() const;

    OVPU first_staff_drop() const;
    uint16_t staff_list(TMXVIEW kind) const;

private:
    int16_t current_cell_ = -1;
    uint16_t scroll_list_ = kScoreStaves, studio_list_ = kStudioStaves;
    OVPU first_staff_drop_ = kOvpuPerInch;
    ToolPlaces tools_;
};
