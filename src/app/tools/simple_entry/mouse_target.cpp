#include "app/tools/simple_entry/mouse_target.h"

#include <algorithm>

#include "app/shell/current_view.h"
#include "app/tools/entry_search.h"
#include "app/tools/simple_entry/edited_entry.h"
#include "engine/graphics/contexts/bounds.h"
#include "engine/records/entry_flags.h"
#include "engine/reports/find_cells.h"
#include "engine/reports/page.h"
#include "engine/reports/page_space.h"
#include "engine/score/frames/layers.h"
#include "engine/score/staves/staff_record.h"

namespace {

constexpr int kMostLedgerLines = 10;

bool Holds(const EHRECT& r, EHPOINT p) {
    return r.left <= p.h && p.h < r.right && r.top <= p.v && p.v < r.bottom;
}

bool ValidMusicEntryPoint(EHPOINT point) {
    const EPage& page = *GetCurrentEPagePtr();
    return HitTestMusicView(point) && (!page.number || Holds(page.GetHardPageRect(), point));
}

// How far above or below the staff's lines, in the cell's units.
OVPU Beside(const IMTRACKER& cell, OVPU y) {
    return std::max({y - cell.topLine, cell.bottomLine - y, OVPU(0)});
}

const IMTREPORT* FindClosestIMT(EHPOINT point) {
    if (const IMTREPORT* drawn = GetIMTReport(FindCellOfNoteAt(point))) return drawn;
    const IMTREPORT* nearest = nullptr;
    OVPU least;
    for (int16_t i = 0; const IMTREPORT* drawn = GetIMTReport(i); ++i) {
        const IMTRACKER& cell = drawn->cell;
        const EPOINT place = cell.DeviceToCell(point);
        if (place.x < cell.x || place.x > cell.x + cell.width || cell.flags & kCellDrawsNothing) continue;
        const OVPU away = cell.CellToPage({0, Beside(cell, place.y)}).y;
        if (!nearest || away < least) nearest = drawn, least = away;
    }
    if (!nearest || nearest->cell.trackType != kStaffTrack) return nullptr;
    const IMTRACKER& cell = nearest->cell;
    const OFIX reach = cell.tablature ? cell.lineSpacing / 3 : cell.lineSpacing * kMostLedgerLines;
    return OFIX(Beside(cell, cell.DeviceToCell(point).y)) <= reach ? nearest : nullptr;
}

int NearestPosition(const IMTRACKER& cell, OVPU y) {
    const double spaces = OFIX(y - cell.referenceY).value / double(std::max(cell.lineSpacing.value, 1));
    return cell.tablature ? 2 * std::min(rounded(spaces), 0) : rounded(2 * spaces);
}

// From left to right, on the page. A hidden entry has that of its time. Rests are narrow: the mouse may miss
// one by half a space.
std::pair<OFIX, OFIX> ColumnOf(const ENTREPORT& entry, const IMTRACKER& cell) {
    const OFIX slack = entry.entryFlags & kNoteEntry
                           ? dots_on_page_x(1)
                           : cell.CellToPage({kStaffSpace / 2, 0}).x - cell.CellToPage({0, 0}).x;
    if (!IsEmpty(entry.bounds)) return {entry.bounds.left - slack, entry.bounds.right + slack};
    const OVPU left = cell.x + cell.IMTOduToOvpu(entry.elapsed, true);
    return {cell.CellToPage({left, 0}).x, cell.CellToPage({left + kStaffSpace, 0}).x};
}

OFIX HeightBetween(const EBOUNDRECT& r, OFIX y) { return std::max({r.bottom - y, y - r.top, OFIX(0)}); }

void FindEntries(const IMTREPORT& drawn, MouseTarget& target) {
    const EPOINT place = device_to_page(target.point);
    const ENTREPORT* hit = nullptr;
    OFIX next_left = OFIX::max();
    for (const ENTREPORT& entry : drawn.entries) {
        if (!entry.entnum || entry.layer != GetCurrentLayer()) continue;
        const auto [left, right] = ColumnOf(entry, drawn.cell);
        if (left > place.x && left < next_left && !(entry.entryFlags & kVoice2))
            target.following = entry.entnum, next_left = left;
        if (place.x < left || place.x > right) continue;
        if (!hit || HeightBetween(entry.bounds, place.y) < HeightBetween(hit->bounds, place.y)) hit = &entry;
    }
    if (!hit) return;
    target.entry = hit->entnum;
    for (const NOTEREPORT& note : hit->notes)
        if (!IsEmpty(note.bounds) && HeightBetween(note.bounds, place.y) == 0) target.note = note.item;
}

}  // namespace

std::optional<MouseTarget> FindMouseTarget(EHPOINT point) {
    const IMTREPORT* drawn = ValidMusicEntryPoint(point) ? FindClosestIMT(point) : nullptr;
    if (!drawn) return std::nullopt;
    const EPOINT place = drawn->cell.DeviceToCell(point);
    MouseTarget target{drawn->cell, point, place.x, NearestPosition(drawn->cell, place.y), GetCurrentLayer()};
    FindEntries(*drawn, target);
    return target;
}

OVPU HeightWithinReach(const IMTRACKER& cell, EHPOINT point) {
    const OVPU reach = to_ovpu(cell.lineSpacing * kMostLedgerLines);
    return std::clamp(cell.DeviceToCell(point).y, cell.bottomLine - reach, cell.topLine + reach);
}

int16_t NoteAimedAt(const EditedEntry& entry, const MouseTarget& target) {
    const int16_t on_line = entry.FindNote(target.PitchAt(entry->elldur));
    return on_line >= 0 || !target.note ? on_line : entry->FindNoteID(target.note);
}
