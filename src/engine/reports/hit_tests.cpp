#include "engine/reports/hit_tests.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "engine/graphics/contexts/bounds.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/rectangles.h"
#include "engine/reports/asks.h"
#include "engine/reports/cell.h"
#include "engine/reports/drawn_system.h"
#include "engine/reports/find_cells.h"
#include "engine/reports/page.h"
#include "engine/reports/page_space.h"

namespace {

EPOINT middle(const ERECT& r) { return {r.left + (r.right - r.left) / 2, r.bottom + (r.top - r.bottom) / 2}; }

double distance(const EBOUNDRECT& area, EPOINT place) {
    if (IsEmpty(area)) return std::numeric_limits<double>::max();
    const ERECT r = GetRectOVPU(area);
    const auto outside = [](OVPU v, OVPU low, OVPU high) { return std::max({low - v, v - high, OVPU(0)}); };
    return std::hypot(outside(place.x, r.left, r.right).value, outside(place.y, r.bottom, r.top).value);
}

void add(HitList& hits, const Report_Object& report, const IMTRACKER& cell, const ENTREPORT* entry) {
    HitList_Item item(report);
    item.SetIMT(cell);
    if (entry) item.SetEntry(*entry);
    hits.AddItem(std::move(item));
}

EBOUNDRECT area_of(const ENTREPORT& entry, uint16_t options) {
    if (!(options & kHitNotesOnly)) return entry.GetBoundRect(true);
    NOTEREPORT heads;
    heads.bounds = entry.bounds;
    return heads.GetBoundRect(true);
}
// A note's accidental and dots belong to it.
EBOUNDRECT area_of(const NOTEREPORT& note) {
    EBOUNDRECT area = note.GetBoundRect(true);
    if (!IsEmpty(note.accidental)) Union(area, note.accidental);
    if (!IsEmpty(note.dots)) Union(area, note.dots);
    return area;
}

bool is_hit(const EBOUNDRECT& area, const ERECT& hit, uint16_t options) {
    if (IsEmpty(area)) return false;
    ERECT r = GetRectOVPU(area);
    if (options & kHitAnyHeight) r.top = hit.top, r.bottom = hit.bottom;
    return IntersectSelections(hit, r);
}

bool can_be_hit(const ENTREPORT& entry, uint16_t options) { return options & kHitRests || !entry.is_rest(); }

bool is_asked_for(const IMTRACKER& cell, const EntryHitFilter& filter) {
    return (!filter.staff || cell.staff == filter.staff) &&
           (!filter.measure || cell.measure == filter.measure);
}

void hit_notes(const ERECT& hit, uint16_t options, const IMTRACKER& cell, const ENTREPORT& entry,
               HitList& hits) {
    for (const NOTEREPORT& note : entry.notes)
        if (is_hit(area_of(note), hit, options)) add(hits, note, cell, &entry);
}

void hit_entries(const IMTREPORT& cell, const ERECT& hit, uint32_t kinds, const EntryHitFilter& filter,
                 uint16_t options, HitList& hits) {
    for (const ENTREPORT& entry : cell.entries) {
        if (!entry.is_in(filter.layer, filter.voice)) continue;
        if (can_be_hit(entry, options)) {
            if (kinds & kReportEntry && is_hit(area_of(entry, options), hit, options))
                add(hits, entry, cell.cell, nullptr);
            if (kinds & kReportNote) hit_notes(hit, options, cell.cell, entry, hits);
        }
        entry.attached.HitTest(hit, kinds, {&cell.cell, &entry}, hits);
    }
}

// The nearest entry, or its nearest note, of the cells that the filter names.
void add_nearest(const EHRECT& device, uint32_t kinds, const EntryHitFilter& filter, uint16_t options,
                 HitList& hits) {
    const ERECT hit = device_to_page(device);
    const EPOINT place = middle(hit);
    const IMTREPORT* only = nullptr;
    if (!filter.staff && !filter.measure) {
        const EHPOINT centre{(device.top + device.bottom) / 2, (device.left + device.right) / 2};
        only = GetIMTReport(GetClosestIMT(centre, nullptr));
    }
    const IMTREPORT* nearest_cell = nullptr;
    const ENTREPORT* nearest = nullptr;
    double least = std::numeric_limits<double>::max();
    for (int16_t i = 0; const IMTREPORT* cell = GetIMTReport(i); ++i) {
        if ((only && cell != only) || !is_asked_for(cell->cell, filter)) continue;
        for (const ENTREPORT& entry : cell->entries) {
            if (!can_be_hit(entry, options) || !entry.is_in(filter.layer, filter.voice)) continue;
            const double away = distance(area_of(entry, options), place);
            if (away < least) nearest_cell = cell, nearest = &entry, least = away;
        }
    }
    if (!nearest) return;
    if (!(kinds & kReportNote) || !nearest->notes.count()) {
        add(hits, *nearest, nearest_cell->cell, nullptr);
        return;
    }
    const auto to_note = [&](const NOTEREPORT& note) { return distance(area_of(note), place); };
    add(hits, *std::ranges::min_element(nearest->notes, {}, to_note), nearest_cell->cell, nearest);
}

// The cells that show what a cell shows: a measure that is split between systems has several.
template <class Find>
Report_Object* find_in_cells(EPage& page, const IMTRACKER& wanted, Find find) {
    for (IMTREPORT& cell : page.cells) {
        if (cell.cell.staff != wanted.staff || cell.cell.measure != wanted.measure) continue;
        if (Report_Object* found = find(cell)) return found;
    }
    return nullptr;
}

Report_Object* find_on_entry(ENTREPORT& entry, const Report_Object& probe) {
    if (const auto* wanted = dynamic_cast<const NOTEREPORT*>(&probe)) {
        const int16_t note = entry.GetNoteOffset(wanted->item);
        return note < 0 ? nullptr : &entry.notes[note];
    }
    return entry.attached.FindItem(probe);
}

}  // namespace

bool EPage::HitTest(const EHRECT& device, uint32_t kinds, uint16_t options, HitList& hits) {
    const StCurrentEPage current(*this);
    const ERECT hit = device_to_page(device);
    const int32_t before = hits.count();
    for (const IMTREPORT& cell : cells) {
        if (kinds & kReportsInEntries) hit_entries(cell, hit, kinds, {}, options, hits);
        cell.attached.HitTest(hit, kinds, {&cell.cell}, hits);
        if (kinds & kReportCell) HitTestReport(cell.cell, hit, {}, hits);
    }

    // What belongs to groups of staves carries the cell that is nearest.
    const int32_t spanning_first = hits.count();
    spanning.HitTest(hit, kinds, {}, hits);
    for (int32_t i = spanning_first; i < hits.count(); ++i) {
        const Report_Object* report = hits[i].report();
        if (!dynamic_cast<const Group_Repeat_Object*>(report) &&
            !dynamic_cast<const Group_Name_Object*>(report) &&
            !dynamic_cast<const Group_Bracket_Object*>(report))
            continue;
        IMTRACKER nearest;
        if (GetClosestIMT({device.top, device.left}, &nearest) >= 0) hits[i].SetIMT(nearest);
    }
    items.HitTest(hit, kinds, {}, hits);
    if (graphics_) HitTestGraphics(*graphics_, hit, hits);
    for (const SSYSINFO& system : systems)
        for (const IMTSTAFFINFO& staff : system.staves) HitTestReport(staff.name, hit, {}, hits);

    if (options & kHitNearest && kinds & (kReportEntry | kReportNote) && hits.count() == before)
        add_nearest(device, kinds, {}, options, hits);
    return hits.count() > before;
}

bool HitTestEPage(const EHRECT& device, uint32_t kinds, uint16_t options, HitList& hits) {
    return GetCurrentEPagePtr()->HitTest(device, kinds, options, hits);
}

bool HitTestIMTReports(const EHRECT& device, uint32_t kinds, const EntryHitFilter& filter, uint16_t options,
                       HitList& hits) {
    const ERECT hit = device_to_page(device);
    const int32_t before = hits.count();
    for (int16_t i = 0; const IMTREPORT* cell = GetIMTReport(i); ++i)
        if (is_asked_for(cell->cell, filter)) hit_entries(*cell, hit, kinds, filter, options, hits);
    if (options & kHitNearest && hits.count() == before) add_nearest(device, kinds, filter, options, hits);
    return hits.count() > before;
}

bool HitTestNotes(const EHRECT& device, uint16_t options, const IMTRACKER& cell, const ENTREPORT& entry,
                  HitList& hits) {
    const int32_t before = hits.count();
    hit_notes(device_to_page(device), options, cell, entry, hits);
    if (options & kHitNearest && hits.count() == before && entry.notes.count()) {
        const EPOINT place = middle(device_to_page(device));
        const auto to_note = [&](const NOTEREPORT& note) { return distance(area_of(note), place); };
        add(hits, *std::ranges::min_element(entry.notes, {}, to_note), cell, &entry);
    }
    return hits.count() > before;
}

bool HitTestAudioClip(int16_t staff, EPOINT page_place) {
    for (int16_t i = 0; const IMTREPORT* cell = GetIMTReport(i); ++i)
        if (cell->cell.staff == staff)
            for (const AudioClip_Object& clip : cell->attached.list<AudioClip_Object>())
                if (clip.HitTest(page_place)) return true;
    return false;
}

Report_Object* EPage::FindReport(const HitList_Item& item) {
    const Report_Object* probe = item.report();
    if (!probe) return nullptr;
    if (const auto* wanted = dynamic_cast<const IMTRACKER*>(probe)) {
        for (IMTREPORT& cell : cells)
            if (cell.cell.Matches(*wanted)) return &cell.cell;
        return nullptr;
    }
    const bool on_entry = dynamic_cast<const Entry_Attached_Report_Obj*>(probe);
    const auto* entry = on_entry ? item.entry() : dynamic_cast<const ENTREPORT*>(probe);
    if (entry) {
        if (!item.cell()) return nullptr;
        return find_in_cells(*this, *item.cell(), [&](IMTREPORT& cell) -> Report_Object* {
            ENTREPORT* found = cell.FindEntry(entry->entnum);
            return found && on_entry ? find_on_entry(*found, *probe) : found;
        });
    }
    if (on_entry) return nullptr;
    if (dynamic_cast<const IMT_Attached_Report_Obj*>(probe)) {
        if (!item.cell()) return nullptr;
        return find_in_cells(*this, *item.cell(),
                             [&](IMTREPORT& cell) { return cell.attached.FindItem(*probe); });
    }
    if (dynamic_cast<const MultiPoint_Report_Obj*>(probe)) return spanning.FindItem(*probe);
    if (dynamic_cast<const Page_Attached_Report_Obj*>(probe)) return items.FindItem(*probe);
    if (const auto* name = dynamic_cast<const StaffName_Object*>(probe)) {
        const StCurrentEPage current(*this);
        return FindStaffName(*name);
    }
    return graphics_ ? FindGraphic(*graphics_, *probe) : nullptr;
}

Report_Object* FindEPageReport(const HitList_Item& item) { return GetCurrentEPagePtr()->FindReport(item); }
