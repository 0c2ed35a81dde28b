#include "app/editing/measures/staff_items.h"

#include <algorithm>

#include "app/editing/shape_places.h"
#include "engine/records/tags.h"
#include "engine/score/attached/by_distance.h"
#include "engine/score/marks/expression_assignments.h"
#include "engine/score/measures/measure.h"
#include "engine/score/staves/staff_flags.h"
#include "engine/score/staves/staff_lists.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/store/current_document.h"
#include "engine/store/record_kinds.h"
#include "engine/store/tables/details.h"

namespace {

bool is_one_of(const StaffMeasureItems& items, const RecordKind& kind) {
    return kind.item.of == RecordItem::kStaffInMeasure && items.test(kind.item.kind);
}

// What has no place of its own goes with a whole measure only.
void delete_items(const RecordKind& kind, const TMXREGION& region, int16_t staff, int16_t measure) {
    const MeasureSpan span = RegionSpan(region, measure);
    if (kind.place.unit == PlaceInMeasure::kDistance)
        return DeleteByDistance(kind.tag, staff, measure, span.from, span.to);
    eDetailKey key{kind.tag, uint16_t(staff), uint16_t(measure), 0};
    if (span.is_whole()) DeleteDetailsMultiple(key.tag, key.cmper1, key.cmper2);
    if (kind.place.unit == PlaceInMeasure::kNone) return;
    const int incis = int(kind.takes);
    for (DETAILBLOCK record; LoadDetail(key, &record);) {
        const bool goes = IsODUItemInMeasRange(region, measure, ODU(kind.place.of(record)));
        for (int i = 0; i < incis && goes; ++i) DeleteDetail(key.tag, key.cmper1, key.cmper2, key.inci);
        if (!goes) key.inci = int16_t(key.inci + incis);
    }
}

int16_t only_staff_of(const MeasExprAssign& expression) {
    return expression.has(kExpressionOnOneStaff) ? expression.staffOrList : int16_t(0);
}

bool lies_inside(const MeasExprAssign& expression, const TMXREGION& region, int16_t measure) {
    if (expression.IsHorzOffsetODU(false))
        return IsODUItemInMeasRange(region, measure, ODU(expression.horzOffset));
    return IsOVPUItemInMeasRange(region, OVPU(MSPEC(measure).width), measure, only_staff_of(expression),
                                 OVPU(expression.horzOffset));
}

// An expression of several staves stays on the others. False when there are none. "All" and "top" mean those
// of the score, whatever a linked part shows of it.
bool take_off_staves(MeasExprAssign& expression, const std::vector<int16_t>& staves) {
    if (const int16_t staff = only_staff_of(expression)) return !std::ranges::count(staves, staff);
    const StCurrentPart score(0);
    ShowStaffList outside(expression.staffOrList, false);
    if (!expression.staffOrList) outside.SetToAllStaves();
    bool is_touched = false;
    for (const int16_t staff : staves) {
        const TMXREGION one = MakeRegion(kScoreStaves, staff, 1, 0, staff, 1, kMeasureEnd);
        ShowStaffList inside = outside;
        inside.PruneList(one, true);
        is_touched |= !inside.IsListEmpty();
        outside.PruneList(one, false);
    }
    if (!is_touched) return true;
    if (outside.IsListEmpty()) return false;
    const int16_t staff = outside.IsListSingleStaff();
    set_bits(expression.assignFlags, kExpressionOnOneStaff, staff != 0);
    expression.staffOrList = staff                       ? staff
                             : outside.HandleAllStaves() ? int16_t(0)
                                                         : outside.FindOrCreateStaffList(true);
    return true;
}

void DeleteMeasExprRegion(const TMXREGION& region, int16_t measure, Reach reach) {
    for (int16_t inci = MeasExprAssign::CountMeasExprAssignIncis(measure); inci-- > 0;) {
        MeasExprAssign expression(measure, inci);
        if (!lies_inside(expression, region, measure)) continue;
        if (reach == Reach::kSelection && take_off_staves(expression, RegionStaves(region)))
            expression.SaveExprAssign(measure, inci);
        else
            MeasExprAssign::DeleteMeasExprAssign(measure, inci);
    }
}

// The copies come first, and what they replace goes afterwards: a staff can be both source and destination.
void copy_expressions(const std::vector<CopyPair>& staves, CopyPair measure) {
    const int16_t sources = MeasExprAssign::CountMeasExprAssignIncis(measure.from);
    const int16_t old = MeasExprAssign::CountMeasExprAssignIncis(measure.to);
    for (int16_t inci = 0; inci < sources; ++inci) {
        const auto pair =
            std::ranges::find(staves, only_staff_of(MeasExprAssign(measure.from, inci)), &CopyPair::from);
        const int16_t made =
            pair == staves.end() ? int16_t(-1) : MeasExprAssign::CopyInci(measure.from, inci, measure.to);
        if (made < 0) continue;
        MeasExprAssign copy(measure.to, made);
        copy.staffOrList = pair->to;
        copy.SaveExprAssign(measure.to, made);
    }
    for (int16_t inci = old; inci-- > 0;)
        if (std::ranges::count(staves, only_staff_of(MeasExprAssign(measure.to, inci)), &CopyPair::to))
            MeasExprAssign::DeleteMeasExprAssign(measure.to, inci);
}

void copy_shapes(CopyPair staff, CopyPair measure) {
    const std::vector<SMARTSHAPE> old = ShapesStartingIn(staff.to, measure.to);
    for (const SMARTSHAPE& shape : ShapesStartingIn(staff.from, measure.from))
        CopyShapeTo(shape, staff.to, measure.to);
    for (const SMARTSHAPE& shape : old) SMARTSHAPE::DeleteSmartShape(shape.number);
}

void update_flags(int16_t measure) {
    const auto any_staff_has = [=](int16_t tag) {
        return eDetailKey().SweepDetails(tag, 0, uint16_t(measure));
    };
    const MSPEC stored(measure);
    MSPEC record = stored;
    set_bits(record.flags1, kHasNumberPositions, any_staff_has(kMeasureNumberPositionTag));
    set_bits(record.flags2, kHasOssias, any_staff_has(kOssiaAssignmentTag));
    set_bits(record.flags2, kHasMeasureText, any_staff_has(kMeasureTextTag));
    set_bits(record.flags2, kHasMeasureExpressions, MeasExprAssign::ExistMeasExprAssigns(measure));
    if (record.flags1 != stored.flags1 || record.flags2 != stored.flags2) record.SaveMSPEC();
}

}  // namespace

void CopySelectedInstMeasDetails(const TMXREGION& region, const TMXMUSICPOINT& destination,
                                 const StaffMeasureItems& items) {
    const std::vector<CopyPair> staves = PairStaves(region, destination);
    const bool is_in_place =
        destination.measure == region.start.measure && !staves.empty() && staves[0].from == staves[0].to;
    if (is_in_place || GetInst(destination) == kTapTempoStaff) return;
    for (const CopyPair measure : PairMeasures(region, destination)) {
        if (!MSPEC::Exist(measure.to)) continue;
        for (const CopyPair staff : staves) {
            for (const RecordKind& kind : KindsThatLie(Lies::kUnderStaffAndMeasure))
                if (is_one_of(items, kind))
                    CopyDetailsReplace(kind.tag, uint16_t(staff.from), uint16_t(measure.from),
                                       uint16_t(staff.to), uint16_t(measure.to));
            if (items.has(kSmartShapeItem)) copy_shapes(staff, measure);
        }
        if (items.has(kExpressionItem)) copy_expressions(staves, measure);
        update_flags(measure.to);
    }
}

void DeleteSelectedInstMeasDetails(const TMXREGION& region, const StaffMeasureItems& items, Reach reach) {
    const std::vector<int16_t> staves = StavesWithin(region, reach);
    for (const int16_t measure : RegionMeasures(region)) {
        if (items.has(kExpressionItem)) DeleteMeasExprRegion(region, measure, reach);
        for (const int16_t staff : staves) {
            for (const RecordKind& kind : KindsThatLie(Lies::kUnderStaffAndMeasure))
                if (is_one_of(items, kind)) delete_items(kind, region, staff, measure);
            if (items.has(kSmartShapeItem)) DeleteFIPSmartShapes(staff, measure, region);
        }
        update_flags(measure);
    }
}
