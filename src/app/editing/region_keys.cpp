#include "app/editing/region_keys.h"

#include "app/editing/current_region.h"
#include "app/editing/region_highlight.h"
#include "app/shell/tool_messages.h"
#include "app/shell/view_positions.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/pickup.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/score/time/region_steps.h"
#include "engine/score/time/regions.h"

namespace {

bool spans_all_measures(const TMXREGION& region) {
    return region.start.measure == 1 && region.end.measure == CountMeasures() &&
           IsFullMeasureSelection(region);
}

// `towards` is the edge that grows in the key's direction. A region that can't grow shrinks at the other.
void choose_edge(RegionEdge& anchor, RegionEdge towards, bool complete) {
    if (complete)
        anchor = towards == kMovesStart ? kMovesEnd : kMovesStart;
    else if (anchor == kMovesNone)
        anchor = towards;
}

void step_left(TMXREGION& region, bool by_measure) {
    choose_edge(region.horizontalAnchor, kMovesStart, spans_all_measures(region));
    if (region.horizontalAnchor == kMovesStart)
        by_measure ? ExtendLeft(region, 1) : void(ExtendLeftByOneEntry(region));
    else
        by_measure ? void(ContractFromRight(region, 1)) : ContractFromRightByOneEntry(region);
}

void step_right(TMXREGION& region, bool by_measure) {
    choose_edge(region.horizontalAnchor, kMovesEnd, spans_all_measures(region));
    if (region.horizontalAnchor == kMovesEnd)
        by_measure ? ExtendRight(region, 1) : void(ExtendRightByOneEntry(region));
    else
        by_measure ? void(ContractFromLeft(region, 1)) : ContractFromLeftByOneEntry(region);
}

void step_up(TMXREGION& region) {
    choose_edge(region.verticalAnchor, kMovesStart, IsStackSelection(region));
    region.verticalAnchor == kMovesStart ? ExtendUp(region, 1) : ContractFromBottom(region);
}

void step_down(TMXREGION& region) {
    choose_edge(region.verticalAnchor, kMovesEnd, IsStackSelection(region));
    region.verticalAnchor == kMovesEnd ? void(ExtendDown(region, 1)) : ContractFromTop(region);
}

void show_moving_edge(const TMXREGION& region) {
    const TMXMUSICPOINT& upright = region.verticalAnchor == kMovesEnd ? region.end : region.start;
    const TMXMUSICPOINT& across = region.horizontalAnchor == kMovesEnd ? region.end : region.start;
    MoveToMeasure(GetInst(upright), across.measure);
}

}  // namespace

bool ExtendMassSelect(TMXREGION& region, const TM_KEYDOWN_DATA& key, bool tap_tempo) {
    if (region.IsOrvenaRegionEmpty() || !key.shift) return false;
    switch (key.virtual_key) {
        case platform::kHomeKey:
            region.start.measure = 1;
            region.start.odu = GetMeasureStart(1);
            region.horizontalAnchor = kMovesStart;
            return true;
        case platform::kEndKey:
            region.end.measure = CountMeasures();
            region.end.odu = kMeasureEnd;
            region.horizontalAnchor = kMovesEnd;
            return true;
        case platform::kPageUpKey:
            region.start.slot = tap_tempo ? int16_t(1) : GetTopInstrumentSlot(region);
            region.verticalAnchor = kMovesStart;
            return true;
        case platform::kPageDownKey:
            region.end.slot = CountInstruments(region.start.list);
            region.verticalAnchor = kMovesEnd;
            return true;
        case platform::kLeftKey:
            step_left(region, key.option);
            return true;
        case platform::kRightKey:
            step_right(region, key.option);
            return true;
        case platform::kUpKey:
            step_up(region);
            return true;
        case platform::kDownKey:
            step_down(region);
            return true;
        default:
            return false;
    }
}

bool ExtendMassSelectCurrent(const TM_KEYDOWN_DATA& key, bool tap_tempo) {
    TMXREGION region = GetCurrentRegion(false);
    if (!ExtendMassSelect(region, key, tap_tempo)) return false;
    SelectRegion(region);
    show_moving_edge(region);
    return true;
}
