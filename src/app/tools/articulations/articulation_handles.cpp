#include "app/tools/articulations/articulation_handles.h"

#include <algorithm>
#include <set>

#include "app/tools/selection_table.h"
#include "engine/records/tags.h"
#include "engine/reports/asks.h"
#include "engine/reports/cell.h"
#include "engine/reports/find_cells.h"
#include "engine/reports/page_space.h"
#include "engine/score/marks/articulations.h"

namespace {

auto artic_handle_key(const SELECTIONS& handle) {
    const ArticSelectStuff& stuff = ArticStuffOf(handle);
    return std::tuple(handle.GetEntryNumber(), handle.inci, ArticKindOf(handle), stuff.staff, stuff.measure);
}

// Left of the place: it would hide a staccato.
EHPOINT artic_handle_place(EPOINT place, int32_t scale) {
    const EHPOINT hard = page_to_hard({scaled(place.x, scale, 10000), scaled(place.y, scale, 10000)});
    return {hard.v, hard.h - GetSelectionHandleWidth() / 2 - DUNIT(2)};
}

void AddArticulationHandle(const IMTRACKER& cell, const ENTREPORT& entry, const Articulation_Object& mark,
                           HandleShape shape) {
    const bool column = mark.repeated && ARTICULATION(mark.articulation).repeat() == kColumnOfSymbols;
    SELECTIONS handle{
        .tag = kArticulationAssignmentTag, .inci = mark.item, .shape = shape, .objectID = mark.objectID};
    handle.SetEntryNumber(entry.entnum);
    handle.aux = ArticSelectStuff{cell.staff,
                                  cell.measure,
                                  cell.staffScale,
                                  mark.position,
                                  mark.end,
                                  column,
                                  mark.countsDown,
                                  mark.repeated ? OVPU() : mark.position.y - mark.end.y,
                                  mark.hangsUnlessMoved};
    const EHPOINT main = handle.handle = artic_handle_place(mark.position, cell.staffScale);
    SelectTable().all().push_back(handle);
    if (!mark.repeated) return;

    // Never right on the first one; that of a row stands behind its end.
    handle.data[0] = column ? kArticColumnEnd : kArticRowEnd;
    EHPOINT& end = handle.handle = artic_handle_place(mark.end, cell.staffScale);
    if (column)
        end.v = std::max(end.v, main.v + GetSelectionHandleHeight() / 2);
    else
        end.h += GetSelectionHandleWidth() + DUNIT(4);
    SelectTable().all().push_back(handle);
}

}  // namespace

// A page can hold thousands, so none is searched for in the table.
void BuildArticSelections(bool hidden) {
    SELTABLE& table = SelectTable();
    std::set<decltype(artic_handle_key(SELECTIONS()))> selected;
    for (const SELECTIONS& handle : table.selected())
        if (handle.tag == kArticulationAssignmentTag) selected.insert(artic_handle_key(handle));

    table.all().clear();
    for (int16_t i = 0; const IMTREPORT* drawn = GetIMTReport(i); ++i)
        for (const ENTREPORT& entry : drawn->entries)
            for (const Articulation_Object& mark : entry.attached.list<Articulation_Object>())
                AddArticulationHandle(drawn->cell, entry, mark, hidden ? kInvisibleHandle : kHollowHandle);
    if (!selected.empty())
        for (SELECTIONS& handle : table.all()) handle.selected = selected.contains(artic_handle_key(handle));
    table.sel_update();
}

SELECTIONS* FindArticHandle(int32_t entry, int16_t index) {
    return SelectTable().Find({.cmper1 = uint16_t(entry >> 16),
                               .cmper2 = uint16_t(entry),
                               .inci = index,
                               .data0 = kArticMainHandle});
}
