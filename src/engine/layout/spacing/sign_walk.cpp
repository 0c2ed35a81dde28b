#include "engine/layout/spacing/sign_walk.h"

#include <algorithm>
#include <utility>

#include "engine/reports/drawn_system.h"
#include "engine/score/measures/measure.h"

namespace {

constexpr int16_t kNoCell = -1;  // in place of a clef

// What the barline and the signatures don't follow from is blank.
MeasSpecData signs_of(int16_t measure) {
    MeasSpecData record = MSPEC(measure);
    record.width = record.frontSpace = record.backSpace = 0;
    record.set_positioning(kPositionByTime);
    for (const uint16_t bit : {kEvenSpacing, kHasSmartShapeMarks, kHasNumberPositions})
        record.flags1 &= uint16_t(~bit);
    for (const uint16_t bit : {kHasMeasureText, kHasOssias, kHasMeasureExpressions})
        record.flags2 &= uint16_t(~bit);
    return record;
}

}  // namespace

SignWalk::SignWalk(const SSYSINFO& staves) {
    for (const IMTSTAFFINFO& staff : staves.staves)
        if (staff.definition.staffNumber) staves_.push_back({staff.definition, {}, {}});
}

bool SignWalk::goes_on_at(int16_t measure) {
    const MeasSpecData record = signs_of(measure);
    bool goes_on = std::exchange(record_, record) == record && measure > 1;
    for (Staff& staff : staves_) goes_on &= !changes(staff, measure);
    return goes_on;
}

bool SignWalk::changes(Staff& staff, int16_t measure) {
    const int16_t number = staff.definition.staffNumber;
    const bool same_styles = !staff.definition.has(kStaffHasStyles) ||
                             staff.definition.validRange.IsInRange(MEASPOINT(measure, 0));
    staff.definition.ReloadStaffSpec(measure, 0);

    GFHOLD cell;
    if (!cell.LoadGFHOLD(number, measure)) cell.clef = kNoCell;
    std::ranges::fill(cell.frames, uint16_t(0));
    const bool same_clef = std::exchange(staff.cell, cell) == cell && !(cell.flags & kCellHasClefList);

    FLOATS own;
    if (staff.definition.has(kStaffHasOwnKey) || staff.definition.has(kStaffHasOwnMetre))
        own.Load(number, measure);
    const bool same_own = std::exchange(staff.own, own) == own;
    return !same_styles || !same_clef || !same_own;
}
