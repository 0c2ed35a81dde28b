#include "engine/layout/passes/kept_systems.h"

#include <algorithm>
#include <tuple>
#include <utility>

#include "engine/graphics/display/display_list.h"
#include "engine/layout/passes/touched_systems.h"
#include "engine/reports/page.h"
#include "engine/score/entries/entry.h"
#include "engine/score/measures/measure.h"

namespace {

// Without what spacing writes.
std::vector<MeasSpecData> measures_of(const SSYSTRACKER& system) {
    std::vector<MeasSpecData> measures;
    for (int16_t m = system.firstMeasure; m < system.endMeasure; ++m) {
        MeasSpecData& record = measures.emplace_back(MSPEC(m));
        record.width = 0;
        record.set_positioning(kPositionByNotes);
    }
    return measures;
}

bool stands_alike(const IMTRACKER& a, const IMTRACKER& b) {
    const auto place = [](const IMTRACKER& cell) {
        return std::tie(cell.staff, cell.measure, cell.bounds, cell.hard, cell.barlineX, cell.flags,
                        cell.clef, cell.keyValue, cell.keyRect, cell.metreRect);
    };
    return place(a) == place(b);
}

}  // namespace

// Anything else of a measure may show far from it: in numbers, endings and repeats.
bool KeptSystems::only_widths_differ(const EPage& page) const {
    return std::ranges::equal(drawn_, page.systems, [](const Drawn& drawn, const SSYSINFO& system) {
        return drawn.system == system.tracker.system && drawn.measures == measures_of(system.tracker);
    });
}

bool KeptSystems::hold_on(EPage& page) {
    held_.clear();
    drawing_.clear();
    const ChangeReader::Changes changes = changes_.read();
    // Without a change of records somebody knows of another reason to draw.
    const bool may_keep = drawn_.size() > 1 && changes && !(*changes).empty() && only_widths_differ(page);
    const std::vector<Drawn> before = std::exchange(drawn_, {});
    const int32_t was_selected = std::exchange(selected_entry_, TENTRY::selEntNum);
    if (!may_keep) return false;

    std::vector<RecordChange> shown((*changes).begin(), (*changes).end());
    for (const int32_t entry : {was_selected, selected_entry_})
        if (entry) shown.push_back({.key1 = entry, .kind = LayoutChange::kEntry});
    const std::vector<int16_t> untouched = UntouchedSystems(page, shown);
    if (untouched.empty()) return false;
    for (const Drawn& drawn : before) {
        if (std::ranges::count(untouched, drawn.system))
            hold(page, drawn);
        else
            page.list().DeleteObject(drawn.object);
    }
    page.list().DeleteObject(rest_);
    page.list().DeselectObject(0);
    spanning_ = std::move(page.spanning);
    return true;
}

void KeptSystems::hold(EPage& page, const Drawn& drawn) {
    Held& held = held_.emplace_back(drawn, *page.find_sysinfo(drawn.system));
    for (IMTREPORT& cell : page.cells)
        if (cell.cell.system == drawn.system) held.cells.push_back(std::move(cell));
}

bool KeptSystems::give_back(Held& held, SSYSINFO& system) {
    EPage& page = *system.page;
    std::vector<IMTREPORT*> placed;
    for (IMTREPORT& cell : page.cells)
        if (cell.cell.system == system.tracker.system) placed.push_back(&cell);
    if (held.system.tracker != system.tracker ||
        !std::ranges::equal(held.cells, placed, stands_alike, &IMTREPORT::cell, &IMTREPORT::cell))
        return false;

    for (size_t i = 0; i < placed.size(); ++i) *placed[i] = std::move(held.cells[i]);
    system = std::move(held.system);
    spanning_.for_each_list([&]<class Report>(TMXLIST<Report>& reports) {
        for (Report& report : reports)
            if (held.drawn.object < report.objectID && report.objectID < held.drawn.nextObject)
                page.spanning.list<Report>().AddItem(std::move(report));
    });
    return true;
}

void KeptSystems::keep_or_draw(SSYSINFO& system, const std::function<void()>& draw) {
    DISPLIST& list = system.page->list();
    const int16_t number = system.tracker.system;
    if (const auto held = std::ranges::find(held_, number, [](const Held& h) { return h.drawn.system; });
        held != held_.end()) {
        const bool kept = give_back(*held, system);
        if (kept)
            drawing_.push_back(held->drawn);
        else
            list.DeleteObject(held->drawn.object);
        held_.erase(held);
        if (kept) return;
    }
    uint32_t object;
    {
        const OBJECT_MARKER_ADDER mark(DLOBJ_SYSTEM);
        object = mark.id();
        draw();
    }
    drawing_.push_back({number, object, list.GetNextObjectID(), measures_of(system.tracker)});
}

void KeptSystems::draw_the_rest(EPage& page, const std::function<void()>& draw) {
    for (const Held& gone : std::exchange(held_, {})) page.list().DeleteObject(gone.drawn.object);
    spanning_.Clear();
    const OBJECT_MARKER_ADDER mark(DLOBJ_PAGE_ITEMS);
    draw();
    rest_ = mark.id();
    drawn_ = std::exchange(drawing_, {});
    changes_.skip();
}
