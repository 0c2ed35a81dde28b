#include <algorithm>
#include <cstddef>
#include <tuple>
#include <vector>

#include "engine/records/tags.h"
#include "engine/score/pages/parts.h"
#include "engine/score/staves/staff.h"
#include "engine/score/staves/staff_styles.h"
#include "engine/store/current_document.h"
#include "engine/store/tables/others.h"
#include "engine/utility/files/byte_order.h"

namespace {

constexpr int kIncis = sizeof(STAFFSTYLE_ASSIGN) / kOtherSize;
constexpr int16_t kTag = kStaffStyleAssignmentTag;

template <class Unwanted>
bool delete_where(STAFFSTYLE_ASSIGN_LIST& list, Unwanted unwanted) {
    const auto* kept = std::remove_if(list.begin(), list.end(), [&](const STAFFSTYLE_ASSIGN_REC& record) {
        return unwanted(record.assignment);
    });
    const int32_t left = int32_t(kept - list.begin());
    return left != list.count() && list.SetSize(left);
}

void sort(STAFFSTYLE_ASSIGN_LIST& list) {
    std::stable_sort(list.begin(), list.end(), [](const auto& one, const auto& other) {
        const MEASRANGE a = one.assignment.range, b = other.assignment.range;
        return std::tie(a.start, b.end) < std::tie(b.start, a.end);
    });
}

void join_neighbours(STAFFSTYLE_ASSIGN_LIST& list) {
    delete_where(list, [](const STAFFSTYLE_ASSIGN& one) {
        const MEASRANGE range = one.range;
        return range.end < range.start;
    });
    sort(list);
    for (int32_t i = 0; i < list.count(); ++i) {
        MEASRANGE range = list[i].assignment.range;
        for (int32_t next = i + 1; next < list.count();) {
            const MEASRANGE follows = list[next].assignment.range;
            MEASPOINT behind = range.end;
            behind.AddDuration(1, true);
            if (list[next].assignment.style != list[i].assignment.style ||
                follows.start > std::max(behind, range.end)) {
                ++next;
                continue;
            }
            range.end = std::max(range.end, follows.end);
            list.DeleteItem(next);
        }
        list[i].assignment.range = range;
    }
    sort(list);
}

// The staff's record says whether anybody has to look for styles at all.
void update_style_flag(int16_t staff) {
    STAFFSPEC record;
    if (!record.LoadStaffSpec(staff)) return;
    const bool before = record.has(kStaffHasStyles);
    if (record.ComputeHasStaffStyles(staff) != before) record.SaveStaffSpec(staff);
}

}  // namespace

bool STAFFSPEC_BASE::ComputeHasStaffStyles(int16_t staff) {
    const std::vector<int16_t> parts = ScoreAndParts();
    const bool found = std::ranges::any_of(parts, [=](int16_t part) {
        const StCurrentPart in_part(part);
        return STAFFSTYLE_ASSIGN::Exist(staff, 0);
    });
    set_bits(staffFlags, kStaffHasStyles, found);
    return found;
}

bool STAFFSTYLE_ASSIGN::Exist(int16_t staff, int16_t index) {
    return index >= 0 && ExistOther(kTag, uint16_t(staff), int16_t(index * kIncis + kIncis - 1));
}
bool STAFFSTYLE_ASSIGN::Sweep(int16_t& staff) {
    eOtherKey key{kTag, uint16_t(staff), kAfterLastInci};
    const bool found = key.SweepOthers(kTag);
    if (found) staff = int16_t(key.cmper);
    return found;
}
bool STAFFSTYLE_ASSIGN::IsStyleUsed(int16_t style) {
    for (const int16_t part : ScoreAndParts()) {
        const StCurrentPart in_part(part);
        for (int16_t staff = 0; Sweep(staff);)
            for (const STAFFSTYLE_ASSIGN_REC& record : STAFFSTYLE_ASSIGN_LIST(staff))
                if (record.assignment.style == style) return true;
    }
    return false;
}
void STAFFSTYLE_ASSIGN::ReverseBytes() {
    reverse_words(*this, 0, offsetof(STAFFSTYLE_ASSIGN, range));
    range.ReverseBytes();
}

STAFFSTYLE_ASSIGN_LIST::STAFFSTYLE_ASSIGN_LIST(int16_t staff) {
    std::vector<STAFFSTYLE_ASSIGN> stored(size_t(CountOtherIncis(kTag, uint16_t(staff)) / kIncis));
    if (stored.empty()) return;
    LoadOthersBlock(kTag, uint16_t(staff), 0, int16_t(stored.size() * kIncis), stored.data());
    for (const STAFFSTYLE_ASSIGN& assignment : stored) AddItem({assignment, int16_t(count())});
    sort(*this);
}
STAFFSTYLE_ASSIGN_LIST::STAFFSTYLE_ASSIGN_LIST(int16_t staff, MEASPOINT) : STAFFSTYLE_ASSIGN_LIST(staff) {}
STAFFSTYLE_ASSIGN_LIST::STAFFSTYLE_ASSIGN_LIST(int16_t staff, const MEASRANGE& range, bool clip,
                                               bool travelling) {
    for (STAFFSTYLE_ASSIGN_REC record : STAFFSTYLE_ASSIGN_LIST(staff)) {
        MEASRANGE common;
        if (!MEASRANGE::Intersect(record.assignment.range, range, common)) continue;
        if (travelling && !(STAFFSTYLE(record.assignment.style).styleFlags & kStyleTravels)) continue;
        if (clip) record.assignment.range = common;
        AddItem(record);
    }
}

void STAFFSTYLE_ASSIGN_LIST::SaveStaffStyleAssignmentList(int16_t staff) {
    join_neighbours(*this);
    std::vector<STAFFSTYLE_ASSIGN> stored;
    for (const STAFFSTYLE_ASSIGN_REC& record : *this) stored.push_back(record.assignment);
    SaveAllOthers(kTag, uint16_t(staff), stored.data(), int(stored.size()) * kIncis);
    update_style_flag(staff);
}

void STAFFSTYLE_ASSIGN_LIST::DeleteStaffStyleAssignmentList(int16_t staff) {
    const int16_t current = CurrOrvenaDocClass::CurrentOrvenaPart;
    for (const int16_t part : current ? std::vector<int16_t>{current} : ScoreAndParts()) {
        const StCurrentPart in_part(part);
        DeleteOthersMultiple(kTag, uint16_t(staff));
    }
    update_style_flag(staff);
}

void STAFFSTYLE_ASSIGN_LIST::DeleteIncident(int16_t staff, int16_t index) {
    if (!STAFFSTYLE_ASSIGN::Exist(staff, index)) return;
    for (int i = 0; i < kIncis; ++i) DeleteOther(kTag, uint16_t(staff), int16_t(index * kIncis));
    update_style_flag(staff);
}

void STAFFSTYLE_ASSIGN_LIST::DeleteMatchingStylesFromParts(const STAFFSTYLE_ASSIGN& assignment,
                                                           int16_t staff) {
    const MEASRANGE range = assignment.range;
    for (const int16_t part : ScoreAndParts()) {
        if (!part) continue;
        const StCurrentPart in_part(part);
        STAFFSTYLE_ASSIGN_LIST stored(staff);
        const bool found = delete_where(stored, [&](const STAFFSTYLE_ASSIGN& other) {
            return other.style == assignment.style && other.range == range;
        });
        if (found) stored.SaveStaffStyleAssignmentList(staff);
    }
}

void STAFFSTYLE_ASSIGN_LIST::ReplaceStyle(int16_t style, int16_t by) {
    for (const int16_t part : ScoreAndParts()) {
        const StCurrentPart in_part(part);
        for (int16_t staff = 0; STAFFSTYLE_ASSIGN::Sweep(staff);) {
            STAFFSTYLE_ASSIGN_LIST stored(staff);
            const auto is_it = [=](const STAFFSTYLE_ASSIGN& one) { return one.style == style; };
            bool changed = !by && delete_where(stored, is_it);
            for (STAFFSTYLE_ASSIGN_REC& record : stored) {
                if (!is_it(record.assignment)) continue;
                record.assignment.style = by;
                changed = true;
            }
            if (changed) stored.SaveStaffStyleAssignmentList(staff);
        }
    }
}
