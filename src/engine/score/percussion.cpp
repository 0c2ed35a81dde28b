#include "engine/score/percussion.h"

#include "engine/score/staff.h"

static bool percussion_on = false;

bool SetPercussionOn(bool on) {
    const bool before = percussion_on;
    percussion_on = on;
    return before;
}
bool GetPercussionOn() { return percussion_on; }

void SetupPercussionState(const STAFFSPEC& definition) { SetPercussionOn(definition.is_percussion()); }
void SetupPercussionState(int16_t staff, int16_t measure, ODU position) {
    SetPercussionOn(IsPercussionStaff(staff, measure, position));
}

bool IsPercussionStaff(int16_t staff, int16_t measure, ODU position) {
    STAFFSPEC definition;
    return definition.LoadStaffSpec(staff, measure, position) && definition.is_percussion();
}
