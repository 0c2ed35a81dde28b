#pragma once

#include "engine/score/marks/expression_assignments.h"

// An expression in a measure as documents and plug-ins before release 13 have it.
struct MeasExprAssign_PreR13 {
    static constexpr uint16_t kStaffMask = 0x03FF;

    int16_t exprID = 0;
    int16_t horzOffset = 0, vertOffset = 0;
    int16_t posID = 0;
    int16_t dropped = 0;
    uint16_t staffAndFlags = 0;
};
static_assert(sizeof(MeasExprAssign_PreR13) == 12);

inline void ConvertToNewMeasExpression_TmxR13a13(const MeasExprAssign_PreR13& from, MeasExprAssign& to) {
    to.exprID = from.exprID;
    to.horzOffset = from.horzOffset, to.vertOffset = from.vertOffset;
    to.posID = from.posID;
    to.staffOrList = int16_t(from.staffAndFlags & from.kStaffMask);
    to.assignFlags = uint16_t(from.staffAndFlags & ~from.kStaffMask);
}

inline void ConvertFromNewMeasExpression_TmxR13a13(const MeasExprAssign& from, MeasExprAssign_PreR13& to) {
    to.exprID = from.exprID;
    to.horzOffset = from.horzOffset, to.vertOffset = from.vertOffset;
    to.posID = from.posID;
    to.staffAndFlags = uint16_t(from.assignFlags | (uint16_t(from.staffOrList) & to.kStaffMask));
}
