#include "engine/layout/pages/marks_over_music.h"

#include <algorithm>
#include <vector>

#include "engine/engraving/expressions/shown_expression.h"
#include "engine/engraving/expressions/tempo_marks.h"
#include "engine/engraving/measuring.h"
#include "engine/engraving/staff_frames.h"
#include "engine/graphics/contexts/bounds.h"
#include "engine/records/staff_lists.h"
#include "engine/reports/drawing_state.h"
#include "engine/score/frames/cells.h"
#include "engine/score/marks/baselines.h"
#include "engine/score/marks/expression_assignments.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/repeats.h"
#include "engine/score/pitch/key.h"
#include "engine/score/pitch/percussion.h"
#include "engine/score/staves/staff.h"
#include "engine/score/time/regions.h"
#include "engine/score/time/time_signature.h"
#include "engine/store/options/option_variables.h"

namespace {

// Of notes, stems, beams and marks, above the top line.
OVPU height_of_music(int16_t staff, int16_t measure) {
    GFHOLD stored;
    if (!stored.LoadGFHOLD(staff, measure)) return 0;
    STAFFRANGELIST definitions;
    definitions.LoadStaffRangeList(staff, measure);
    const STAFFSPEC& definition = definitions.GetStaffSpec(0);
    if (definition.has(kStaffIsHidden) || definition.has(kStaffRepeatsOnlyForced)) return 0;

    const MeasuringScope measuring;
    const StPercussion percussion(definition);
    const MSPEC record(measure);
    const EKeySig key(staff, measure, &definition);
    const TIMESIG metre(staff, measure, &record, &definition);
    const OVPU width(record.width);
    STGRAF frames(staff, 0, measure);
    const uint16_t used = frames.PrepTgrafsForDrawing(
        stored, definitions, key, metre, {.width = width, .naturalWidth = width, .allLayers = true});
    ORVENASTATE state;
    state.staff = staff, state.measure = measure;
    EOBJDATA drawn;
    drawn.StartOrvenaObject(kObjectRepeat);
    for (; frames.layer < kLayers; state.layer = ++frames.layer)
        if (used & 1 << frames.layer)
            frames.mdraw(kPassArticulations | kPassWithoutReports, state, metre, key);
    drawn.EndOrvenaObject();
    const EBOUNDRECT bounds = drawn.GetBoundRect();
    return IsEmpty(bounds) ? OVPU(0) : to_ovpu(bounds.top) - definition.GetStaffTopOVPU(0);
}

constexpr OVPU kGap = 12;

OVPU raise_over(int16_t staff, int16_t measure) {
    const OVPU foot_of_number = uRepeatBracketHeight - uRepeatBracketHookLen + uRepeatBracketTextVPos;
    return height_of_music(staff, measure) + kGap - foot_of_number;
}

constexpr OVPU kMostRaise = 480;

// Over the staff's top line.
OVPU foot_of_tempo(int16_t staff) {
    const STAFFSPEC definition(staff);
    const OVPU half_staff = (definition.GetStaffTopOVPU(0) - definition.GetStaffBottomOVPU(0)) / 2;
    return FetchBaselineDisp(kExpressionBaseline, 0, staff, kExpressionAboveBaselineTag) - half_staff;
}

struct Ending {
    int16_t first, last;
    OVPU raise;

    void Raise() const {
        const auto higher = [this](int16_t& place) { place = saturated<int16_t>(place + raise.value); };
        RepeatEndingStart start(first);
        higher(start.startVert), higher(start.openVert), higher(start.closeVert);
        start.SaveRepeatEndingStart(first);
        RepeatBack closing;
        if (!closing.LoadRepeatBack(last)) return;
        higher(closing.hookVert), higher(closing.openVert);
        closing.SaveRepeatBack(last);
    }
};

}  // namespace

int16_t RaiseOfEnding(int16_t first, int16_t last, bool top_staff_only) {
    const TMXREGION region = MakeStackRegion(kScoreStaves, first, last);
    OVPU raise = 0;
    for (const int16_t staff : RegionStaves(region)) {
        for (const int16_t measure : RegionMeasures(region))
            raise = std::max(raise, raise_over(staff, measure));
        if (top_staff_only) break;
    }
    return int16_t(std::min(raise, kMostRaise).value);
}

void RaiseEndingsOver(int16_t staff) {
    std::vector<Ending> endings;
    for (int16_t measure = 1; measure <= CountMeasures(); ++measure) {
        RepeatEndingStart start;
        if (!(MSPEC(measure).flags2 & kHasEnding) || !start.LoadRepeatEndingStart(measure)) continue;
        Ending ending{measure, RepeatEndingStart::GetEndingLastMeasure(measure), 0};
        for (int16_t covered = measure; covered <= ending.last; ++covered)
            ending.raise = std::max(ending.raise, raise_over(staff, covered) - OVPU(start.openVert));
        ending.raise = std::min(ending.raise, kMostRaise);
        endings.push_back(ending);
    }
    // Side by side they stay at one height.
    const auto follow = [](const Ending& one, Ending& other) {
        other.raise = std::max(one.raise, other.raise);
    };
    for (size_t i = 1; i < endings.size(); ++i)
        if (endings[i].first == endings[i - 1].last + 1) follow(endings[i - 1], endings[i]);
    for (size_t i = endings.size(); i-- > 1;)
        if (endings[i].first == endings[i - 1].last + 1) follow(endings[i], endings[i - 1]);
    for (const Ending& ending : endings)
        if (ending.raise > 0) ending.Raise();
}

void RaiseTempoMarksOver(int16_t staff) {
    int16_t measure = 0, inci = 0;
    while (MeasExprAssign::SweepMeasExprAssigns(measure, inci)) {
        MeasExprAssign mark(measure, inci);
        if (!IsTempoMark(mark)) continue;
        const OVPU raise =
            height_of_music(staff, measure) + kGap - foot_of_tempo(staff) - OVPU(mark.vertOffset);
        if (raise <= 0) continue;
        mark.vertOffset = saturated<int16_t>(mark.vertOffset + std::min(raise, kMostRaise).value);
        mark.SaveExprAssign(measure, inci);
    }
}
