#include "engine/score/staves/staff.h"

#include "engine/records/fonts.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/score/staves/staff_styles.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/arrays.h"

STAFFSPEC::STAFFSPEC(const INSTUSED& slot) : STAFFSPEC(slot.GetIUTrackType()) {
    if (slot.GetIUTrackType() == kStaffTrack) LoadStaffSpec(slot.staff);
}

bool STAFFSPEC::LoadStaffSpec(int16_t staff) {
    const bool found = LoadStaffSpecBase(staff);
    const uint16_t own = found ? uint16_t(staff) : uint16_t(0);
    staffNumber = int16_t(own);
    noteShapes = {kStaffNoteShapesTag, own};
    percussion = {kStaffPercussionTag, own};
    fullNamePos = {kFullNamePositionTag, own};
    abbrevNamePos = {kShortNamePositionTag, own};
    validRange.Clear();
    stylesApplied = false;
    return found;
}

bool STAFFSPEC::LoadStaffSpec(int16_t staff, MEASPOINT point) {
    const bool found = LoadStaffSpec(staff);
    if (found) ApplyStyles(staff, point);
    return found;
}

bool STAFFSPEC::ApplyStyles(int16_t staff, MEASPOINT point) {
    if (point == MEASPOINT()) return false;
    validRange.Maximize();
    if (!has(kStaffHasStyles)) return true;
    for (const STAFFSTYLE_ASSIGN_REC& record : STAFFSTYLE_ASSIGN_LIST(staff, point)) {
        const MEASRANGE styled = record.assignment.range;
        if (point < styled.start) {
            MEASPOINT before = styled.start;
            if (before <= validRange.end && before.Decrement()) validRange.end = before;
            break;
        }
        if (styled.end < point) {
            MEASPOINT after = styled.end;
            if (validRange.start <= after && after.Increment()) validRange.start = after;
            continue;
        }
        validRange.start = std::max(validRange.start, styled.start);
        validRange.end = std::min(validRange.end, styled.end);
        STAFFSTYLE style;
        if (!style.LoadStaffStyle(record.assignment.style)) continue;
        style.ApplyStyle(record.assignment.style, *this);
        stylesApplied = true;
    }
    return true;
}

bool STAFFSPEC::ReloadStaffSpec(MEASPOINT point) {
    if (!has(kStaffHasStyles)) {
        validRange.Maximize();
        return true;
    }
    if (point == MEASPOINT()) {
        if (stylesApplied) return LoadStaffSpec(staffNumber);
        if (validRange.IsMax() || validRange.IsEmpty()) {
            validRange.Clear();
            return true;
        }
    }
    if (validRange.IsInRange(point)) return true;
    return stylesApplied ? LoadStaffSpec(staffNumber, point) : ApplyStyles(staffNumber, point);
}

bool STAFFSPEC::LoadPrevStaffSpec() {
    MEASPOINT before = validRange.start;
    return staffNumber && before.Decrement() && LoadStaffSpec(staffNumber, before);
}
bool STAFFSPEC::LoadNextStaffSpec() {
    MEASPOINT after = validRange.end;
    return staffNumber && after.Increment() && LoadStaffSpec(staffNumber, after);
}

bool STAFFSPEC::SaveStaffSpec(int16_t staff) const {
    if (staff <= 0) return false;
    const STAFFSPEC_BASE& record = *this;
    SaveArrayToOthers(kStaffTag, uint16_t(staff), 0, &record, sizeof record);
    return true;
}

ORVENAFONT STAFFSPEC::GetNoteheadFont() const {
    return has(kStaffHasNoteheadFont) ? GetOrvenaFont() : OrvenaFonts[kFontNoteheads];
}
