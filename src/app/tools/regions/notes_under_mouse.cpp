#include "app/tools/regions/notes_under_mouse.h"

#include <algorithm>
#include <cstdlib>
#include <vector>

#include "app/editing/cell_geometry.h"
#include "app/editing/notes/whole_entries.h"
#include "engine/records/entry_flags.h"
#include "engine/reports/cell.h"
#include "engine/reports/find_cells.h"
#include "engine/reports/page.h"
#include "engine/reports/page_space.h"
#include "engine/score/time/regions.h"
#include "engine/score/time/time_range.h"

namespace {

struct Head {
    const ENTREPORT* entry;
    EHPOINT middle;
    DUNIT left, right;
};

// Of notes and rests, but for those that stand for a whole measure.
std::vector<Head> heads_in(const IMTREPORT& cell) {
    std::vector<Head> heads;
    for (const ENTREPORT& entry : cell.entries) {
        const EBOUNDRECT& r = entry.bounds;
        if (!entry.entnum || r == EBOUNDRECT()) continue;
        if (entry.is_rest() && entry.duration >= kWholeNote) continue;
        const EHPOINT from = page_to_device({to_ovpu(r.left), to_ovpu(r.top)});
        const EHPOINT to = page_to_device({to_ovpu(r.right), to_ovpu(r.bottom)});
        heads.push_back({&entry, {(from.v + to.v) / 2, (from.h + to.h) / 2}, from.h, to.h});
    }
    return heads;
}

std::vector<Head> heads_in(const IMTRACKER& cell) {
    const IMTREPORT* report = GetIMTReport(FindSysIMT(cell.system, cell.staff, cell.measure, nullptr));
    return report ? heads_in(*report) : std::vector<Head>();
}

const ENTREPORT* entry_under(const IMTRACKER& cell, EHPOINT place) {
    std::vector<Head> heads = heads_in(cell);
    std::erase_if(heads, [=](const Head& head) { return place.h < head.left || place.h > head.right; });
    const auto away = [=](const Head& head) { return std::abs((head.middle.v - place.v).value); };
    return heads.empty() ? nullptr : std::ranges::min_element(heads, {}, away)->entry;
}

MEASPOINT just_behind(MEASPOINT note) { return {note.measure, note.odu + 1}; }

}  // namespace

ODU TimeOfHeadAt(const IMTRACKER& cell, DUNIT x) {
    constexpr OVPU kHalfHead = 14;
    return CalcODUFromX(cell, x - (cell.CellToDevice({kHalfHead, 0}).h - cell.CellToDevice({0, 0}).h));
}

void TakeTimesOfFrame(TMXREGION& region, DUNIT left, DUNIT right) {
    IMTRACKER first, last;
    MEASRANGE range(region);
    if (FindMeasIMT(region.start.measure, &first) >= 0) range.start.odu = TimeOfHeadAt(first, left);
    // The end of a rest for several measures has no cell.
    if (FindMeasIMT(region.end.measure, &last) >= 0) range.end.odu = TimeOfHeadAt(last, right);

    std::vector<MEASPOINT> framed, framed_graces;
    for (const IMTREPORT& report : GetCurrentEPagePtr()->cells) {
        const IMTRACKER& cell = report.cell;
        if (!IsInRegion(region, cell.staff, cell.measure)) continue;
        for (const Head& head : heads_in(report)) {
            if (head.entry->is_rest()) continue;
            const MEASPOINT note(cell.measure, head.entry->elapsed);
            if (cell.system == first.system && head.middle.h < left)
                range.start = std::max(range.start, just_behind(note));
            else if (cell.system == last.system && head.middle.h > right)
                range.end = std::min(range.end, note);
            else
                (head.entry->entryFlags & kGraceNote ? framed_graces : framed).push_back(note);
        }
    }
    for (const MEASPOINT note : framed.empty() ? framed_graces : framed) {
        range.start = std::min(range.start, note);
        range.end = std::max(range.end, just_behind(note));
    }
    region.start.measure = range.start.measure, region.start.odu = range.start.odu;
    region.end.measure = range.end.measure, region.end.odu = range.end.odu;
}

TMXREGION EntryUnderMouse(const IMTRACKER& cell, EHPOINT place) {
    if (const ENTREPORT* entry = entry_under(cell, place))
        return EntryAt(MusicPointOf(cell, entry->elapsed), entry->layer);
    return EntryAt(MusicPointOf(cell, CalcODUFromX(cell, place.h)));
}

ODU TimeOfDrop(const IMTRACKER& cell, EHPOINT place) {
    if (const ENTREPORT* entry = entry_under(cell, place)) return entry->elapsed;
    return TimeOfHeadAt(cell, place.h);
}
