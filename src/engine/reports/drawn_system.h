#pragma once

#include "engine/containers/list.h"
#include "engine/records/drawing.h"
#include "engine/records/units.h"
#include "engine/reports/page_reports.h"
#include "engine/score/staves/group_barlines.h"
#include "engine/score/staves/staff.h"
#include "engine/score/staves/staff_slots.h"

class EPage;

// Systems have the numbers of their records; scroll and studio view show one, kScrollSystem, that has none.

// A system as it was drawn. Its places are like those of its cells, at the scale of the system.
struct SSYSTRACKER {
    int16_t system = 0;
    uint16_t staffList = 0;                    // it was drawn with
    int16_t firstMeasure = 0, endMeasure = 0;  // end: the first one after it
    OVPU top;                                  // the page offset of its cells
    OVPU left;                                 // the opening barline
    OVPU origin;                               // x of the first cell
    OVPU width;                                // from left to the last barline
    int32_t systemScale = 10000, stretch = 10000;
    // Of split measures, in their stored widths: where the first one goes on, and the last one is cut. 0:
    // whole.
    OVPU firstFrom, lastUpTo;

    OVPU right() const { return left + width; }
    bool ContainsMeasure(int16_t measure) const { return firstMeasure <= measure && measure < endMeasure; }
    bool operator==(const SSYSTRACKER&) const = default;
};

// One staff of it.
struct IMTSTAFFINFO {
    INSTUSED record;
    STAFFSPEC definition;   // in force at the first measure
    StaffName_Object name;  // as drawn
    int16_t slot = 0;
    int16_t percent = 100;  // its own size in the system
    DUNIT top, bottom;      // staff lines, hard
    bool hidden = false;
};

struct SSYSINFO {
    SSYSTRACKER tracker;
    TMXLIST<IMTSTAFFINFO> staves;  // by slot, hidden ones too
    GroupBarlines groups;
    EPage* page = nullptr;  // none: for measuring, nothing is filed

    SSYSINFO() = default;
    SSYSINFO(const SSYSTRACKER& tracker, EPage* page) : tracker(tracker), page(page) {}

    // In the place of the one that has its slot.
    void AddStaff(const IMTSTAFFINFO& staff);
};

// What a system shows, for shapes that reach over several.
struct SSYSDISPINFO {
    int16_t system = 0;
    int16_t firstMeasure = 0, lastMeasure = 0;  // both shown
    OVPU left, right;
    bool firstSplit = false;  // the first measure began on the system before
    bool lastSplit = false;   // the last one goes on in the next
    bool operator==(const SSYSDISPINFO&) const = default;
};

// ---- on the current page; false when the system isn't there, and `out` stays as it was

bool find_systrk(int16_t system, SSYSTRACKER& out);
bool GetDispSSys(int16_t system, SSYSDISPINFO& out);
int16_t GetDispSSysID(int16_t index);  // from the top, from 0; 0 after the last
// Without the staff in the system's first measure: the system's scale, and false.
bool GetStaffAspect(int16_t system, int16_t staff, STAFF_ASPECT& out);

// Where a slot of a system lies on the device, hard.
struct IMTSTAFFSLOT {
    int16_t staff = 0;
    DUNIT top, bottom;
    bool hidden = false;
};
bool GetImtStaffSlotInfo(int16_t system, int16_t slot, IMTSTAFFSLOT& out);
StaffName_Object* FindStaffName(const StaffName_Object& probe);
