#include "app/editing/measures/measure_shift.h"

#include <algorithm>
#include <vector>

#include "app/editing/measures/measure_items.h"
#include "app/editing/shape_places.h"
#include "app/shell/documents/bookmark.h"
#include "engine/layout/pages/locks.h"
#include "engine/records/tags.h"
#include "engine/score/attached/ossias.h"
#include "engine/score/entries/entry_chain.h"
#include "engine/score/frames/cells.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/measure_numbers.h"
#include "engine/score/measures/measure_rests.h"
#include "engine/score/measures/own_key_and_metre.h"
#include "engine/score/measures/repeats.h"
#include "engine/score/pages/parts.h"
#include "engine/score/staves/staff_styles.h"
#include "engine/score/time/regions.h"
#include "engine/store/current_document.h"
#include "engine/store/notices.h"
#include "engine/store/tables/measure_move.h"
#include "engine/store/tables/others.h"

namespace {

// `by` measures come before `first`; below 0, so many go from there on.
struct Shift {
    int16_t first, by;

    // A measure that goes leaves its number to the first one behind the gap.
    int16_t operator()(int measure) const {
        return int16_t(measure < first ? measure : std::clamp<int>(measure + by, first, kToTheEnd));
    }
};

// An ossia shows the music of a measure.
void shift_ossia_sources(Shift shift) {
    for (eOtherKey key; key.SweepOthers(kOssiaMusicTag);) {
        OssiaMusic fragment;
        LoadOther(key, &fragment);
        fragment.measure = int16_t(std::min(shift(fragment.measure), CountMeasures()));
        SaveOther(key.tag, key.cmper, key.inci, &fragment);
    }
}

// Takes those runs of measures out of the store that end behind `first`.
template <class Run>
std::vector<std::pair<int16_t, Run>> take_runs(int16_t first) {
    std::vector<std::pair<int16_t, Run>> runs;
    for (int16_t start = 0; Run::Sweep(start);)
        if (const Run run(start); run.endMeasure > first) runs.emplace_back(start, run);
    for (const auto& [start, run] : runs) Run::Delete(start);
    return runs;
}

// New measures cut a rest in two; what is too short then is no longer one.
void shift_measure_rests(Shift shift) {
    for (auto [start, rest] : take_runs<MULTIMEASREST>(shift.first)) {
        const int length = rest.endMeasure - start;
        const auto save = [&rest = rest, length](int16_t from, int16_t end) {
            rest.endMeasure = end;
            if (end - from >= std::clamp<int>(rest.minimumMeasures, 1, std::max(length, 1))) rest.Save(from);
        };
        const int16_t end = shift(rest.endMeasure);
        const bool is_cut = shift.by > 0 && start < shift.first;
        if (is_cut) save(start, shift.first);
        save(shift(is_cut ? shift.first : start), end);
    }
}

// New measures join the system of the measure that they come before.
void shift_frozen_groups(Shift shift) {
    for (auto [old_start, group] : take_runs<FREEZMEAS>(shift.first)) {
        const int16_t start = old_start == shift.first ? old_start : shift(old_start);
        group.endMeasure = shift(group.endMeasure);
        if (group.locked && group.endMeasure > start) group.Save(start);
    }
}

void shift_styles(Shift shift) {
    const MEASPOINT at(shift.first, 0);
    for (const int16_t staff : AllStaves()) {
        STAFFSTYLE_ASSIGN_LIST styles(staff);
        if (shift.by > 0 ? styles.InsertMeasures(at, shift.by)
                         : styles.DeleteMeasures(at, int16_t(-shift.by)))
            styles.SaveStaffStyleAssignmentList(staff);
    }
}

// What names measures, or lies under the first one of several.
void shift_records(Shift shift) {
    shift_ossia_sources(shift);
    BOOKMARK::ChangeMeasures(
        [shift](int16_t& measure) { measure = std::min(shift(measure), CountMeasures()); });
    for (const int16_t part : ScoreAndParts()) {
        const StCurrentPart there(part);
        shift_measure_rests(shift);
        shift_frozen_groups(shift);
        shift_styles(shift);
    }
}

// What a cell owns under other numbers.
void empty_cell(int16_t staff, int16_t measure) {
    for (int16_t layer = 0; layer < kLayers; ++layer) del_GHFR(staff, measure, layer);
    GFHOLD(staff, measure).DeleteClefList();
    GFHOLD::DeleteGFHOLD(staff, measure);
    FLOATS::Delete(staff, measure);
}

}  // namespace

void InsertMeasuresAndShiftRecords(int16_t first, int16_t count) {
    const StCurrentPart score(0);
    const MSPEC neighbour = WholeMeasure(std::max<int16_t>(int16_t(first - 1), 1));
    MoveRegionsForInsert(first, count);
    MoveMeasures({first, count});
    for (int16_t measure = first; measure < first + count; ++measure) {
        MSPEC added = NeutralMeasure(neighbour);
        added.measure = measure;
        added.SaveMSPEC();
    }
    shift_records({first, count});
    MoveShapesForInsert(first, count);
    UpdateTextRepeatTargetsAfterInsert(first, count);
    notices::times_changed(true);
}

void RemoveMeasuresAndShiftRecords(int16_t first, int16_t count) {
    const StCurrentPart score(0);
    MoveShapesForDelete(first, count);
    const std::vector<int16_t> staves = AllStaves();
    for (int16_t measure = first; measure < first + count; ++measure) {
        for (const int16_t staff : staves) empty_cell(staff, measure);
        MSPEC record(measure);
        record.DeleteTimeSig();
        record.DeleteDispTimeSig();
    }
    MoveMeasures({first, int16_t(-count)});
    for (auto measure = int16_t(first + count); measure-- > first;) MoveRegionsForDelete(measure);
    shift_records({first, int16_t(-count)});
    UpdateTextRepeatTargetsAfterDelete(first, count);
    notices::times_changed(true);
}
