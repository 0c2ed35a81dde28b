#include "engine/reports/zooming.h"

#include <algorithm>

#include "engine/graphics/contexts/bounds.h"
#include "engine/reports/drawn_system.h"
#include "engine/reports/page.h"
#include "engine/reports/page_space.h"

namespace {

// Changes all of a report that lies on the page as it is drawn.
struct Zoom {
    int32_t to, from;

    void operator()(int32_t& scale) const { scale = std::max(scaled(scale, to, from), 1); }
    void operator()(OVPU& v) const { v = scaled(v, to, from); }
    void operator()(EBOUNDRECT& r) const {
        if (r == EBOUNDRECT()) return;
        for (OFIX* edge : {&r.left, &r.top, &r.right, &r.bottom}) *edge = scaled(*edge, to, from);
    }
    void operator()(Report_Object& report) const { all(report.bounds); }
    void operator()(NOTEREPORT& note) const { all(note.bounds, note.accidental, note.dots); }
    void operator()(ENTREPORT& entry) const {
        all(entry.bounds, entry.stem, entry.stemOffset, entry.accidentalsX, entry.dotsX, entry.notes,
            entry.attached);
    }
    void operator()(IMTREPORT& report) const {
        all(report.cell.systemScale, report.cell.staffScale, report.entries, report.attached);
        report.cell.CalcGeometry();
    }
    void operator()(IMTSTAFFINFO& staff) const { all(staff.name); }
    void operator()(SSYSINFO& system) const { all(system.tracker.systemScale, system.staves); }
    template <class Item>
    void operator()(TMXLIST<Item>& items) const {
        for (Item& item : items) all(item);
    }
    template <class... Reports>
    void operator()(ReportTable<Reports...>& table) const {
        table.for_each_list(*this);
    }

    void all(auto&... values) const { ((*this)(values), ...); }
};

void place_staves(EPage& page) {
    for (const IMTREPORT& report : page.cells) {
        const IMTRACKER& cell = report.cell;
        SSYSINFO* system = cell.flags & kCellStartsSystem ? page.find_sysinfo(cell.system) : nullptr;
        if (!system) continue;
        const auto staff = std::ranges::find(system->staves, cell.slot, &IMTSTAFFINFO::slot);
        if (staff != system->staves.end()) staff->top = cell.hard.topLine, staff->bottom = cell.hard.bottom;
    }
}

}  // namespace

struct ReportZoom::Reports {
    int32_t scale;
    TMXLIST<IMTREPORT> cells;
    TMXLIST<SSYSINFO> systems;
    MultiPoint_Attached_Table spanning;
    Page_Attached_Table items;
};

ReportZoom::ReportZoom() = default;
ReportZoom::~ReportZoom() = default;
void ReportZoom::forget() { as_drawn_.reset(); }

void ReportZoom::apply(EPage& page, int32_t scale) {
    if (!as_drawn_) {
        as_drawn_.reset(new Reports{page.viewScale, page.cells, page.systems, page.spanning, page.items});
    } else {
        page.cells = as_drawn_->cells, page.systems = as_drawn_->systems;
        page.spanning = as_drawn_->spanning, page.items = as_drawn_->items;
    }
    Zoom{scale, as_drawn_->scale}.all(page.cells, page.systems, page.spanning, page.items);
    place_staves(page);
    page.viewScale = scale;
    page.place_paper();
}
