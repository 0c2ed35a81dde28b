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

// By how much the line has another height there than in the piece; nothing when none was stored.
std::optional<OVPU> moved_on(int16_t staff, LyricName lyric) {
    BASELINES line;
    if (line.LoadLyricBaselinesRecord(lyric.tag, 0, staff, lyric.number) < 0) return {};
    return OVPU(line.displacement);
}

}  // namespace

bool IsSung(int16_t staff, LyricName lyric) {
    for (int16_t layer = 0; layer < kLayers; ++layer)
        for (LayerWalk walk(staff, layer, {1, 0}, 1); walk.next();)
            if (walk.entry.flags & kHasLyrics && AssignmentOf(walk.entry.entnum, lyric)) return true;
    return false;
}

OVPU ShiftOfNewLyric(int16_t staff, LyricName lyric) {
    if (moved_on(staff, lyric)) return 0;
    if (const auto above = moved_on(staff, {lyric.tag, int16_t(lyric.number - 1)})) return *above;
    const OVPU letters = -LyricLineStep(lyric.tag);
    return std::min(lowest_of_notes(staff) - letters - BaselineOfPiece({lyric.tag, 1}), OVPU(0));
}

void PlaceNewLyric(int16_t staff, LyricName lyric) {
    const OVPU shift = ShiftOfNewLyric(staff, lyric);
    for (int16_t number = 1; number <= lyric.number && shift < 0; ++number)
        if (!moved_on(staff, {lyric.tag, number}))
            BASELINES{shift.value}.SaveLyricBaselinesRecord(lyric.tag, 0, staff, number);
}
