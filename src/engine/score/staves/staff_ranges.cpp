#include "engine/score/staves/staff.h"
#include "engine/score/staves/staff_slots.h"

// Staff definitions side by side and one after another.

namespace {

STAFFLINES shown_lines(const STAFFSPEC& staff) {
    return staff.has(kStaffIsHidden) ? STAFFLINES() : staff.GetStaffLines();
}

}  // namespace

int16_t CalcMidLine(int16_t clef, int16_t staff) { return STAFFSPEC(staff).CalcMidLine(clef); }

void STAFFSPECLIST::Load(uint16_t list, int16_t measure, ODU odu) {
    const IULIST slots(list);
    SetSize(0);
    SetSize(slots.count());
    for (int32_t i = 0; i < slots.count() && slots[i].staff; ++i)
        if (slots[i].GetIUTrackType() == kStaffTrack) (*this)[i].LoadStaffSpec(slots[i].staff, measure, odu);
}
void STAFFSPECLIST::Reload(int16_t measure, ODU odu) {
    for (STAFFSPEC& staff : *this) staff.ReloadStaffSpec(measure, odu);
}
void STAFFSPECLIST::Clone(const STAFFSPECLIST& other, int16_t measure, ODU odu) {
    TMXLIST<STAFFSPEC>::operator=(other);
    Reload(measure, odu);
}

bool GetAlternateNotationRange(int16_t staff, MEASPOINT point, ALTNOTSTUFF& notation, MEASRANGE& range) {
    STAFFSPEC there;
    if (!there.LoadStaffSpec(staff, point)) return false;
    if (point == MEASPOINT()) return true;
    notation = there.GetAlternateNotationStuff();
    range = there.validRange;
    const auto is_same = [&](const STAFFSPEC& other) {
        return other.GetAlternateNotationStuff() == notation;
    };
    for (STAFFSPEC before = there; before.LoadPrevStaffSpec() && is_same(before);)
        range.start = before.validRange.start;
    for (STAFFSPEC after = there; after.LoadNextStaffSpec() && is_same(after);)
        range.end = after.validRange.end;
    return true;
}

bool GetStafflineRange(int16_t staff, const MEASRANGE& within, STAFFLINES& lines, MEASRANGE& range) {
    if (within.start == MEASPOINT()) return true;
    STAFFSPEC there;
    if (!there.LoadStaffSpec(staff, within.start)) return false;
    lines = shown_lines(there);
    range = there.validRange;
    while (range.end < within.end && there.LoadNextStaffSpec() && shown_lines(there) == lines)
        range.end = there.validRange.end;
    return true;
}

bool STAFFRANGELIST::LoadStaffRangeList(int16_t staff, int16_t measure) {
    const MEASRANGE whole(measure, 0, measure, kMeasureEnd);
    SetSize(0);
    STAFFSPEC there;
    if (!there.LoadStaffSpec(staff, whole.start)) return false;
    do {
        MEASRANGE here;
        if (!MEASRANGE::Intersect(there.validRange, whole, here)) break;
        AddItem({there, here});
    } while (there.validRange.end < whole.end && there.LoadNextStaffSpec());
    return true;
}
const STAFFSPEC& STAFFRANGELIST::GetStaffSpec(ODU position) const {
    int32_t i = 0;
    while (i + 1 < count() && (*this)[i].range.end.odu < position) ++i;
    return (*this)[i].definition;
}
