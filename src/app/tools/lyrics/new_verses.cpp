#include "app/tools/lyrics/new_verses.h"

#include <algorithm>

#include "app/tools/lyrics/assignments.h"
#include "engine/records/entry_flags.h"
#include "engine/reports/cell.h"
#include "engine/reports/find_entries.h"
#include "engine/score/frames/layers.h"
#include "engine/score/marks/baselines.h"
#include "engine/score/measures/measure.h"
#include "engine/score/staves/staff.h"

namespace {

// Of the staff's notes with their stems, from its middle line. In voices that share a staff, stems point down
// from low notes, too.
OVPU lowest_of_notes(int16_t staff) {
    OVPU lowest;
    const EntryWalkFilter all{.staff = staff, .firstMeasure = 1, .lastMeasure = CountMeasures()};
    IterateEntryReports(all, [&](const WalkedEntry& walked) {
        const auto& [entry, cell, on_page] = walked;
        OFIX bottom = entry.bounds.bottom;
        if (entry.stem != EBOUNDRECT()) bottom = std::min(bottom, entry.stem.bottom);
        const OVPU middle = STAFFSPEC(staff, cell.measure, entry.elapsed).GetHarmonicMidLine(cell.referenceY);
        lowest = std::min(lowest, cell.PageToCell({0, to_ovpu(bottom)}).y - middle);
        return true;
    });
    return lowest;
}

}  // namespace

bool IsSung(int16_t staff, LyricName lyric) {
    for (int16_t layer = 0; layer < kLayers; ++layer)
        for (LayerWalk walk(staff, layer, {1, 0}, 1); walk.next();)
            if (walk.entry.flags & kHasLyrics && AssignmentOf(walk.entry.entnum, lyric)) return true;
    return false;
}

void PlaceNewLyric(int16_t staff, LyricName lyric) {
    const auto moved = [=](int16_t number) {
        BASELINES line;
        return line.LoadLyricBaselinesRecord(lyric.tag, 0, staff, number) < 0
                   ? std::nullopt
                   : std::optional(line.displacement);
    };
    if (moved(lyric.number)) return;
    const OVPU letters = -LyricLineStep(lyric.tag);
    const int32_t down = lyric.number > 1 && moved(lyric.number - 1)
                             ? *moved(lyric.number - 1)
                             : (lowest_of_notes(staff) - letters - BaselineOfPiece({lyric.tag, 1})).value;
    for (int16_t number = 1; number <= lyric.number && down < 0; ++number)
        if (!moved(number)) BASELINES{down}.SaveLyricBaselinesRecord(lyric.tag, 0, staff, number);
}
