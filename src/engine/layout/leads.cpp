#include "engine/layout/leads.h"

#include <algorithm>

#include "engine/layout/barlines.h"
#include "engine/records/clef_chart.h"
#include "engine/reports/cell.h"
#include "engine/reports/drawn_system.h"
#include "engine/reports/page.h"
#include "engine/score/clefs.h"
#include "engine/score/key.h"
#include "engine/score/measure.h"
#include "engine/score/time_signature.h"
#include "engine/store/option_variables.h"

namespace {

OVPU rounded_up(OFIX width) { return OVPU((width.value + 63) / 64); }

TIMESIG shown_metre(int16_t measure) { return MSPEC(measure).GetShownTimeSig(); }

}  // namespace

OVPU DoLeadPart(SSYSINFO& system, LeadPart part, int16_t measure, bool begins_system, OVPU x, SignMode mode,
                bool* changed) {
    OVPU end = x;
    const bool first = measure <= 1;
    for (const IMTSTAFFINFO& staff : system.staves) {
        if (staff.hidden) continue;
        STAFFSPEC definition = staff.definition;
        definition.ReloadStaffSpec(measure, 0);
        const int16_t number = staff.record.staff;
        const OVPU y = system.tracker.top + staff.record.separation;
        const int16_t clef = GetTransposedClef(number, measure, 0, nullptr, &definition);
        OVPU own = x;
        bool differs = false;
        if (part == kLeadClefs) {
            if (!begins_system || definition.has(kStaffHidesClefs)) continue;
            own = drawclef(ClefChart[size_t(clef)], x + OVPU(DefMusSepar.beforeClef), y, 100,
                           definition.GetLineSpacing(), mode) +
                  OVPU(DefMusSepar.afterClef);
        } else if (part == kLeadKeys) {
            const EKeySig key(GetKeySig(number, measure, true));
            const EKeySig before(first ? uint16_t(0) : GetKeySig(number, int16_t(measure - 1), true));
            differs = !first && key.key != before.key;
            if (begins_system || differs)
                own = DrawKeySignature(key, x, y, clef, definition, differs ? &before : nullptr, mode);
        } else {
            differs = first || !shown_metre(measure).LooksLike(shown_metre(int16_t(measure - 1)));
            if (differs) own = DrawTimeSig(shown_metre(measure), x, y, definition, mode);
        }
        if (changed && differs) *changed = true;
        end = std::max(end, own);
    }
    return end;
}

static OVPU do_lead(SSYSINFO& system, int16_t measure, bool begins_system, OVPU x, SignMode mode) {
    const Barline barline =
        begins_system ? GetLeftBarlineKind(system, measure) : GetBarlineKind(int16_t(measure - 1), false);
    x += rounded_up(drawbarline(barline, 0, 0, 0, 0, kMeasureSign));
    for (const LeadPart part : {kLeadClefs, kLeadKeys, kLeadMetres})
        x = DoLeadPart(system, part, measure, begins_system, x, mode);
    return x;
}

OVPU GetLeadWidth(SSYSINFO& system, int16_t measure, bool begins_system) {
    return do_lead(system, measure, begins_system, 0, kMeasureSign);
}
void DrawLead(SSYSINFO& system, int16_t measure, bool begins_system, OVPU x) {
    do_lead(system, measure, begins_system, x, kDrawSign);
}

OVPU GetTailWidth(SSYSINFO&, int16_t next_measure) {
    return rounded_up(drawbarline(GetBarlineKind(int16_t(next_measure - 1), true), 0, 0, 0, 0, kMeasureSign));
}
