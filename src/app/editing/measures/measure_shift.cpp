#include "app/editing/measures/measure_shift.h"

#include <algorithm>

#include "app/editing/measures/measure_items.h"
#include "app/editing/measures/renaming.h"
#include "app/editing/shape_places.h"
#include "engine/layout/pages/locks.h"
#include "engine/score/entries/entry_chain.h"
#include "engine/score/frames/cells.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/measure_numbers.h"
#include "engine/score/measures/measure_rests.h"
#include "engine/score/measures/own_key_and_metre.h"
#include "engine/score/measures/repeats.h"
#include "engine/score/staves/staff_styles.h"
#include "engine/score/time/regions.h"
#include "engine/store/current_document.h"
#include "engine/store/notices.h"
#include "engine/store/tables/measure_move.h"

namespace {

// `by` measures come before `first`; below 0, so many go from there on.
class Shift : public MeasureRenaming {
public:
    Shift(int16_t first, int16_t by) : first_(first), by_(by) {}

private:
    // A measure that goes leaves its number to the first one behind the gap.
    int16_t shifted(int measure) const {
        return int16_t(measure < first_ ? measure : std::clamp<int>(measure + by_, first_, kToTheEnd));
    }
    int16_t renamed(int measure) const override { return std::min(shifted(measure), CountMeasures()); }

    // New measures join the system of the measure that they come before.
    Runs<FREEZMEAS> renamed(int16_t start, FREEZMEAS system) const override {
        if (system.endMeasure <= first_) return {{start, system}};
        if (start != first_) start = shifted(start);
        system.endMeasure = shifted(system.endMeasure);
        return system.locked && start < system.endMeasure ? Runs<FREEZMEAS>{{start, system}}
                                                          : Runs<FREEZMEAS>();
    }

    // New measures cut a rest in two; what is too short then is no longer one.
    Runs<MULTIMEASREST> renamed(int16_t start, MULTIMEASREST rest) const override {
        if (rest.endMeasure <= first_) return {{start, rest}};
        const int least = std::clamp<int>(rest.minimumMeasures, 1, std::max(rest.endMeasure - start, 1));
        Runs<MULTIMEASREST> rests;
        const auto add = [&](int16_t from, int16_t end) {
            rest.endMeasure = end;
            if (end - from >= least) rests.emplace_back(from, rest);
        };
        const int16_t end = shifted(rest.endMeasure);
        const bool is_cut = by_ > 0 && start < first_;
        if (is_cut) add(start, first_);
        add(shifted(is_cut ? first_ : start), end);
        return rests;
    }

    bool rename(STAFFSTYLE_ASSIGN_LIST& styles) const override {
        const MEASPOINT at(first_, 0);
        return by_ > 0 ? styles.InsertMeasures(at, by_) : styles.DeleteMeasures(at, int16_t(-by_));
    }

    int16_t first_, by_;
};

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
    Shift(first, count).carry_out();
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
    Shift(first, int16_t(-count)).carry_out();
    UpdateTextRepeatTargetsAfterDelete(first, count);
    notices::times_changed(true);
}
