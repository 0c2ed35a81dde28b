#pragma once

#include "engine/records/tags.h"
#include "engine/score/staves/staff_groups.h"
#include "engine/score/staves/staff_styles.h"
#include "engine/store/tables/arrays.h"
#include "engine/store/tables/details.h"
#include "engine/store/tables/others.h"

// Records of staves as documents of some age have them: shorter than today's. Each calls change(record) for
// all of a document, and stores them as long as they were.
namespace conversion {

template <size_t kBytes = sizeof(STAFFSPEC_BASE), class Change>
void change_staves(Change change) {
    for (int16_t number = 0; STAFFSPEC_BASE::Sweep(number);) {
        STAFFSPEC_BASE staff;
        if (LoadArrayFromOthers(kStaffTag, uint16_t(number), 0, &staff, kBytes) < kBytes) continue;
        change(staff, number);
        SaveArrayToOthers(kStaffTag, uint16_t(number), 0, &staff, kBytes);
    }
}
// Until release 8.
template <class Change>
void change_old_staves(Change change) {
    change_staves<STAFFSPEC_BASE::kOldBytes>(change);
}

template <class Change>
void change_groups(Change change) {
    for (eDetailKey key; key.SweepDetails(kStaffGroupTag); key.inci = kAfterLastInci) {
        NEWGROUP group;
        LoadArrayFromDetails(kStaffGroupTag, key.cmper1, key.cmper2, 0, &group, sizeof group);
        change(group);
        SaveArrayToDetails(kStaffGroupTag, key.cmper1, key.cmper2, 0, &group, sizeof group);
    }
}

}  // namespace conversion
