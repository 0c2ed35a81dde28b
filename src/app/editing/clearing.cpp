#include "app/editing/clearing.h"

#include <algorithm>
#include <optional>
#include <set>

#include "app/editing/measures/measure_items.h"
#include "app/editing/measures/staff_items.h"
#include "app/editing/measures/tap_tempo_notes.h"
#include "app/editing/notes/mirrors.h"
#include "app/editing/notes/rests.h"
#include "app/editing/notes/rhythm.h"
#include "app/editing/notes/ties.h"
#include "app/editing/shape_places.h"
#include "engine/records/tags.h"
#include "engine/score/entries/entry_chain.h"
#include "engine/score/frames/cells.h"
#include "engine/score/frames/frame.h"
#include "engine/score/marks/smart_shape_marks.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/pickup.h"
#include "engine/score/performance/tempo.h"
#include "engine/score/pitch/key.h"
#include "engine/score/staves/staff_flags.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/store/tables/details.h"
#include "engine/store/tables/others.h"
#include "platform/texts.h"
#include "texts/2200-region-edits.h"

namespace {

void make_plain_rest(TENTRY& entry) {
    DeleteEntryDetails(entry.entnum, ~uint32_t(kHasTuplets), UINT16_MAX);
    entry.NoteToRest();
}

// Shapes go from both their ends, and the frame was loaded before.
void forget_lost_details(TGRAF& frame) {
    for (TENTRY& entry : frame.entries) ClearEmptyDetailFlags(entry.entnum, entry.flags, entry.flags2);
}

// Where no cut is made, entries go by their starts.
void cut_at(TGRAF& frame, ODU position, Gap gap) {
    const ODU start = frame.entry(0)->elldur;
    const bool in_tuplet = std::ranges::any_of(frame.tuplets, [&](const TupletRec& tuplet) {
        const ODU begin = frame.entry(tuplet.first)->elldur;
        return begin < position && position < begin + tuplet.span;
    });
    if (position <= start || position % kShortestPiece != 0 || (in_tuplet && gap == Gap::kRests)) return;
    frame.SplitTGF(position, false, false, start, true);
    frame.relDur(start, true);
}

// Times in tuplets are rounded: what starts one unit before a cut starts there.
bool starts_in(const MeasureSpan& span, ODU time) { return span.holds(time + 1); }

void clear_span(const FramePlace& place, Gap gap) {
    TGRAF frame;
    frame.fetch_GHFRAME(place.staff, place.measure, place.layer);
    if (!frame.CountEntries()) return;
    const ODU start = frame.entry(0)->elldur;
    const TIMESIG metre(place.staff, place.measure);
    if (IsWholeMeasureRest(frame)) {
        if (gap == Gap::kRests) return;
        frame.entry(0)->duration = metre.CalcTotalDuration() - start;
        frame.relDur(start, true);
    }
    const auto [from, to] = place.span;
    cut_at(frame, from, gap);
    if (to != kMeasureEnd) cut_at(frame, to + 1, gap);

    for (int16_t i = frame.CountEntries(); i-- > 0;) {
        TENTRY& entry = *frame.entry(i);
        if (!starts_in(place.span, entry.elldur)) continue;
        if (gap == Gap::kClosed || entry.IsGraceNote())
            frame.DeleteTGFEntry(i, true, true, true);
        else if (entry.is_note())
            make_plain_rest(entry);
    }
    forget_lost_details(frame);
    frame.relDur(start, true);
    ReduceEntries(frame, metre, {.all_rests = gap == Gap::kRests, .merge = gap == Gap::kRests});
    if (gap == Gap::kClosed) frame.rebeam(metre, from, kMeasureEnd, false, false);
    frame.harm_const(place.staff, place.measure, false, nullptr, true);
    SaveFrame(frame, place.staff, place.measure, place.layer);
}

// Clefs inside the measure move up with their notes.
void close_gap_of_clefs(int16_t staff, int16_t measure, MeasureSpan span) {
    const GFHOLD cell(staff, measure);
    if (!cell.TestClefList()) return;
    const ODU from = std::max(span.from, GetMeasureStart(measure));
    CLEFENUM change;
    for (int16_t i = 0; cell.GetMidMeasureClef(i, &change); ++i) {
        const ODU old(change.position);
        if (old > from) change.position = int16_t(old > span.to ? old - (span.to + 1 - from) : from);
        SaveOther(kClefListTag, uint16_t(cell.clef), i, &change);
    }
    SortClefList(uint16_t(cell.clef), true);
}

void clear_measure(const TMXREGION& region, int16_t measure, Reach reach, Gap gap) {
    const MeasureSpan span = RegionSpan(region, measure);
    for (const int16_t staff : StavesWithin(region, reach)) {
        if (staff == kTapTempoStaff) continue;
        for (const int16_t layer : LayersWithin(reach)) {
            if (span.is_whole())
                del_GHFR(staff, measure, layer);
            else
                clear_span({staff, measure, layer, span}, gap);
        }
        if (!IsMirror(staff, measure)) DeleteDetailsMultiple(kHocketTag, uint16_t(staff), uint16_t(measure));
        if (!span.is_whole() && gap == Gap::kClosed && LayersWithin(reach).size() == kLayers)
            close_gap_of_clefs(staff, measure, span);
    }
}

bool holds_time(const TMXREGION& region, int16_t measure, ODU time) {
    return IsInRegion(region, 0, measure) && starts_in(RegionSpan(region, measure), time);
}

// The note next to a region on the way from a slur's end that lies in it to the other one.
std::optional<SS_ENTRY_ENDPT> note_outside(const TMXREGION& region, Reach reach, const SMARTSHAPE& slur,
                                           bool at_start) {
    const int16_t from = (at_start ? slur.start : slur.end).point.measure;
    const SS_ENTRY_ENDPT stays = at_start ? slur.GetEntryEndPt() : slur.GetEntryStartPt();
    const ODU time = slur.time_of_end(at_start);
    const int step = at_start ? 1 : -1;
    int16_t layer, voice;
    if (!GetEndPointLayer(stays, layer, voice) || !std::ranges::count(LayersWithin(reach), layer)) return {};
    for (int measure = from; measure != stays.measure + step; measure += step) {
        TGRAF frame;
        frame.fetch_GHFRAME(stays.staff, int16_t(measure), layer);
        for (int i = at_start ? 0 : frame.CountEntries() - 1; const TENTRY* entry = frame.entry(int16_t(i));
             i += step) {
            if (entry->entnum == stays.entry) return {};
            if (measure == from && (entry->elldur - time) * step < 0) continue;
            if (entry->is_note() && entry->IsVoice2() == (voice != 0) &&
                !holds_time(region, int16_t(measure), entry->elldur))
                return SS_ENTRY_ENDPT{stays.staff, int16_t(measure), entry->entnum};
        }
    }
    return {};
}

}  // namespace

void ShortenSlurs(const TMXREGION& region, Reach reach) {
    std::set<uint16_t> crossing;
    for (const int16_t edge : {region.start.measure, region.end.measure})
        for (const SMARTSHAPEMEASMARK& mark : LoadSmartShapeMeasMarks(edge)) crossing.insert(mark.shape);
    const std::vector<int16_t> staves = StavesWithin(region, reach);
    for (const uint16_t number : crossing) {
        const SMARTSHAPE slur(number);
        const SSENDPT &start = slur.start.point, &end = slur.end.point;
        if (!slur.IsEntryBasedSlur() || start.staff != end.staff || !std::ranges::count(staves, start.staff))
            continue;
        const bool loses_start = holds_time(region, start.measure, slur.time_of_end(true));
        if (loses_start == holds_time(region, end.measure, slur.time_of_end(false))) continue;
        if (const auto note = note_outside(region, reach, slur, loses_start))
            MoveSlurEnd(slur, loses_start, *note);
    }
}

namespace {

void make_neutral(int16_t measure, int16_t model) {
    MSPEC old(measure), record = NeutralMeasure(WholeMeasure(model));
    const bool other_metre = old.GetTimeSig() != record.GetTimeSig();
    // These tell of items that the staves which weren't cleared may still have.
    record.flags1 |= old.flags1 & (kHasSmartShapeMarks | kHasNumberPositions);
    record.flags2 |= old.flags2 & (kHasMeasureText | kHasOssias | kHasMeasureExpressions);
    record.measure = measure;
    record.SaveMSPEC();
    old.DeleteTimeSig();
    old.DeleteDispTimeSig();
    if (model != measure) CopyOwnKeysAndMetres(model, measure);
    if (other_metre) CreateDefaultTapTempoStaffNotes(measure, measure, true);
}

}  // namespace

bool DeleteGFHOLD(const TMXREGION& region, Reach reach, Gap gap, Progress* progress) {
    // A part of a mirror can only go when it is music of its own.
    for (const int16_t measure : {region.start.measure, region.end.measure}) {
        TMXREGION edge;
        if (RegionSpan(region, measure).is_whole() || !IntersectOrvenaRegion(edge, region, measure)) continue;
        conv_mirror(reach == Reach::kEverything ? MakeStackRegion(kScoreStaves, measure, measure) : edge);
    }
    UnTieRegion(region, reach);
    for (const int16_t measure : RegionMeasures(region)) {
        if (progress && !progress->step(0, measure)) return false;
        clear_measure(region, measure, reach, gap);
    }
    DeleteMirrorsOfLostEntries();
    return true;
}

bool MMEraseRegion(const TMXREGION& region, Gap gap, bool tempo_too) {
    CancellableEdit edit(kUndoClear);
    const std::vector<int16_t> measures = RegionMeasures(region);
    Progress progress(region, int32_t(measures.size()));
    ShortenSlurs(region, Reach::kSelection);
    DeleteInstMeasDetails(region, Reach::kSelection);
    if (CoversAllStaves(region))
        for (const int16_t measure : measures) DeleteMeasureBasedOthers(measure, false);
    if (tempo_too) TempoDef::Delete(region);
    if (!DeleteGFHOLD(region, Reach::kSelection, gap, &progress)) return false;
    edit.end();
    return true;
}

bool MMClearRegion(const TMXREGION& selected, Reach reach) {
    CancellableEdit edit(kUndoClear);
    TMXREGION region = selected;
    ForceFullMeasureSelection(region);
    const std::vector<int16_t> measures = RegionMeasures(region);
    Progress progress(region, int32_t(measures.size()));
    DeleteInstMeasDetails(region, reach);
    if (!DeleteGFHOLD(region, reach, Gap::kRests, &progress)) return false;
    for (const int16_t measure : measures) {
        DeleteMeasureBasedOthers(measure, true);
        make_neutral(measure, std::max<int16_t>(int16_t(measures.front() - 1), 1));
    }
    edit.end();
    return true;
}
