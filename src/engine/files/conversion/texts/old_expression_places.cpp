#include "engine/files/conversion/early/record_moves.h"
#include "engine/files/conversion/texts/expression_steps.h"
#include "engine/records/tags.h"
#include "engine/score/marks/baselines.h"
#include "engine/score/marks/old_assignments.h"

// Where expressions stand in measures, and the lines that they and lyrics stand on.

// The low byte was the staff. A flag told of the staff alone, others of lists of staves.
void ConvertMeasExprAssign_36(Conversion&) {
    constexpr uint16_t kStaff = 0x00FF, kWasPlaceHeard = 0x0100;
    constexpr uint16_t kOtherStaves = 0x0600, kOnStaves = kOtherStaves | kExpressionOnOneStaff;
    conversion::change_others<MeasExprAssign_PreR13>(
        kMeasureExpressionTag, [](MeasExprAssign_PreR13& expression) {
            uint16_t& flags = expression.staffAndFlags;
            set_bits(flags, !(flags & kStaff) ? kOnStaves : flags & kOnStaves ? kOtherStaves : kStaff, false);
            set_bits(flags, kExpressionPlaceIsHeard, (flags & kWasPlaceHeard) != 0);
            set_bits(flags, kWasPlaceHeard, false);
        });
}

void CheckDynamicCorruption_TmxR7b4(Conversion&) { MeasExprAssign::CheckMeasExprAssignCorruption(true); }

// Staff and flags have a word each.
void ConvertMeasExpressions_TmxR13a13(Conversion&) {
    for (eOtherKey key; key.SweepOthers(kMeasureExpressionTag);) {
        MeasExprAssign_PreR13 old;
        LoadOther(key, &old);
        MeasExprAssign expression;
        ConvertToNewMeasExpression_TmxR13a13(old, expression);
        SaveOther(key.tag, key.cmper, key.inci, &expression);
    }
}

void AddExpressionBaselines_TmxR9a3(Conversion&) {
    BASELINES{144}.SaveBaselinesRecord(kExpressionAboveBaselineTag, 0, 0);
    BASELINES{-144}.SaveBaselinesRecord(kExpressionBelowBaselineTag, 0, 0);
}

// Those of single systems went to tags of their own.
void ConvertBaselines_TmxR12b15(Conversion&) {
    for (int16_t tag = kChordBaselineTag; tag <= kVerseBaselineTag; ++tag) {
        const auto system_tag = int16_t(tag - kChordBaselineTag + kFirstSystemBaselineTag);
        for (eDetailKey key; key.SweepDetails(tag); key.inci = kAfterLastInci) {
            if (key.cmper1 == 0) continue;
            DETAILBLOCK line;
            for (int16_t inci = 0; LoadDetail(tag, key.cmper1, key.cmper2, inci, &line); ++inci)
                CreateDetail(system_tag, key.cmper1, key.cmper2, &line);
            DeleteDetailsMultiple(tag, key.cmper1, key.cmper2);
        }
    }
}
