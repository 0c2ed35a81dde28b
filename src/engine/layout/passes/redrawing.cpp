#include "engine/layout/passes/redrawing.h"

#include <algorithm>
#include <map>

#include "engine/engraving/shapes/shape_list.h"
#include "engine/engraving/system_shapes.h"
#include "engine/engraving/ties/ties.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/display/display_list.h"
#include "engine/layout/passes/cell_pass.h"
#include "engine/layout/passes/drawing.h"
#include "engine/reports/drawn_system.h"
#include "engine/reports/page.h"

namespace {

void delete_object(uint32_t id) {
    if (DISPLIST* list = DISPLIST::recording(); list && id) list->DeleteObject(id);
}

// Of a staff in a measure, or of all (0): the one drawn last. 0 when nothing records.
uint32_t object_of(int16_t staff, int16_t measure) {
    ObjInfo object;
    return DISPLIST::recording() ? DISPLIST::recording()->GetParentObject(staff, measure, -1, object) : 0;
}

// One for each piece of a split measure, in the order of drawing.
std::vector<uint32_t> objects_of(int16_t staff, int16_t measure) {
    std::vector<uint32_t> ids;
    const DISPLIST* list = DISPLIST::recording();
    if (list) list->GetObjectIDList(0, 0, ids);
    std::erase_if(ids, [&](uint32_t id) {
        ObjInfo object;
        list->GetObjectInfo(id, object);
        return object.staff != staff || object.measure != measure || object.layer >= 0;
    });
    return ids;
}

template <class Table>
void forget_reports_of_deleted_objects(Table& table, const DISPLIST& list) {
    table.for_each_list([&](auto& reports) {
        ObjInfo object;
        for (int32_t i = reports.count(); i-- > 0;)
            if (reports[i].objectID && !list.GetObjectInfo(reports[i].objectID, object))
                reports.DeleteItem(i);
    });
}

// Ties and tuplets that start in the cell: their reports aren't the cell's.
template <class Report>
void forget_spanning(EPage& page, IMTREPORT& cell) {
    TMXLIST<Report>& reports = page.spanning.list<Report>();
    for (int32_t i = reports.count(); i-- > 0;) {
        if (reports[i].start.staff != cell.cell.staff || !cell.FindEntry(reports[i].start.entry)) continue;
        delete_object(reports[i].objectID);
        reports.DeleteItem(i);
    }
}

void forget_reports(EPage& page, IMTREPORT& cell) {
    forget_spanning<Tie_Object>(page, cell);
    forget_spanning<Tuplet_Object>(page, cell);
    cell.attached.list<Clef_Object>().SetSize(0);
    cell.attached.list<Meas_Att_Text_Object>().SetSize(0);
}

void redraw(SSYSINFO& system, const MEASUREPASS& pass) {
    const SystemPass drawing(system);
    GState::CurGState.view_scaling = float(system.page->viewScale) / 100;
    TIELIST ties;
    const StTieList receives(&ties);
    if (pass.staff)
        seq_music(system, drawing.state, pass);
    else
        DrawMeasure(system, drawing.state, pass);
    ties.Draw();
}

}  // namespace

bool RedrawMeasure(EPage& page, int16_t staff, int16_t measure) {
    const StCurrentEPage current(page);
    // A split measure has a piece in several systems.
    std::vector<std::pair<SSYSINFO*, MEASUREPASS>> pieces;
    for (IMTREPORT& cell : page.cells) {
        if (cell.cell.measure != measure || (staff && cell.cell.staff != staff)) continue;
        forget_reports(page, cell);
        SSYSINFO* system = page.find_sysinfo(cell.cell.system);
        if (!system || (!pieces.empty() && pieces.back().first == system)) continue;
        pieces.emplace_back(system, PassOfCell(*system, cell.cell)).second.staff = staff;
    }
    const std::vector<uint32_t> before = objects_of(staff, measure);
    for (size_t i = 0; i < pieces.size(); ++i) {
        redraw(*pieces[i].first, pieces[i].second);
        if (i < before.size())
            DISPLIST::recording()->ReplaceObjects({{object_of(staff, measure), before[i]}});
    }
    return !pieces.empty();
}

void RedrawStaff(SSYSINFO& system, std::span<const MEASUREPASS> passes, int16_t staff) {
    EPage& page = *system.page;
    std::vector<IMTREPORT*> cells;
    for (IMTREPORT& report : page.cells)
        if (report.cell.system == system.tracker.system && report.cell.staff == staff)
            cells.push_back(&report);
    for (IMTREPORT* cell : cells) cell->entries.SetSize(0);

    const SystemPass drawing(system);
    TIELIST ties;
    const StTieList receives(&ties);
    std::vector<DISPLIST::Replacement> drawn;
    for (MEASUREPASS pass : passes) {
        const uint32_t before = object_of(staff, pass.measure);
        pass.staff = staff;
        seq_music(system, drawing.state, pass);
        drawn.push_back({object_of(staff, pass.measure), before});
    }
    ties.Draw();
    page.list().ReplaceObjects(drawn);
    for (IMTREPORT* cell : cells) forget_reports_of_deleted_objects(cell->attached, page.list());
    forget_reports_of_deleted_objects(page.spanning, page.list());
}

std::vector<DrawnSegment> DrawnSegments(const SSYSINFO& system) {
    std::vector<DrawnSegment> segments;
    system.page->spanning.for_each_list([&](const auto& reports) {
        if constexpr (requires { reports[0].shape; })
            for (const auto& report : reports)
                if (report.shape.system == system.tracker.system)
                    segments.push_back({report.shape.shape, report.shape.centre, report.objectID});
    });
    return segments;
}

void RedrawSegments(SSYSINFO& system, uint32_t object, const std::set<uint16_t>& shapes,
                    std::span<const DrawnSegment> before) {
    DISPLIST& list = system.page->list();
    std::map<uint16_t, DrawnSegment> stale;
    for (const DrawnSegment& segment : before) stale[segment.shape] = segment;
    const uint32_t first_new = list.GetNextObjectID();
    {
        const SystemPass drawing(system);
        SSYSDISPINFO shown;
        GetDispSSys(system.tracker.system, shown);
        for (const SS_LIST_ELEM& listed : ShapesInOrder(shown)) {
            const auto old = stale.find(listed.shape.number);
            if (old != stale.end() && old->second.centre == listed.centre && !shapes.contains(old->first))
                stale.erase(old);
            else
                DrawSystemShape(shown, listed);
        }
    }
    std::vector<DISPLIST::Replacement> replaced;
    std::vector<uint32_t> below_music, above_music;
    for (const DrawnSegment& segment : DrawnSegments(system)) {
        if (segment.object < first_new) continue;
        ObjInfo there;  // a tool may have taken it out for a drag
        const auto old = stale.find(segment.shape);
        if (old != stale.end() && list.GetObjectInfo(old->second.object, there))
            replaced.push_back({segment.object, there.id});
        else
            (SMARTSHAPE(segment.shape).is_on_measures() ? below_music : above_music)
                .push_back(segment.object);
    }
    list.ReplaceObjects(replaced);
    list.MoveObjectsIntoObject(below_music, object, true);
    list.MoveObjectsIntoObject(above_music, object, false);
    for (const auto& [shape, segment] : stale) delete_object(segment.object);
    if (!stale.empty()) forget_reports_of_deleted_objects(system.page->spanning, list);
}
