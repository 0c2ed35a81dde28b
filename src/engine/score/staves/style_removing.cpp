#include "engine/score/staves/style_removing.h"

#include "engine/records/measure_data.h"
#include "engine/records/staff_lists.h"
#include "engine/score/staves/staff_styles.h"
#include "engine/score/time/regions.h"

void RemoveAllStaffStyles() {
    TMXREGION all;
    SetRegionToEntireDocument(all, kScoreStaves, false);
    // Styles can begin before a pickup, and reach behind the last measure.
    all.start.odu = 0;
    all.end.measure = kToTheEnd;
    ClearStaffStylesFromRegion(all);
}
