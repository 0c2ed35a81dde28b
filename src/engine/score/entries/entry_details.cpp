#include "engine/score/entries/entry_details.h"

#include <algorithm>

#include "engine/records/entry_flags.h"
#include "engine/records/note.h"
#include "engine/records/tags.h"
#include "engine/score/marks/smart_shape_marks.h"
#include "engine/store/record_kinds.h"
#include "engine/store/tables/entry_details.h"

static EMASKTAGS announced(uint32_t flags, uint16_t flags2, EETAGS_INDEX details) {
    EMASKTAGS all{flags, flags2};
    int16_t* next = all.tags;
    for (const RecordKind& kind : RecordKinds())
        if (kind.item == details && next < std::end(all.tags)) *next++ = kind.tag;
    return all;
}

const EMASKTAGS eEtags[kDetailKinds + 1] = {
    announced(kHasChords, 0, kChordDetails),
    announced(kHasNoteAlterations, 0, kNoteAlterationDetails),
    announced(kHasArticulations, 0, kArticulationDetails),
    announced(kHasLyrics, 0, kLyricDetails),
    announced(kHasBeamExtensions, 0, kBeamExtensionDetails),
    announced(kHasBeamBreaks, 0, kBeamBreakDetails),
    announced(kHasBeamAlterations, 0, kBeamAlterationDetails),
    announced(kHasCrossStaffNotes, 0, kCrossStaffDetails),
    announced(kHasCrossStaffNotes, 0, kCrossStaffFlag),
    announced(kHasPerformanceData, 0, kPerformanceDetails),
    announced(kHasDotOrTieAlterations, 0, kDotDetails),
    announced(kHasTuplets, 0, kTupletDetails),
    announced(0, kHasNoteExpressions, kNoteExpressionDetails),
    announced(0, kHasSmartShapes, kSmartShapeDetails),
    announced(kHasDotOrTieAlterations, 0, kTieDetails),
    {},
};

const MMASKTAGS MeasureTags[kMeasureItems + 1] = {
    {kKeyItem},
    {kMetreItem},
    {kWidthItem},
    {kBeatChartItem},
    {kRepeatItem},
    {kTempoItem},
    {kNumberItem},
    {kSplitPointItem},
    {kPageBreakItem},
    {kSystemBreakItem},
    {kExtraSpaceItem},
    {kBarlineItem},
    {},
};
const MMASKTAGS InstMeasTags[kStaffMeasureItems + 1] = {
    {kOssiaItem},      {kMeasureTextItem},    {kMidiDataItem}, {kSmartShapeItem},
    {kExpressionItem}, {kNumberPositionItem}, {kGraphicItem},  {},
};

bool ExistEntryDetails(EETAGS_INDEX kind, int32_t entry) {
    return std::ranges::any_of(eEtags[kind].tags,
                               [&](int16_t tag) { return tag && ExistEntryDetail(tag, entry); });
}

void DeleteEntryDetails(int32_t entry, uint32_t flags, uint16_t flags2) {
    if (!entry) return;
    if (flags2 & kHasSmartShapes) DeleteEntrySmartShapes(entry, kNoNoteID);
    for (const EMASKTAGS* kind = eEtags; !kind->is_end(); ++kind)
        if (kind->flags & flags || kind->flags2 & flags2)
            for (const int16_t tag : kind->tags)
                if (tag) DeleteEntryDetailsMultiple(tag, entry);
}

void DeleteAllEntryDetails(int32_t entry) { DeleteEntryDetails(entry, ~0u, 0xFFFF); }

int16_t IncisOfNoteDetail(int16_t tag) {
    const RecordKind& kind = KindOf(tag);
    return kind.lies == Lies::kUnderNote ? int16_t(kind.takes) : int16_t(0);
}

// Whether there was one.
static bool delete_of_note(int16_t tag, int32_t entry, int16_t note) {
    if (tag == kSmartShapeEntryMarkTag) return DeleteEntrySmartShapes(entry, note);
    const int16_t incis = IncisOfNoteDetail(tag);
    bool found = false;
    NOTE_DETAIL record;
    for (int16_t i = 0; incis && LoadEntryDetail(tag, entry, int16_t(i * incis), &record);) {
        if (int16_t(record.words[0]) != note) {
            ++i;
            continue;
        }
        for (int16_t n = incis; n-- > 0;) DeleteEntryDetail(tag, entry, int16_t(i * incis + n));
        found = true;
    }
    return found;
}

void DeleteNoteDetails(int32_t entry, int16_t note, uint32_t flags, uint16_t flags2, uint32_t* removed,
                       uint16_t* removed2) {
    if (!entry) return;
    for (const EMASKTAGS* kind = eEtags; !kind->is_end(); ++kind) {
        if (!(kind->flags & flags) && !(kind->flags2 & flags2)) continue;
        for (const int16_t tag : kind->tags) {
            if (!tag || !delete_of_note(tag, entry, note)) continue;
            if (removed) *removed |= kind->flags;
            if (removed2) *removed2 |= kind->flags2;
        }
    }
}

void ClearEmptyDetailFlags(int32_t entry, uint32_t& flags, uint16_t& flags2, uint32_t which,
                           uint16_t which2) {
    EMASKTAGS announced, found;
    for (int16_t i = 0; i < kDetailKinds; ++i) {
        const EMASKTAGS& kind = eEtags[i];
        announced.flags |= kind.flags;
        announced.flags2 |= kind.flags2;
        if (!(kind.flags & which & flags) && !(kind.flags2 & which2 & flags2)) continue;
        if (!ExistEntryDetails(EETAGS_INDEX(i), entry)) continue;
        found.flags |= kind.flags;
        found.flags2 |= kind.flags2;
    }
    set_bits(flags, which & announced.flags & ~found.flags, false);
    set_bits(flags2, which2 & announced.flags2 & ~found.flags2, false);
}
