#include <algorithm>
#include <deque>
#include <memory>
#include <tuple>
#include <vector>

#include "engine/graphics/contexts/gstate.h"
#include "engine/records/drawing.h"
#include "engine/reports/asks.h"
#include "engine/reports/cell.h"
#include "engine/reports/find_cells.h"
#include "engine/reports/find_entries.h"
#include "engine/reports/page.h"
#include "engine/store/current_document.h"

// Entries of measures that the page doesn't show are measured. Whoever drags a slur asks for the same ones
// again and again, so the latest are kept until a record changes.

namespace {

struct Measured {
    std::tuple<int16_t, int16_t, int16_t, int16_t, float, uint32_t, uint32_t> key;
    std::shared_ptr<EPage> page;
};

// Null when there is nothing to draw, or while another measure is measured.
std::shared_ptr<EPage> measured_page(int16_t staff, int16_t measure) {
    constexpr size_t kMost = 32;
    static std::deque<Measured> latest;
    const auto key =
        std::tuple(CurrOrvenaDocClass::CurrentOrvenaDocument, CurrOrvenaDocClass::CurrentOrvenaPart, staff,
                   measure, GState::CurGState.document_scaling, uint32_t(DrawFlags), GetChangeCount());
    const auto known = std::ranges::find(latest, key, &Measured::key);
    if (known != latest.end()) return known->page;
    auto page = std::make_shared<EPage>();
    if (!BuildEntryReports(staff, measure, *page)) return nullptr;
    if (latest.size() == kMost) latest.pop_front();
    latest.push_back({key, page});
    return page;
}

struct Walked {
    IMTREPORT* cell;
    ENTREPORT* entry;
    bool on_page;
};

// Adds those that aren't there yet. Whether the page shows the measure in one piece.
bool add_entries(EPage& page, int16_t staff, int16_t measure, std::vector<Walked>& found) {
    const bool on_page = &page == GetCurrentEPagePtr();
    const std::vector<Walked> before = found;
    bool whole = false;
    const StCurrentEPage current(page);
    for (int16_t i = FindMeasIMT(measure, nullptr); IMTREPORT* cell = GetIMTReport(i); ++i) {
        if (cell->cell.measure != measure) break;
        if (cell->cell.staff != staff) continue;
        whole = !(cell->cell.flags & kCellIsSplit);
        for (ENTREPORT& entry : cell->entries)
            if (!std::ranges::count(before, entry.entnum, [](const Walked& w) { return w.entry->entnum; }))
                found.push_back({cell, &entry, on_page});
    }
    return whole;
}

}  // namespace

ReportSource GetOrCalcEntryReport(int16_t staff, int16_t measure, int32_t entry, ENTREPORT& out) {
    if (GetEntryReport(staff, measure, entry, &out)) return kReportOnPage;
    const std::shared_ptr<EPage> page = entry ? measured_page(staff, measure) : nullptr;
    if (!page) return kNoReport;
    const StCurrentEPage current(*page);
    return GetEntryReport(staff, measure, entry, &out) ? kReportComputed : kNoReport;
}

bool IterateEntryReports(const EntryWalkFilter& filter,
                         const std::function<bool(const WalkedEntry&)>& visit) {
    const auto [first, last] = std::minmax(filter.firstMeasure, filter.lastMeasure);
    for (int32_t measure = first; measure <= last; ++measure) {
        std::vector<Walked> entries;
        const bool whole = add_entries(*GetCurrentEPagePtr(), filter.staff, int16_t(measure), entries);
        const std::shared_ptr<EPage> computed =
            whole ? nullptr : measured_page(filter.staff, int16_t(measure));
        if (computed) add_entries(*computed, filter.staff, int16_t(measure), entries);
        // What starts together stays as it was drawn, layer by layer.
        std::ranges::stable_sort(entries, {}, [](const Walked& w) { return w.entry->elapsed; });
        for (const Walked& walked : entries) {
            ENTREPORT& entry = *walked.entry;
            if (!entry.is_in(filter.layer, filter.voice)) continue;
            if (!filter.includeHidden && entry.has(kReportWithoutNotes)) continue;
            if (!filter.pastRests && entry.is_rest()) return true;
            if (!visit({entry, walked.cell->cell, walked.on_page})) return false;
        }
    }
    return true;
}
