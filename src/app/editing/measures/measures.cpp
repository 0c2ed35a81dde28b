#include "app/editing/measures/measures.h"

#include <algorithm>
#include <map>

#include "app/editing/clearing.h"
#include "app/editing/clips/moved_items.h"
#include "app/editing/measures/measure_items.h"
#include "app/editing/measures/measure_shift.h"
#include "app/editing/measures/rebar.h"
#include "app/editing/measures/staff_items.h"
#include "app/editing/measures/tap_tempo_notes.h"
#include "app/editing/notes/rests.h"
#include "app/editing/notes/rhythm.h"
#include "app/editing/notes/ties.h"
#include "app/shell/current_view.h"
#include "engine/layout/pages/even_systems.h"
#include "engine/layout/pages/locks.h"
#include "engine/layout/spacing/spacing.h"
#include "engine/layout/update.h"
#include "engine/score/frames/cells.h"
#include "engine/score/frames/frame.h"
#include "engine/score/measures/beat_chart.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/pickup.h"
#include "engine/score/pages/pages.h"
#include "engine/score/pages/parts.h"
#include "engine/score/performance/tempo.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/score/staves/staff_styles.h"
#include "platform/texts.h"
#include "texts/1300-adding-measures.h"
#include "texts/2200-region-edits.h"

namespace {

void show_changes(bool lay_out, const ChangedPages& pages) {
    if (lay_out) {
        Force_UpdateLayout(false);
        pages.space_evenly();
    }
    SetTamsorScrollRange();
    if (lay_out) NewUpdateMusicView(kUpdateSoon);
}

void show_place_of_deleted(int16_t measure) {
    if (GetTmxView() != kPageView) {
        SetMeasureScrollVal(std::min(GetMeasureScrollVal(), CountMeasures()), kScrollQuietly);
        return;
    }
    const int16_t page = FindPage(std::min(measure, CountMeasures()));
    if (page && page != GetPageScrollVal()) SetPageScrollVal(page, kScrollAndInvalidate);
}

// By staff.
using Clefs = std::map<int16_t, int16_t>;

Clefs clefs_at(int16_t measure) {
    Clefs clefs;
    for (const int16_t staff : AllStaves()) clefs[staff] = GetCurrentClef(staff, measure, 0);
    return clefs;
}

// A measure without a cell goes on with the clef before it, and that can be another one now.
void keep_clefs(int16_t measure, const Clefs& clefs) {
    for (const auto& [staff, clef] : clefs) {
        if (!MSPEC::Exist(measure) || GetCurrentClef(staff, measure, 0) == clef) continue;
        GFHOLD cell;
        cell.clef = clef;
        cell.SaveGFHOLD(staff, measure);
    }
}

// Saving a frame links its entries to those of its neighbours.
void link_entries(int16_t measure) {
    TGRAF frame;
    for (const int16_t staff : AllStaves())
        for (int16_t layer = 0; layer < kLayers; ++layer)
            if (frame.fetch_GHFRAME(staff, measure, layer))
                frame.SaveTGRAF(staff, measure, layer, nullptr, kLeaveTies, false, false, false);
}

// Only the first measure can be a pickup: elsewhere its music needs rests to stand at its time.
void lead_in_with_rests(int16_t measure) {
    TGRAF frame;
    for (const int16_t staff : AllStaves())
        for (int16_t layer = 0; layer < kLayers && staff != kTapTempoStaff; ++layer) {
            frame.fetch_GHFRAME(staff, measure, layer);
            if (!frame.CountEntries() || frame.entry(0)->elldur == 0) continue;
            const ODU start = frame.entry(0)->elldur;
            frame.relDur(0, true);
            AddTgrafRests(frame, start, kPadRest, 0);
            ReduceEntries(frame, TIMESIG(staff, measure), {.to = start - 1});
            SaveFrame(frame, staff, measure, layer);
        }
    CreateDefaultTapTempoStaffNotes(measure, measure, true);
    for (const int16_t part : ScoreAndParts()) {
        const StCurrentPart there(part);
        DeleteBeatChart(measure);
    }
}

void take_widths_of_parts(int16_t model, int16_t measure) {
    for (const int16_t part : ScoreAndParts()) {
        const StCurrentPart there(part);
        MSPEC record(measure);
        const int16_t width = MSPEC(model).width;
        if (std::exchange(record.width, width) != width) record.SaveMSPEC();
    }
}

// When a locked system got enough measures for another one, all are divided into some of about its old
// length.
void divide_grown_system(int16_t first, int16_t count) {
    for (int16_t start = 0; FREEZMEAS::Sweep(start) && start <= first;) {
        FREEZMEAS system(start);
        const int length = system.endMeasure - start, before = length - count;
        if (system.endMeasure < first + count || before < 1) continue;
        const int systems = length / before;
        for (int i = 0; systems > 1 && i < systems; ++i) {
            system.endMeasure = int16_t(start + length * (i + 1) / systems);
            system.Save(int16_t(start + length * i / systems));
        }
        return;
    }
}

void create_measures(int16_t first, int16_t count) {
    const bool moves_music = first <= CountMeasures();
    const auto behind = int16_t(first + count);
    const Clefs first_clefs = moves_music && first == 1 ? clefs_at(1) : Clefs();
    if (moves_music) {
        InsertMeasuresAndShiftRecords(first, count);
    } else {
        for (int16_t measure = first; measure < behind; ++measure)
            NeutralMeasure(WholeMeasure(int16_t(measure - 1))).InsertMSPEC(measure);
    }

    const int16_t model = first > 1 ? int16_t(first - 1) : behind;
    for (int16_t measure = first; measure < behind; ++measure) {
        CopyOwnKeysAndMetres(model, measure);
        take_widths_of_parts(model, measure);
    }
    if (moves_music) {
        keep_clefs(first, first_clefs);
        if (first == 1 && GetMeasureStart(1) > 0) {
            lead_in_with_rests(behind);
            for (int16_t measure = 2; measure <= behind && MSPEC::Exist(int16_t(behind + 1)); ++measure)
                take_widths_of_parts(int16_t(behind + 1), measure);
            ApplyAutomaticSpacing(1, behind, 0);
        }
        link_entries(int16_t(first - 1));
    }
    CreateDefaultTapTempoStaffNotes(first, int16_t(behind - 1), false);
}

void remove_measures(int16_t first, int16_t count) {
    const Clefs clefs = clefs_at(int16_t(first + count));
    RemoveMeasuresAndShiftRecords(first, count);
    if (first == 1 && GetPickupValue(1) > 0) SetPickup(0);
    keep_clefs(first, clefs);
    link_entries(first);
}

void remove_time_from_styles(const MEASRANGE& range) {
    for (const int16_t part : ScoreAndParts()) {
        const StCurrentPart there(part);
        for (const int16_t staff : AllStaves())
            if (STAFFSTYLE_ASSIGN_LIST styles(staff); styles.DeleteRange(range))
                styles.SaveStaffStyleAssignmentList(staff);
    }
}

// What hangs on the last measure of `gap` behind it moves up to it, as the notes there did.
void move_items_up(const TMXREGION& gap) {
    const int16_t measure = gap.end.measure;
    const auto [from, to] = RegionSpan(gap, measure);
    const auto time = [&, from = from, to = to](int16_t staff) {
        const ODU end = TIMESIG(staff, measure).CalcTotalDuration(), behind = std::min(to + 1, end);
        const ODU start = std::clamp(from, std::min(GetMeasureStart(measure), behind), behind);
        clips::TimeMapping time{clips::Timeline(measure), clips::Timeline(measure)};
        time.from.add(behind, end, false, true);
        time.to.add(start, start + end - behind, false, true);
        return time;
    };
    if (to >= MSPEC(measure).GetMeasureDuration() - 1) return;
    const std::vector<int16_t> staves = AllStaves();
    for (const int16_t staff : staves) clips::MoveStaffItems(staff, time(staff));
    clips::MoveExpressions(staves, time(0));
}

// What was taken out of the one or two measures of `gap` is made up for with the music behind.
bool close_gap(const TMXREGION& gap) {
    move_items_up(gap);
    Rebar rebar{.layers = Reach::kEverything, .fill_empty = true, .fill_short = true};
    for (const int16_t staff : AllStaves())
        for (const int16_t measure : RegionMeasures(gap)) {
            const auto [from, to] = RegionSpan(gap, measure);
            const ODU start = GetMeasureStart(measure), end = TIMESIG(staff, measure).CalcTotalDuration();
            const ODU before = std::clamp(from, start, std::max(start, end)) - start;
            rebar.lengths.push_back({staff, measure, before + (to < end ? end - to - 1 : ODU(0)), start});
        }
    remove_time_from_styles(MEASRANGE(gap));
    return MMReBarMusic(MakeStackRegion(kScoreStaves, gap.start.measure, CountMeasures()), rebar);
}

// The music behind can only move up by a time that notes can have: edges inside of tuplets are rounded.
ODU writable(ODU position) {
    constexpr int kSixteenth = 256;
    return position % kShortestPiece == 0 ? position : scaled(position, 1, kSixteenth) * kSixteenth;
}

// With edges at which the score can be cut; false when nothing is left.
bool fit_to_score(TMXREGION& region) {
    NormalizeMusicRegion(region);
    if (!IsOrvenaRegionValid(region) || !MSPEC::Exist(region.start.measure)) return false;
    TMXMUSICPOINT &start = region.start, &end = region.end;
    if (!MSPEC::Exist(end.measure)) end.measure = CountMeasures(), end.odu = kMeasureEnd;
    start.odu = writable(start.odu);
    if (end.odu != kMeasureEnd) end.odu = writable(end.odu + 1) - 1;
    if (end.odu >= MSPEC(end.measure).GetMeasureDuration() - 1) end.odu = kMeasureEnd;
    return MEASPOINT(start) <= MEASPOINT(end);
}

bool delete_time(TMXREGION region) {
    Progress progress(region, int32_t(RegionMeasures(region).size()));
    const StCurrentPart score(0);
    const bool keeps_first = RegionSpan(region, region.start.measure).from > 0;
    const bool keeps_last = region.end.odu != kMeasureEnd;
    auto first = int16_t(region.start.measure + keeps_first);
    auto count = int16_t(std::max(region.end.measure - keeps_last - first + 1, 0));

    ShortenSlurs(region, Reach::kEverything);
    DeleteInstMeasDetails(region, Reach::kEverything);
    TempoDef::Delete(region);
    if (!DeleteGFHOLD(region, Reach::kEverything, Gap::kClosed, &progress)) return false;
    if (count == CountMeasures()) {
        DeleteMeasureBasedOthers(1, true);
        ++first, --count;
    }
    if (count) remove_measures(first, count);
    if (!keeps_first && !keeps_last) return true;
    region.end.measure -= count;
    if (!keeps_first) region.start.odu = 0;
    return close_gap(region);
}

}  // namespace

int16_t AddMeasures(const NewMeasures& wanted) {
    const auto behind_last = int16_t(CountMeasures() + 1);
    const int16_t first = wanted.before < 1 ? behind_last : std::min(wanted.before, behind_last);
    if (wanted.count < 0 || wanted.count > kMostMeasures - CountMeasures()) return 0;
    CancellableEdit edit(first == behind_last ? kUndoAddMeasures : kUndoInsertMeasures);
    const ChangedPages pages;
    if (const StCurrentPart score(0); wanted.count) {
        if (!wanted.for_old_music) UnTieBarline(first);
        create_measures(first, int16_t(wanted.count));
    }
    for (const int16_t part : wanted.for_old_music ? std::vector<int16_t>() : ScoreAndParts()) {
        const StCurrentPart there(part);
        divide_grown_system(first, int16_t(wanted.count));
    }
    show_changes(wanted.lay_out, pages);
    edit.end();
    return first;
}

bool MMTestMeasure(int16_t measure) {
    if (measure > CountMeasures()) AddMeasures({.count = measure - CountMeasures()});
    return MSPEC::Exist(measure);
}

bool MMDeleteRegion(const TMXREGION& selected, bool lay_out) {
    TMXREGION region = selected;
    if (!fit_to_score(region)) return false;
    CancellableEdit edit(kUndoDeleteMeasures);
    const ChangedPages pages;
    if (!delete_time(region)) return false;
    show_changes(lay_out, pages);
    if (lay_out) show_place_of_deleted(region.start.measure);
    edit.end();
    return true;
}
