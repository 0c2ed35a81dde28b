#include "app/editing/staves/deleted_staves.h"

#include <vector>

#include "engine/layout/passes/barlines.h"
#include "engine/score/pages/part_specs.h"
#include "engine/score/pages/part_voicing.h"
#include "engine/score/pages/parts.h"
#include "engine/score/staves/staff.h"
#include "engine/score/staves/staff_groups.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/score/staves/staff_styles.h"
#include "engine/store/current_document.h"

namespace {

// Whether it was there. The matching list of the studio view loses the slot too, and has groups of its own.
bool leave_list(uint16_t list, int16_t staff, IU_TRACK_TYPE track, bool close_gap) {
    for (const uint16_t each : {list, GetMatchingList(list)})
        if (const int16_t slot = GetIUSlotFromInst(each, staff, track))
            DeleteStaffFromGroups(each, slot, staff);
    const int16_t slot = GetIUSlotFromInst(list, staff, track);
    return slot && DeleteIUSlot(list, slot, close_gap);
}

// Whether the current part showed it, and shows no staff now.
bool leave_part(int16_t staff, IU_TRACK_TYPE track, bool close_gap) {
    const bool was_shown = leave_list(kScoreStaves, staff, track, close_gap);
    for (uint16_t list = kScoreStaves; INSTUSED::Sweep(list);) leave_list(list, staff, track, close_gap);
    KCPartVoicing::Delete(staff);
    return was_shown && !CountInstruments(kScoreStaves, kStaffTrack);
}

}  // namespace

void DeleteStaffAssociations(uint16_t list, int16_t staff, IU_TRACK_TYPE track, bool close_gap) {
    if (staff == kTapTempoStaff) return;
    if (list != kScoreStaves && list != kStudioStaves) {
        leave_list(list, staff, track, close_gap);
    } else if (CurrOrvenaDocClass::CurrentOrvenaPart) {
        leave_part(staff, track, close_gap);
        STAFFSTYLE_ASSIGN_LIST::DeleteStaffStyleAssignmentList(staff);
    } else {
        std::vector<int16_t> emptied;
        for (const int16_t part : ScoreAndParts()) {
            const StCurrentPart in_part(part);
            if (leave_part(staff, track, close_gap)) emptied.push_back(part);
        }
        for (const int16_t part : emptied) RemovePart(uint16_t(part));
        STAFFSPEC_BASE::DeleteStaffSpecAndCompanionRecords(staff);
    }
    FirstMeasLeftBarline();
}
