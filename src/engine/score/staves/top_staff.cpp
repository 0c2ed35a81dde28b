#include "engine/score/staves/top_staff.h"

#include "engine/score/staves/staff.h"

void ShowMarksOfTopStaff(int16_t staff) {
    STAFFSPEC top;
    if (!top.LoadStaffSpec(staff)) return;
    top.staffOptions &= ~(kStaffHidesMeasureNumbers | kStaffRepeatsOnlyForced);
    top.SaveStaffSpec(staff);
}
