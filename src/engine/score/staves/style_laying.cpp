#include <algorithm>
#include <optional>

#include "engine/records/region.h"
#include "engine/score/asks.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/own_key_and_metre.h"
#include "engine/score/measures/pickup.h"
#include "engine/score/pages/parts.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/score/staves/staff_styles.h"
#include "engine/store/current_document.h"
#include "engine/store/undo/edits.h"
#include "platform/texts.h"
#include "texts/1000-staff-edits.h"

// Styles come to staves and leave them.

namespace {

// The first place behind a range.
MEASPOINT behind(const MEASRANGE& range) {
    MEASPOINT point = range.end;
    point.AddDuration(1, true);
    return point;
}

bool touches_whole_measures(const MEASRANGE& range) {
    return range.start.odu <= GetMeasureStart(range.start.measure) &&
           (range.end.odu == kMeasureEnd || behind(range).measure > range.end.measure);
}

// Up to the end of the score means also what is added there later.
MEASRANGE range_of(const TMXREGION& region) {
    MEASRANGE range = region.IsOrvenaRegionEmpty() ? MEASRANGE::all() : MEASRANGE(region);
    if (behind(range).measure > CountMeasures()) range.end = MEASRANGE::all().end;
    return range;
}

std::vector<int16_t> staves_of(const TMXREGION& region) {
    const IULIST list(region.start.list);
    std::vector<int16_t> staves;
    const int16_t last =
        std::min(int16_t(list.count()), region.IsOrvenaRegionEmpty() ? int16_t(INT16_MAX) : region.end.slot);
    for (int16_t slot = std::max<int16_t>(region.start.slot, 1); slot <= last; ++slot)
        if (const int16_t staff = list.GetInstFromIUSlot(slot, kStaffTrack)) staves.push_back(staff);
    return staves;
}

// Cuts the range out of assignments that give way; true when there were any.
template <class GivesWay>
bool cut(STAFFSTYLE_ASSIGN_LIST& list, const MEASRANGE& range, GivesWay gives_way) {
    STAFFSTYLE_ASSIGN_LIST left;
    bool found = false;
    for (const STAFFSTYLE_ASSIGN_REC& record : list) {
        const MEASRANGE old = record.assignment.range;
        MEASRANGE common;
        if (!MEASRANGE::Intersect(old, range, common) || !gives_way(record.assignment)) {
            left.AddItem(record);
            continue;
        }
        found = true;
        MEASRANGE before(old.start, range.start);
        if (old.start < range.start && before.end.Decrement())
            left.AddItem({{record.assignment.style, before}, record.index});
        if (const MEASRANGE after(behind(range), old.end); after.start <= after.end && range.end < old.end)
            left.AddItem({{record.assignment.style, after}});
    }
    if (found) list = left;
    return found;
}

// Adds an assignment; what conflicts with it gives way. False, and nothing changes, when that is to stay.
// `warn` is cleared by a conflict.
bool lay(STAFFSTYLE_ASSIGN_LIST& list, const STAFFSTYLE_ASSIGN& added, STYLE_CONFLICT_ACTION action,
         bool& warn) {
    const STAFFSTYLE style(added.style);
    const auto conflicts = [&](const STAFFSTYLE_ASSIGN& other) {
        return other.style != added.style && style.Conflicts(STAFFSTYLE(other.style));
    };
    STAFFSTYLE_ASSIGN_LIST changed = list;
    if (cut(changed, added.range, conflicts)) {
        warn = false;
        if (action == kKeepOldStyle) return false;
    }
    changed.AddItem({added});
    list = changed;
    return true;
}

}  // namespace

bool STAFFSTYLE_ASSIGN_LIST::MergeStaffStyleAssignmentList(int16_t staff, bool& changed) const {
    STAFFSTYLE_ASSIGN_LIST stored(staff);
    bool warn = true;
    changed = false;
    for (const STAFFSTYLE_ASSIGN_REC& record : *this)
        if (!lay(stored, record.assignment, GetStyleConflictAction(), warn)) return false;
    changed = count() > 0;
    if (changed) stored.SaveStaffStyleAssignmentList(staff);
    return true;
}

bool STAFFSTYLE_ASSIGN_LIST::AddStaffStyle(int16_t style, int16_t staff, const MEASRANGE& where, bool& warn,
                                           bool own_transaction) {
    STAFFSTYLE record;
    MEASRANGE range = where;
    if (!record.LoadStaffStyle(style) || !STAFFSPEC_BASE::Exists(staff) || range.IsEmpty() ||
        range.end < range.start)
        return false;
    std::optional<Edit> edit;
    if (own_transaction) edit.emplace(kUndoApplyStaffStyle);
    if (record.IsFullMeasureStyle()) {
        if (!touches_whole_measures(range) && !MayStyleTakeWholeMeasures()) return false;
        range = {range.start.measure, 0, range.end.measure, kMeasureEnd};
    }

    STAFFSTYLE_ASSIGN_LIST stored(staff);
    if (!lay(stored, {style, range}, GetStyleConflictAction(), warn)) return false;
    stored.SaveStaffStyleAssignmentList(staff);
    if (!CurrOrvenaDocClass::CurrentOrvenaPart)
        for (const int16_t part : ScoreAndParts()) {
            const StCurrentPart in_part(part);
            if (!part || !GetIUSlotFromInst(kScoreStaves, staff, kStaffTrack)) continue;
            STAFFSTYLE_ASSIGN_LIST of_part(staff);
            bool silent = false;
            lay(of_part, {style, range}, kReplaceOldStyle, silent);
            of_part.SaveStaffStyleAssignmentList(staff);
        }
    if (record.IsFullMeasureStyle())
        UpdateFloatKeyAndTimeRecords(staff, range.start.measure, range.end.measure);
    if (edit) edit->end();
    return true;
}

bool ClearStaffStylesFromRegion(const TMXREGION& region) {
    const MEASRANGE range = range_of(region);
    bool changed = false;
    for (const int16_t staff : staves_of(region)) {
        STAFFSTYLE_ASSIGN_LIST stored(staff);
        const bool found = cut(stored, range, [&](const STAFFSTYLE_ASSIGN& one) {
            const MEASRANGE old = one.range;
            const bool goes = range.start <= old.start && old.end <= range.end;
            if (goes && !CurrOrvenaDocClass::CurrentOrvenaPart)
                STAFFSTYLE_ASSIGN_LIST::DeleteMatchingStylesFromParts(one, staff);
            return true;
        });
        if (found) stored.SaveStaffStyleAssignmentList(staff);
        changed |= found;
    }
    return changed;
}

bool STAFFSTYLE_ASSIGN_LIST::ResetStylesToScore(const TMXREGION& region) {
    if (!CurrOrvenaDocClass::CurrentOrvenaPart) return false;
    Edit edit(kUndoResetStaffStyles);
    ClearStaffStylesFromRegion(region);
    for (const int16_t staff : staves_of(region)) {
        const auto of_score = [&] {
            const StCurrentPart in_score(0);
            return STAFFSTYLE_ASSIGN_LIST(staff, range_of(region), true, false);
        }();
        bool changed;
        of_score.MergeStaffStyleAssignmentList(staff, changed);
    }
    edit.end();
    return true;
}
