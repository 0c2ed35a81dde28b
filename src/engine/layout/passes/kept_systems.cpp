#include "engine/layout/passes/kept_systems.h"

#include <algorithm>
#include <tuple>
#include <utility>

#include "engine/graphics/display/display_list.h"
#include "engine/layout/passes/measure_pass.h"
#include "engine/records/tags.h"
#include "engine/reports/page.h"
#include "engine/score/entries/entry.h"
#include "engine/score/measures/measure.h"

namespace {

// Without the flags that only announce other records.
std::vector<MeasSpecData> measures_of(const SSYSTRACKER& system) {
    std::vector<MeasSpecData> measures;
    for (int16_t m = system.firstMeasure; m < system.endMeasure; ++m) {
        MeasSpecData& record = measures.emplace_back(MSPEC(m));
        set_bits(record.flags1, kHasSmartShapeMarks, false);
        set_bits(record.flags2, kHasMeasureText, false);
    }
    return measures;
}

MeasSpecData without_spacing(MeasSpecData record) {
    record.width = 0;
    record.set_positioning(kPositionByNotes);
    return record;
}

// Their pieces have one place in the display list.
bool has_split_measures(const EPage& page) {
    return std::ranges::any_of(page.systems,
                               [](const SSYSINFO& system) { return system.tracker.lastUpTo != 0; });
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
        return drawn.system == system.tracker.system &&
               std::ranges::equal(drawn.measures, measures_of(system.tracker), {}, without_spacing,
                                  without_spacing);
    });
}

bool KeptSystems::is_as_drawn(const EPage& page, const RecordChange& change) const {
    if (change.kind != LayoutChange::kOther || change.tag != kMeasureTag) return false;
    for (size_t i = 0; i < drawn_.size(); ++i) {
        SSYSTRACKER system = page.systems[int32_t(i)].tracker;
        if (!system.ContainsMeasure(int16_t(change.key1))) continue;
        const MeasSpecData& drawn = drawn_[i].measures[size_t(change.key1 - system.firstMeasure)];
        system.firstMeasure = int16_t(change.key1), system.endMeasure = int16_t(change.key1 + 1);
        return drawn == measures_of(system)[0];
    }
    return false;
}

bool KeptSystems::hold_on(EPage& page) {
    held_.clear();
    drawing_.clear();
    const ChangeReader::Changes changes = changes_.read();
    const int32_t was_selected = std::exchange(selected_entry_, TENTRY::selEntNum);
    std::vector<StayingSystem> staying;
    // Without a change of records somebody knows of another reason to draw.
    if (!drawn_.empty() && changes && !(*changes).empty() && !has_split_measures(page) &&
        only_widths_differ(page)) {
        std::vector<RecordChange> shown((*changes).begin(), (*changes).end());
        std::erase_if(shown, [&](const RecordChange& change) { return is_as_drawn(page, change); });
        for (const int32_t entry : {was_selected, selected_entry_})
            if (entry) shown.push_back({.key1 = entry, .kind = LayoutChange::kEntry});
        staying = StayingSystems(page, shown);
    }
    const std::vector<Drawn> before = std::exchange(drawn_, {});
    if (staying.empty()) return below_ = 0, false;
    below_stays_ = std::ranges::none_of(*changes, [](const RecordChange& change) {
        return change.kind == LayoutChange::kOther && change.tag == kPageGraphicTag;
    });
    for (const Drawn& drawn : before) {
        const auto stays = std::ranges::find(staying, drawn.system, &StayingSystem::system);
        if (stays != staying.end())
            hold(page, drawn, *stays);
        else
            page.list().DeleteObject(drawn.object);
    }
    page.list().DeleteObject(rest_);
    page.list().DeselectObject(0);
    spanning_ = std::move(page.spanning);
    return true;
}

void KeptSystems::hold(EPage& page, const Drawn& drawn, const StayingSystem& touched) {
    Held& held = held_.emplace_back(drawn, touched, *page.find_sysinfo(drawn.system));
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
    ObjInfo whole, part;
    page.list().GetObjectInfo(held.drawn.object, whole);
    spanning_.for_each_list([&]<class Report>(TMXLIST<Report>& reports) {
        for (Report& report : reports)
            if (page.list().GetObjectInfo(report.objectID, part) && whole.start < part.start &&
                part.end < whole.end)
                page.spanning.list<Report>().AddItem(std::move(report));
    });
    return true;
}

// Answers the system's object; 0 when it can't be kept.
uint32_t KeptSystems::keep(SSYSINFO& system, std::span<const MEASUREPASS> passes) {
    const auto found =
        std::ranges::find(held_, system.tracker.system, [](const Held& h) { return h.drawn.system; });
    if (found == held_.end()) return 0;
    Held held = std::move(*found);
    held_.erase(found);
    if (!give_back(held, system)) return system.page->list().DeleteObject(held.drawn.object), 0;
    for (const int16_t staff : held.touched.staves) RedrawStaff(system, passes, staff);
    // Mirrors show shapes that the system's measures know nothing of: such a system is never held.
    RedrawSegments(system, held.drawn.object, held.touched.shapes, held.drawn.segments);
    return held.drawn.object;
}

void KeptSystems::keep_or_draw_below(EPage& page, const std::function<void()>& draw) {
    if (below_ && below_stays_) return;
    const uint32_t before = below_;
    {
        const OBJECT_MARKER_ADDER mark(DLOBJ_PAGE_ITEMS);
        draw();
        below_ = mark.id();
    }
    if (before) page.list().ReplaceObjects({{below_, before}});
}

void KeptSystems::keep_or_draw(SSYSINFO& system, std::span<const MEASUREPASS> passes,
                               const std::function<void()>& draw) {
    uint32_t object = keep(system, passes);
    if (!object) {
        const OBJECT_MARKER_ADDER mark(DLOBJ_SYSTEM);
        object = mark.id();
        draw();
    }
    drawing_.push_back({system.tracker.system, object, measures_of(system.tracker), DrawnSegments(system)});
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
