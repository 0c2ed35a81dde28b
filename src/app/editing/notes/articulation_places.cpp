#include "app/editing/notes/articulation_places.h"

#include <algorithm>

#include "engine/graphics/fonts/document_fonts.h"
#include "engine/graphics/fonts/font_metrics.h"
#include "engine/score/entries/entry.h"
#include "engine/score/marks/articulations.h"

namespace {

OVPU centre_over_noteheads(const TENTRY& entry, const ARTICULATION& definition) {
    OFIX widest = entry.noteInfo.empty() ? OFIX(kStaffSpace) : OFIX(0);
    for (const NOTEINFO& note : entry.noteInfo) widest = std::max(widest, OFIX(note.width));
    const ORVENAFONT font = definition.GetOrvenaFontMain();
    const float width =
        MetricsOf(font).GetCharWidth(definition.main_character(), float(font.size * kOvpuPerPoint));
    return (to_ovpu(widest) - OVPU(width)) / 2;
}

}  // namespace

void MMInitArticPosition(const TENTRY& entry, ArticAssign& assignment, OVPU x, OVPU y, OVPU x_adjust,
                         OVPU y_adjust) {
    ARTICULATION definition;
    if (!definition.LoadArticulation(int16_t(assignment.articNum))) return;
    if (definition.has(kArticulationCentred)) x = centre_over_noteheads(entry, definition);
    if (definition.has(kArticulationAutoHeight))
        y = OVPU(definition.place() == kArticulationBelow ? -definition.defVert : definition.defVert);
    assignment.horzOffset = int16_t(x + x_adjust);
    assignment.vertOffset = int16_t(y + y_adjust);
}
