#include "app/editing/measures/renaming.h"

#include "app/shell/documents/bookmark.h"
#include "engine/layout/pages/locks.h"
#include "engine/records/tags.h"
#include "engine/score/attached/ossias.h"
#include "engine/score/measures/measure_rests.h"
#include "engine/score/pages/parts.h"
#include "engine/score/staves/staff_styles.h"
#include "engine/score/time/regions.h"
#include "engine/store/current_document.h"
#include "engine/store/tables/others.h"

namespace {

void save_run(int16_t start, FREEZMEAS system) { system.Save(start, system.locked); }
void save_run(int16_t start, const MULTIMEASREST& rest) { rest.Save(start); }

}  // namespace

template <class Run>
void MeasureRenaming::rename_runs() const {
    Runs<Run> moved;
    std::vector<int16_t> old_starts;
    for (int16_t start = 0; Run::Sweep(start);) {
        const Run run(start);
        const Runs<Run> now = renamed(start, run);
        if (now.size() == 1 && now[0].first == start && now[0].second.endMeasure == run.endMeasure) continue;
        old_starts.push_back(start);
        moved.insert(moved.end(), now.begin(), now.end());
    }
    for (const int16_t start : old_starts) Run::Delete(start);
    for (const auto& [start, run] : moved) save_run(start, run);
}

void MeasureRenaming::carry_out() const {
    for (eOtherKey key; key.SweepOthers(kOssiaMusicTag);) {
        OssiaMusic fragment;
        LoadOther(key, &fragment);
        fragment.measure = renamed(fragment.measure);
        SaveOther(key.tag, key.cmper, key.inci, &fragment);
    }
    BOOKMARK::ChangeMeasures([this](int16_t& measure) { measure = renamed(measure); });
    for (const int16_t part : ScoreAndParts()) {
        const StCurrentPart there(part);
        rename_runs<FREEZMEAS>();
        rename_runs<MULTIMEASREST>();
        for (const int16_t staff : AllStaves())
            if (STAFFSTYLE_ASSIGN_LIST styles(staff); rename(styles))
                styles.SaveStaffStyleAssignmentList(staff);
    }
}
