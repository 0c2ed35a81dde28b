#pragma once

#include <cstdint>

// The kinds of details that entries announce by a flag: rows of eEtags.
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

// Entry flags and the tags of the records that they announce; the tags end at 0.
struct EMASKTAGS {
    uint32_t flags = 0;
    uint16_t flags2 = 0;
    int16_t tags[10] = {};
    bool is_end() const { return !flags && !flags2; }
};
extern const EMASKTAGS eEtags[kDetailKinds + 1];

// Whether the entry has any record of a kind.
bool ExistEntryDetails(EETAGS_INDEX kind, int32_t entry);
// Deletes the kinds that the flags announce.
void DeleteEntryDetails(int32_t entry, uint32_t flags, uint16_t flags2);
// An entry that goes loses everything, whatever its flags say: its number is used again.
void DeleteAllEntryDetails(int32_t entry);
// Deletes the details of one note; answers the flags that may have lost their last record.
void DeleteNoteDetails(int32_t entry, int16_t note, uint32_t flags, uint16_t flags2,
                       uint32_t* removed = nullptr, uint16_t* removed2 = nullptr);
// How many incis such a detail takes; the first word of the first one is the note's id. 0: records of this
// tag belong to whole entries.
int16_t IncisOfNoteDetail(int16_t tag);
// Clears those of the flags `which` that announce no record any more.
void ClearEmptyDetailFlags(int32_t entry, uint32_t& flags, uint16_t& flags2, uint32_t which = ~0u,
                           uint16_t which2 = 0xFFFF);

// Kinds of items that commands copy and clear for a measure, and for a staff in a measure.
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

// A list of them; kind -1 ends it.
struct MMASKTAGS {
    int32_t kind = -1;
    bool on = false;
};
extern const MMASKTAGS MeasureTags[kMeasureItems + 1];
extern const MMASKTAGS InstMeasTags[kStaffMeasureItems + 1];
