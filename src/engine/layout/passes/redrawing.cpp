#include <vector>

#include "engine/engraving/ties/ties.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/display/display_list.h"
#include "engine/layout/passes/cell_pass.h"
#include "engine/layout/passes/drawing.h"
#include "engine/reports/drawn_system.h"
#include "engine/reports/page.h"

// One measure of a drawn page is drawn again.

namespace {

void delete_object(uint32_t id) {
    if (DISPLIST* list = DISPLIST::recording(); list && id) list->DeleteObject(id);
}

// Of a staff in a measure, or of all (0). 0 when nothing records.
uint32_t object_of(int16_t staff, int16_t measure) {
    ObjInfo object;
    return DISPLIST::recording() ? DISPLIST::recording()->GetParentObject(staff, measure, -1, object) : 0;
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
    if (pass.staff) {
        seq_music(system, drawing.state, pass);
        if (const uint32_t drawn = object_of(pass.staff, pass.measure))
            DISPLIST::recording()->MoveObjectIntoParentObject(drawn, 0, pass.measure, -1);
    } else {
        DrawMeasure(system, drawing.state, pass);
    }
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
        delete_object(object_of(staff, measure));
        pieces.emplace_back(system, PassOfCell(*system, cell.cell)).second.staff = staff;
    }
    for (const auto& [system, pass] : pieces) redraw(*system, pass);
    return !pieces.empty();
}
