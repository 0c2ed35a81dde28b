#include "app/tools/entry_search.h"

#include <algorithm>
#include <tuple>
#include <vector>

#include "engine/records/entry_flags.h"
#include "engine/reports/cell.h"
#include "engine/reports/find_cells.h"
#include "engine/reports/find_entries.h"
#include "engine/reports/page_space.h"
#include "engine/score/entries/note_details.h"
#include "engine/score/frames/layers.h"
#include "engine/store/options/option_variables.h"

namespace {

// How far a place lies beside the bounds, and how far above or below; 0 within. Compared in this order.
std::pair<OFIX, OFIX> Gap(const EBOUNDRECT& r, EPOINT place) {
    const OFIX x = place.x, y = place.y;
    return {std::max({r.left - x, x - r.right, OFIX(0)}), std::max({r.bottom - y, y - r.top, OFIX(0)})};
}

int32_t FontScaleOf(const ENTREPORT& entry, const IMTRACKER& cell) {
    const int grace = !(entry.entryFlags & kGraceNote) ? 100 : cell.tablature ? TABGRACEPERC : GRACEPERC;
    return rounded(cell.staffScale * (LoadEntrySize(entry.entnum) / 100.0) * (grace / 100.0));
}

eEntryInfo InfoOf(const ENTREPORT& entry, const IMTRACKER& cell) {
    const auto in_cell = [&cell](OFIX x, OFIX y) { return cell.PageToCell({to_ovpu(x), to_ovpu(y)}); };
    const EPOINT middle = in_cell(entry.bounds.left, (entry.bounds.top + entry.bounds.bottom) / 2);
    const int16_t notes = entry.notes.count();

    eEntryInfo info;
    info.entnum = entry.entnum;
    info.elapsed = entry.elapsed;
    info.x = middle.x;
    info.top = notes > 0 ? entry.GetHVal(notes - 1) : middle.y;
    info.bottom = notes > 0 ? entry.GetHVal(0) : middle.y;
    const OFIX stem_end = entry.entryFlags & kStemUp ? entry.stem.top : entry.stem.bottom;
    info.stemEnd = entry.has(kReportHasStem) ? in_cell(0, stem_end).y : info.top;
    info.topLine = cell.topLine;
    info.hardX = cell.CellToDevice(middle).h;
    info.hardTop = cell.CellToDevice({info.x, info.top}).v;
    info.hardBottom = cell.CellToDevice({info.x, info.bottom}).v;
    info.hardStemEnd = cell.CellToDevice({info.x, info.stemEnd}).v;
    info.fontScale = FontScaleOf(entry, cell);
    return info;
}

int16_t NoteAt(const ENTREPORT& entry, EPOINT on_page) {
    int16_t found = 0;
    for (const NOTEREPORT& head : entry.notes)
        if (head.bounds != EBOUNDRECT() && Gap(head.bounds, on_page) == std::pair<OFIX, OFIX>())
            found = head.item;
    return found;
}

struct DrawnHead {
    int16_t cell = -1;
    const ENTREPORT* entry = nullptr;
};

// How far a place lies from the nearest of the entry's heads.
OFIX DistanceToHead(const ENTREPORT& entry, EPOINT on_page) {
    const auto distance = [on_page](const EBOUNDRECT& r) {
        const auto [beside, above] = Gap(r, on_page);
        return beside + above;
    };
    if (entry.notes.count() == 0) return distance(entry.bounds);
    OFIX least = INT32_MAX;
    for (const NOTEREPORT& head : entry.notes)
        if (head.bounds != EBOUNDRECT()) least = std::min(least, distance(head.bounds));
    return least;
}

constexpr int16_t kAnyLayer = -1;

DrawnHead FindHead(EHPOINT place, int16_t layer) {
    const EPOINT on_page = device_to_page(place);
    for (int16_t cell = 0; const IMTREPORT* drawn = GetIMTReport(cell); ++cell)
        for (const ENTREPORT& entry : drawn->entries)
            if (entry.entnum && entry.is_in(layer, -1) && NoteAt(entry, on_page)) return {cell, &entry};
    return {};
}

// Of several voices in a column it is the one whose head lies nearest.
eEntryInfo FindInColumn(EHPOINT place, bool nearest, int16_t cell, int16_t layer) {
    const IMTREPORT* drawn = GetIMTReport(cell);
    if (!drawn) return {};
    const EPOINT on_page = device_to_page(place);
    const auto gap = [on_page](const ENTREPORT& entry) {
        return std::pair(Gap(entry.bounds, on_page).first, DistanceToHead(entry, on_page));
    };
    const ENTREPORT* best = nullptr;
    for (const ENTREPORT& entry : drawn->entries) {
        if (entry.entnum == 0 || !entry.is_in(layer, -1) || entry.bounds == EBOUNDRECT()) continue;
        if (!best || gap(entry) < gap(*best)) best = &entry;
    }
    if (!best || (!nearest && gap(*best).first > dots_on_page_x(1))) return {};

    eEntryInfo info = InfoOf(*best, drawn->cell);
    info.note = NoteAt(*best, on_page);
    return info;
}

// Words stand below their staff: of the room between two staves only the last quarter belongs to the lower.
int16_t FindCellForWords(EHPOINT place, IMTRACKER& cell) {
    if (GetClosestIMT(place, &cell) < 0) return -1;
    const DUNIT above_staff = cell.CellToDevice({cell.x, cell.topLine}).v - place.v;
    if (above_staff > 0) place.v -= above_staff;
    return GetClosestIMT(place, &cell);
}

}  // namespace

int32_t eEntryInfo::FindEntryAtMouse(EHPOINT place, bool nearest, int16_t cell) {
    *this = FindInColumn(place, nearest, cell, GetCurrentLayer());
    return entnum;
}

eEntryInfo FindEntryForWords(EHPOINT place, bool nearest, IMTRACKER& cell) {
    constexpr float kHalfHead = 14, kAroundHead = kStaffSpace.value;
    const DrawnHead covered = FindHead(place, kAnyLayer);
    const IMTREPORT* drawn = GetIMTReport(covered.entry ? covered.cell : FindCellForWords(place, cell));
    if (!drawn) return {};
    cell = drawn->cell;
    if (covered.entry) return InfoOf(*covered.entry, cell);

    const EPOINT on_page = device_to_page(place);
    const float scale = float(cell.staffScale) / 10000;
    const OFIX half_head = to_ofix(kHalfHead * scale), around_head = to_ofix(kAroundHead * scale);
    std::vector<const ENTREPORT*> near;
    for (const ENTREPORT& entry : drawn->entries)
        if (entry.entnum && entry.bounds != EBOUNDRECT() &&
            (nearest || Gap(entry.bounds, on_page).first <= half_head))
            near.push_back(&entry);
    if (near.empty()) return {};

    const auto to_head = [&](const ENTREPORT* entry) { return DistanceToHead(*entry, on_page); };
    const ENTREPORT* best = *std::ranges::min_element(near, {}, to_head);
    if (to_head(best) > around_head) {
        const auto beside = [&](const ENTREPORT* entry) { return Gap(entry->bounds, on_page).first; };
        const ENTREPORT* column = *std::ranges::min_element(near, {}, beside);
        best = *std::ranges::min_element(near, {}, [&](const ENTREPORT* entry) {
            return std::tuple(entry->elapsed != column->elapsed, !(entry->entryFlags & kHasLyrics),
                              entry->is_rest(), entry->layer != GetCurrentLayer(), beside(entry));
        });
    }
    return InfoOf(*best, cell);
}

int32_t eEntryInfo::FindSpecificEntry(int32_t entry, int16_t cell) {
    IMTRACKER found;
    if (GetIMT(cell, &found)) return FindSpecificEntry(entry, found.staff, found.measure);
    *this = {};
    return 0;
}

int32_t eEntryInfo::FindSpecificEntry(int32_t entry, int16_t staff, int16_t measure) {
    IMTRACKER cell;
    const ENTREPORT* report = FindEntryReport(staff, measure, entry, &cell);
    *this = report ? InfoOf(*report, cell) : eEntryInfo();
    return entnum;
}

int16_t FindCellOfNoteAt(EHPOINT place) { return FindHead(place, GetCurrentLayer()).cell; }

std::optional<int16_t> FindLayerOfNoteAt(EHPOINT place) {
    if (FindCellOfNoteAt(place) >= 0) return GetCurrentLayer();
    const DrawnHead head = FindHead(place, kAnyLayer);
    return head.entry ? std::optional(head.entry->layer) : std::nullopt;
}

eEntryInfo FindEntryNear(EHPOINT place, bool nearest, IMTRACKER& cell) {
    constexpr OVPU kAroundNotes = 2 * kStaffSpace;
    DrawnHead head = FindHead(place, GetCurrentLayer());
    if (!head.entry) head = FindHead(place, kAnyLayer);
    if (GetIMT(head.cell, &cell)) {
        eEntryInfo info = InfoOf(*head.entry, cell);
        info.note = NoteAt(*head.entry, device_to_page(place));
        return info;
    }
    const int16_t inside = HardPointToIMT(place, &cell);
    const eEntryInfo info =
        FindInColumn(place, nearest, inside >= 0 ? inside : GetClosestIMT(place, &cell), kAnyLayer);
    if (!info.entnum) return {};
    const OVPU height = cell.DeviceToCell(place).y;
    const bool near = height <= info.top + kAroundNotes && height >= info.bottom - kAroundNotes;
    return inside >= 0 || near ? info : eEntryInfo();
}
