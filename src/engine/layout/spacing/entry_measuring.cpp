#include <exception>

#include "engine/engraving/ties/ties.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/contexts/scaling.h"
#include "engine/layout/pages/page_layout.h"
#include "engine/layout/passes/measure_pass.h"
#include "engine/reports/asks.h"
#include "engine/reports/drawing_state.h"
#include "engine/reports/drawn_system.h"
#include "engine/reports/page.h"
#include "engine/score/measures/measure.h"
#include "engine/score/pages/systems.h"
#include "engine/score/staves/staff.h"

namespace {

class StDrawFlags {
public:
    explicit StDrawFlags(uint16_t flags) : before_(DrawFlags) { DrawFlags = flags; }
    ~StDrawFlags() { DrawFlags = before_; }

private:
    uint16_t before_;
};

}  // namespace

// The measure stands alone at the left edge of a page, as wide as its record says.
bool BuildEntryReports(int16_t staff, int16_t measure, EPage& out) {
    static bool inside = false;
    if (inside || !MSPEC::Exist(measure) || !STAFFSPEC::Exists(staff)) return false;
    const int16_t number = FindSystem(measure);
    const SSPEC record(number);
    const double view = GState::CurGState.document_scaling;

    const MeasureScope measuring;
    const StTieList no_ties(nullptr);
    const StDrawFlags entries(DrawFlags & ~(kDrawStaves | kDrawMeasureNumbers | kDrawPageItems));
    const StCurrentEPage current(out);
    out.ClearReports();

    SSYSTRACKER tracker;
    tracker.system = number;
    tracker.firstMeasure = measure, tracker.endMeasure = int16_t(measure + 1);
    tracker.systemScale = rounded(view * (number ? record.ComputeReduction() : 10000) / 100);
    SSYSINFO& system = *out.AddSSys(tracker);
    IMTSTAFFINFO alone;
    alone.record.staff = staff;
    alone.slot = 1;
    alone.percent = GetShownStaffPercent(record, staff);
    alone.definition.LoadStaffSpec(staff, measure, 0);
    system.AddStaff(alone);

    inside = true;
    try {
        const SystemPass drawing(system);
        for (const MEASUREPASS& pass : PlaceMeasures(system)) seq_music(system, drawing.state, pass);
    } catch (const std::exception&) {
        out.ClearReports();
    }
    inside = false;
    return out.cells.count() > 0;
}
