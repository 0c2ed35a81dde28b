#include "app/tools/expressions/expression_handles.h"

#include "app/tools/selection_table.h"
#include "engine/graphics/contexts/scaling.h"
#include "engine/records/tags.h"
#include "engine/reports/cell.h"
#include "engine/reports/find_cells.h"

namespace {

template <class Report>
void add_expression_handle(SELTABLE& table, const IMTRACKER& cell, const Report& drawn, int32_t entry) {
    const SelectionKey key =
        entry ? SelectionKey{uint16_t(entry >> 16), uint16_t(entry), kNoteExpressionTag, drawn.item}
              : SelectionKey{uint16_t(cell.measure), uint16_t(cell.staff), kMeasureExpressionTag, drawn.item};
    SELECTIONS& handle = table.AddSelect(key);
    const ESCALING scaling(float(cell.staffScale) / 100);
    handle.SetEPoint(drawn.position.x, drawn.position.y);
    handle.objectID = drawn.objectID;
    handle.aux = ExpressionSelection{entry, cell.staff, cell.measure, drawn.item};
}

}  // namespace

void BuildExpressionHandles() {
    SelectTable().Rebuild([](SELTABLE& table) {
        for (int16_t i = 0; const IMTREPORT* drawn = GetIMTReport(i); ++i) {
            for (const auto& on_measure : drawn->attached.list<Meas_Att_Expression_Object>())
                add_expression_handle(table, drawn->cell, on_measure, 0);
            for (const ENTREPORT& entry : drawn->entries)
                for (const auto& on_note : entry.attached.list<Note_Att_Expression_Object>())
                    add_expression_handle(table, drawn->cell, on_note, entry.entnum);
        }
    });
}
