#include "app/editing/measures/measure_items.h"

#include "app/editing/measures/cut_measures.h"
#include "app/editing/measures/tap_tempo_notes.h"
#include "engine/score/marks/separates.h"
#include "engine/score/measures/beat_chart.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/own_key_and_metre.h"
#include "engine/score/measures/text_repeats.h"
#include "engine/score/pages/parts.h"
#include "engine/score/staves/staff.h"
#include "engine/score/time/regions.h"
#include "engine/store/current_document.h"
#include "engine/store/notices.h"
#include "engine/store/record_kinds.h"
#include "engine/store/tables/others.h"

namespace {

constexpr uint16_t kRepeatFlags = kHasEnding | kHasTextRepeats;

void take_bits(uint16_t& word, uint16_t from, uint16_t mask) {
    word = uint16_t((word & ~mask) | (from & mask));
}

TIMESIG with_own_lists(const TIMESIG& metre) {
    TIMESIG copy;
    copy.DeepCopyTimeSig(metre);
    return copy;
}

void take_metres(MSPEC& to, const MSPEC& from) {
    TIMESIG shown;
    from.GetDispTimeSig(shown);
    to.DeleteTimeSig();
    to.DeleteDispTimeSig();
    to.SetTimeSig(with_own_lists(from.GetTimeSig()));
    to.SetDispTimeSig(with_own_lists(shown));
    take_bits(to.flags3, from.flags3, kShowsOtherMetre);
}

void take_metres(FLOATS& to, const FLOATS& from) {
    TIMESIG real, shown;
    from.GetTimeSig(real);
    from.GetDispTimeSig(shown);
    to.DeleteTimeSig();
    to.DeleteDispTimeSig();
    to.SetTimeSig(with_own_lists(real));
    if (from.flags & kShowsOtherOwnMetre) to.SetDispTimeSig(with_own_lists(shown));
    take_bits(to.flags, from.flags, kHasOwnMetre | kShowsOtherOwnMetre);
}

void copy_own(int16_t staff, CopyPair measure, const MeasureItems& items) {
    FLOATS from, to;
    if (!from.Load(staff, measure.from)) return;
    const bool key = items.has(kKeyItem) && from.flags & kHasOwnKey;
    const bool metre = items.has(kMetreItem) && from.flags & kHasOwnMetre;
    if (!key && !metre) return;
    to.Load(staff, measure.to);
    if (key) to.key = from.key, to.flags |= kHasOwnKey;
    if (metre) take_metres(to, from);
    to.Save(staff, measure.to);
}

void take_records(int16_t to, int16_t from, const MeasureItems& items) {
    for (const RecordKind& kind : RecordKinds()) {
        if (kind.item.of != RecordItem::kMeasure || !items.test(kind.item.kind)) continue;
        if (!CopyOthers(kind.tag, uint16_t(from), uint16_t(to))) continue;
        if (kind.item == kRepeatItem) notices::times_changed(true);
        if (kind.item == kTempoItem) notices::times_changed(false);
    }
}

// Clearing an item is copying it from a measure that has nothing, under a number without records.
void take_items(MSPEC& to, const MSPEC& from, const MeasureItems& items) {
    if (items.has(kKeyItem)) to.key = from.key;
    if (items.has(kMetreItem)) take_metres(to, from);
    if (items.has(kWidthItem)) to.width = from.width;
    if (items.has(kBeatChartItem)) take_bits(to.flags1, from.flags1, kPositioningMask | kEvenSpacing);
    if (items.has(kRepeatItem)) {
        to.SetHasForwardRepeatBar(from.HasForwardRepeatBar());
        to.SetHasBackwardRepeatBar(from.HasBackwardRepeatBar());
        take_bits(to.flags2, from.flags2, kRepeatFlags);
    }
    if (items.has(kNumberItem)) take_bits(to.flags1, from.flags1, kHasNumberPositions);
    if (items.has(kSplitPointItem)) take_bits(to.flags1, from.flags1, kHasSplitPoints);
    if (items.has(kPageBreakItem)) take_bits(to.flags3, from.flags3, kPageBreak);
    if (items.has(kSystemBreakItem)) take_bits(to.flags2, from.flags2, kSystemBreak);
    if (items.has(kExtraSpaceItem)) to.frontSpace = from.frontSpace, to.backSpace = from.backSpace;
    if (items.has(kBarlineItem)) {
        to.SetBarline(false, from.GetBarline(false), from.barShape);
        to.SetBarline(true, from.GetBarline(true), from.leftBarShape);
    }
    take_records(to.measure, from.measure, items);
}

}  // namespace

void CopyPartialOthers(const TMXREGION& region, const TMXMUSICPOINT& destination, const MeasureItems& items) {
    if (GetInst(destination) == kTapTempoStaff) return;
    for (const CopyPair measure : PairMeasures(region, destination)) {
        MSPEC to;
        if (measure.from == measure.to || !to.LoadMSPEC(measure.to)) continue;
        for (const int16_t staff : RegionStaves(region)) copy_own(staff, measure, items);
        const MSPEC from(measure.from);
        const bool other_metre = items.has(kMetreItem) && to.GetTimeSig() != from.GetTimeSig();
        take_items(to, from, items);
        to.SaveMSPEC();
        if (other_metre) CreateDefaultTapTempoStaffNotes(measure.to, measure.to, true);
    }
}

void DeletePartialOthers(const MeasureItems& items, int16_t measure) {
    MSPEC record, nothing;
    if (!record.LoadMSPEC(measure)) return;
    nothing.ResetToDefault();
    nothing.SetBarline(true, kNormalBarline);
    MeasureItems cleared = items;
    cleared.reset(kKeyItem).reset(kMetreItem).reset(kWidthItem);
    take_items(record, nothing, cleared);
    record.SaveMSPEC();
}

void DeleteMeasureBasedOthers(int16_t measure, bool tempo_too) {
    MeasureItems items{kRepeatItem, kSplitPointItem, kBeatChartItem};
    items.set(kTempoItem, tempo_too);
    DeletePartialOthers(items, measure);
    for (const int16_t part : ScoreAndParts()) {
        const StCurrentPart there(part);
        if (BEATCHART::Exist(measure, 0)) DeletePartialOthers({kBeatChartItem}, measure);
    }
}

MSPEC NeutralMeasure(const MSPEC& model) {
    MSPEC record;
    record.ResetToDefault();
    take_items(record, model, {kKeyItem, kMetreItem, kWidthItem});
    take_bits(record.flags1, model.flags1, kEvenSpacing);
    if (!model.uses_beat_chart()) record.set_positioning(model.positioning());
    return record;
}

MSPEC WholeMeasure(int16_t measure) {
    MSPEC record(measure);
    if (const int16_t beside = WholeMeasureBeside(0, measure)) {
        const MSPEC whole(beside);
        TIMESIG shown;
        whole.GetDispTimeSig(shown);
        record.SetTimeSig(whole.GetTimeSig());
        record.SetDispTimeSig(shown);
        take_bits(record.flags3, whole.flags3, kShowsOtherMetre);
    }
    return record;
}

void CopyOwnKeysAndMetres(int16_t from, int16_t to) {
    for (const int16_t staff : AllStaves()) {
        copy_own(staff, {from, to}, {kKeyItem, kMetreItem});
        UpdateFloatKeyAndTimeRecords(staff, to, to);
    }
}
