#include "app/editing/measures/new_staves.h"

#include "app/shell/current_view.h"
#include "engine/layout/passes/barlines.h"
#include "engine/layout/update.h"
#include "engine/playback/settings/output_channels.h"
#include "engine/score/staves/staff.h"
#include "engine/score/staves/staff_slots.h"

namespace {

void place_staff(uint16_t list, int16_t staff, OVPU separation, int16_t slot) {
    const IULIST before(list);
    INSTUSED added;
    added.staff = staff;
    if (slot < 1 || slot > before.count()) {
        if (before.count()) added.separation = before[before.count() - 1].separation + separation;
        AppendIU(list, 0, added);
        return;
    }
    added.separation = before[slot - 1].separation;
    InsertIU(list, slot, added);
    for (INSTUSED below; below.Load(list, slot); ++slot) {
        below.separation += separation;
        below.Save(list, slot, false);
    }
}

}  // namespace

int16_t AddStaves(uint16_t list, int16_t count, OVPU separation, int16_t slot, bool lay_out) {
    int16_t staff = 0;
    for (int16_t i = 0; i < count; ++i) {
        staff = STAFFSPEC::GetNewStaffNumber(kStaffTrack, staff);
        if (staff <= 0 || staff == kTapTempoStaff) {
            staff = 0;
            break;
        }
        STAFFSPEC().SaveStaffSpec(staff);
        place_staff(list, staff, separation, slot ? int16_t(slot + i) : slot);
        InitPlaybackOfNewStaff(staff);
    }
    FirstMeasLeftBarline();
    if (lay_out) Force_UpdateLayout(!RecalcGlobals.autoUpdate);
    return staff;
}

int16_t MMAppendInst(const NewStaff& made, int16_t slot, bool lay_out) {
    const int16_t staff =
        AddStaves(kScoreStaves, 1, GetDefaultStaffSepar() - made.extra_distance, slot, false);
    if (!staff) return 0;
    CreateStaffSpecFromData(staff, made.clef, made.transposed_clef, made.transposition, made.full_name,
                            made.short_name);
    if (lay_out) Force_UpdateLayout(!RecalcGlobals.autoUpdate);
    ScaleVerticalScrollMax();
    return staff;
}
