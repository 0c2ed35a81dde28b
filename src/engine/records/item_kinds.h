#pragma once

#include <cstdint>

// Kinds of items that commands copy and clear. Which records belong to each is said by their table
// (engine/store/record_kinds.cpp).

// On entries: rows of eEtags.
enum EETAGS_INDEX : int16_t {
    kChordDetails = 0,
    kNoteAlterationDetails = 1,
    kArticulationDetails = 2,
    kLyricDetails = 3,
    kBeamExtensionDetails = 4,
    kBeamBreakDetails = 5,
    kBeamAlterationDetails = 6,
    kCrossStaffDetails = 7,
    kCrossStaffFlag = 8,
    kPerformanceDetails = 9,
    kDotDetails = 10,
    kTupletDetails = 11,
    kNoteExpressionDetails = 12,
    kSmartShapeDetails = 13,
    kTieDetails = 14,
    kDetailKinds = 15,
};

// Of a measure.
enum MeasureItem : int32_t {
    kKeyItem = 0,
    kMetreItem = 1,
    kWidthItem = 2,
    kBeatChartItem = 3,
    kRepeatItem = 4,
    kTempoItem = 5,
    kNumberItem = 6,
    kSplitPointItem = 7,
    kPageBreakItem = 8,
    kSystemBreakItem = 9,
    kExtraSpaceItem = 10,
    kBarlineItem = 11,
    kMeasureItems = 12,
};

// Of a staff in a measure.
enum StaffMeasureItem : int32_t {
    kOssiaItem = 0,
    kMeasureTextItem = 1,
    kMidiDataItem = 2,
    kSmartShapeItem = 3,
    kExpressionItem = 4,
    kNumberPositionItem = 5,
    kGraphicItem = 6,
    kStaffMeasureItems = 7,
};
