#include "engine/layout/update.h"

#include <algorithm>
#include <map>
#include <tuple>

#include "engine/layout/asks.h"
#include "engine/layout/pages/locks.h"
#include "engine/layout/pages/page_filling.h"
#include "engine/layout/spacing/measure_cache.h"
#include "engine/layout/spacing/spacing.h"
#include "engine/records/region.h"
#include "engine/score/measures/beat_chart.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/measure_rests.h"
#include "engine/score/pages/pages.h"
#include "engine/score/pages/parts.h"
#include "engine/store/asks.h"
#include "engine/store/current_document.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/parts/part_definition.h"
#include "engine/store/undo/edits.h"

namespace {

struct PartLayout {
    MeasureCache measures;
    bool pending = true;  // lines may break elsewhere
};

PartLayout& current_layout(uint16_t list) {
    static std::map<std::tuple<int16_t, int16_t, uint16_t>, PartLayout> layouts;
    return layouts[{CurrOrvenaDocClass::CurrentOrvenaDocument, CurrOrvenaDocClass::CurrentOrvenaPart, list}];
}

// One layout runs at a time, and none while a document is being read. What a nested call wants is done with
// the next one.
class Turn {
public:
    Turn()
        : mine_(!taken_ && CurrOrvenaDocClass::CurrentOrvenaDocument &&
                UndoSettings::undoEnabled != UndoSettings::kSuspended) {
        taken_ |= mine_;
    }
    ~Turn() {
        if (mine_) taken_ = false;
    }
    Turn(const Turn&) = delete;
    Turn& operator=(const Turn&) = delete;
    explicit operator bool() const { return mine_; }

private:
    inline static bool taken_ = false;
    bool mine_;
};

bool is_laid_out() { return PAGESPEC(1).firstSystem != 0; }

// `stretch_only`: of this page, and all else stays as it is.
bool bring_up_to_date(uint16_t list, PageFilling how, int16_t stretch_only = 0) {
    PartLayout& layout = current_layout(list);
    SpaceStaleMeasures();
    layout.pending |= layout.measures.update(list);
    if (!layout.pending && !how.resetSystems && !RecalcGlobals.reflow && !RecalcGlobals.repage) return false;
    bool changed;
    if (stretch_only) {
        changed = StretchPage(layout.measures, stretch_only);
    } else {
        changed = FillPages(layout.measures, how);
        layout.pending = false;
    }
    layout.measures.skip_changes();
    return changed;
}

// What no layout can work with, as damaged files and plug-ins leave it.
void repair_measures() {
    for (int16_t m = 1; m <= CountMeasures(); ++m) {
        MSPEC record(m);
        if (record.width <= 0) record.width = kWidthOfNewMeasure;
        if (record.uses_beat_chart() && !BEATCHART::Exist(m, 0)) record.set_positioning(kPositionNew);
        record.SaveMSPEC();
    }
}

void delete_passing_locks() {
    for (int16_t m = 0; FREEZMEAS::Sweep(m);)
        if (!FREEZMEAS(m).locked) FREEZMEAS::Delete(m);
}

void mark_other_parts() {
    for (const int16_t part : ScoreAndParts()) {
        KCPartDefinition definition;
        if (part == CurrOrvenaDocClass::CurrentOrvenaPart || !definition.LoadPartDefinition(uint16_t(part)) ||
            definition.flags & kPartNeedsRecalculation)
            continue;
        definition.flags |= kPartNeedsRecalculation;
        definition.SavePartDefinition(uint16_t(part));
    }
}

}  // namespace

void EnsureLayout(uint16_t list, int16_t page) {
    const bool keeps_breaks = !RecalcGlobals.autoUpdate && is_laid_out();
    if (const Turn turn; turn) bring_up_to_date(list, {}, keeps_breaks ? page : int16_t(0));
}
void SettleLayout(uint16_t list) {
    if (const Turn turn; turn) bring_up_to_date(list, {});
}
void init_pages(uint16_t list) {
    if (!is_laid_out()) recalc(list);
}

void recalc(uint16_t list, int16_t, bool keep_locks, int32_t, bool other_parts) {
    const Turn turn;
    if (!turn) return;
    Edit edit(kUndoNameLayout);
    repair_measures();
    if (!keep_locks) delete_passing_locks();
    if (RecalcGlobals.respace) ApplyAutomaticSpacing(1, CountMeasures(), 0);
    PartLayout& layout = current_layout(list);
    layout.measures.forget();
    bring_up_to_date(list, {.resetSystems = RecalcGlobals.resetSystems != 0});
    if (other_parts) mark_other_parts();
    edit.end();
    RecalcPageScrollMax();
}

void Force_UpdateLayout(bool reflow, int32_t, int32_t, bool reset_systems) {
    const Turn turn;
    if (!turn) return;
    PartLayout& layout = current_layout(curIUpage);
    layout.pending |= reflow;
    bring_up_to_date(curIUpage, {.resetSystems = reset_systems || RecalcGlobals.resetSystems});
}

void DoUpdateLayout(bool unfreeze, bool region_only, bool redraw) {
    const TMXREGION region = GetCurrentRegion(false), as_stored = GetCurrentRegion(true);
    const int16_t region_part = GetCurrentRegionPartID();
    const bool in_region = region_only && !region.IsOrvenaRegionEmpty();
    ClearCurrentRegion();
    {
        Edit edit(kUndoNameLayout);
        if (unfreeze && in_region)
            KillFrozenMeasures(region.start.measure, region.end.measure);
        else if (unfreeze)
            KillFrozenMeasures(1, CountMeasures());
        if (CurrOrvenaDocClass::CurrentOrvenaPart && DefAutoUpdateMMRests)
            RefreshMultiMeasureRests(kScoreStaves, 1, CountMeasures(), false);
        recalc(curIUpage);
        edit.end();
    }
    SetCurrentRegion(as_stored, region_part);
    if (redraw) NewUpdateMusicView(kUpdateNow);
}

void UpdateLayout_RecalcMeasures() { recalc(curIUpage, 1, true); }

void FlushStaleParts() {
    Edit edit(kUndoNameLayout);
    for (const int16_t part : ScoreAndParts()) {
        const StCurrentPart other(part);
        SpaceStaleMeasures();
    }
    edit.end();
}
