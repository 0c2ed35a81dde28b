#pragma once

#include <algorithm>

#include "engine/records/bits.h"
#include "engine/records/tags.h"
#include "engine/score/marks/expression_assignments.h"
#include "engine/score/staves/staff_lists.h"

// An expression names one staff, a list, or all staves; here each of these is a list.
namespace clips {

inline void AddShownStaff(ShowStaffList& list, int16_t staff) {
    for (const int16_t tag : {kScoreStaffListTag, kPartsStaffListTag}) list.AddListElement(tag, staff);
}

inline ShowStaffList StavesShowing(const MeasExprAssign& expression) {
    ShowStaffList list;
    if (!expression.staffOrList)
        list.SetToAllStaves();
    else if (expression.has(kExpressionOnOneStaff))
        AddShownStaff(list, expression.staffOrList);
    else
        list.LoadShowStaffList(expression.staffOrList, false);
    return list;
}

// In the simplest of the three ways. A list with a name stays one.
inline void ShowOnStaves(MeasExprAssign& expression, ShowStaffList list) {
    const int16_t staff = std::max<int16_t>(list.IsListSingleStaff(), 0);
    set_bits(expression.assignFlags, kExpressionOnOneStaff, staff != 0);
    const bool is_on_all = !staff && list.name.empty() && list.HandleAllStaves();
    expression.staffOrList = staff || is_on_all ? staff : list.FindOrCreateStaffList(true);
}

}  // namespace clips
