#include "engine/score/entry_details.h"

#include <algorithm>

#include "engine/records/entry_flags.h"
#include "engine/records/tags.h"
#include "engine/score/asks.h"
#include "engine/store/entry_details.h"

const EMASKTAGS eEtags[kDetailKinds + 1] = {
    {kHasChords, 0, {kChordTag, kFretboardOffsetTag}},
    {kHasNoteAlterations,
     0,
     {kEntrySizeTag, kNoteAlterationTag, kAccidentalAlterationTag, kTablatureStringTag}},
    {kHasArticulations, 0, {kArticulationAssignmentTag}},
    {kHasLyrics, 0, {kChorusTag, kSectionTag, kVerseTag, kLyricEntryTag}},
    {kHasBeamExtensions, 0, {kDownBeamExtensionTag, kUpBeamExtensionTag}},
    {kHasBeamBreaks, 0, {kBeamBreakTag}},
    {kHasBeamAlterations,
     0,
     {kUpBeamTag, kDownBeamTag, kUpSecondaryBeamTag, kDownSecondaryBeamTag, kCustomDownStemTag, kStemTag,
      kCustomUpStemTag, kBeamStubTag, kBeamedStemTag}},
    {kHasCrossStaffNotes, 0, {kCrossStaffTag}},
    {kHasCrossStaffNotes, 0, {}},
    {kHasPerformanceData, 0, {kPerformanceTag}},
    {kHasDotOrTieAlterations, 0, {kDotOffsetTag}},
    {kHasTuplets, 0, {kTupletTag}},
    {0, kHasNoteExpressions, {kNoteExpressionTag}},
    {0, kHasSmartShapes, {kSmartShapeEntryMarkTag, kSmartShapeLyricMarkTag}},
    {kHasDotOrTieAlterations, 0, {kTieStartTag, kTieEndTag}},
    {},
};

bool ExistEntryDetails(EETAGS_INDEX kind, int32_t entry) {
    return std::ranges::any_of(eEtags[kind].tags,
                               [&](int16_t tag) { return tag && ExistEntryDetail(tag, entry); });
}

void DeleteEntryDetails(int32_t entry, uint32_t flags, uint16_t flags2) {
    if (!entry) return;
    if (flags2 & kHasSmartShapes) DeleteSmartShapesOfEntry(entry);
    for (const EMASKTAGS* kind = eEtags; !kind->is_end(); ++kind)
        if (kind->flags & flags || kind->flags2 & flags2)
            for (const int16_t tag : kind->tags)
                if (tag) DeleteEntryDetailsMultiple(tag, entry);
}

void DeleteAllEntryDetails(int32_t entry) { DeleteEntryDetails(entry, ~0u, 0xFFFF); }
