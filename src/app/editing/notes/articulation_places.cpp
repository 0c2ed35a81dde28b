#include "app/editing/notes/articulation_places.h"

#include <algorithm>

#include "app/editing/notes/marks_in_region.h"
#include "engine/engraving/notes/noteheads.h"
#include "engine/graphics/fonts/document_fonts.h"
#include "engine/graphics/fonts/font_metrics.h"
#include "engine/score/entries/entry.h"
#include "engine/score/entries/note_details.h"
#include "engine/score/frames/frame.h"
#include "engine/score/marks/articulations.h"
#include "engine/store/options/option_variables.h"

namespace {

OVPU centre_over_noteheads(const TENTRY& entry, const ARTICULATION& definition) {
    OFIX widest = entry.noteInfo.empty() ? OFIX(kStaffSpace) : OFIX(0);
    for (const NOTEINFO& note : entry.noteInfo) widest = std::max(widest, OFIX(note.width));
    const ORVENAFONT font = definition.GetOrvenaFontMain();
    const float width =
        MetricsOf(font).GetCharWidth(definition.main_character(), float(font.size * kOvpuPerPoint));
    return (to_ovpu(widest) - OVPU(width)) / 2;
}

bool is_struck(const TENTRY& entry) {
    return entry.is_note() && !IsOnlyTiedTo({entry.notes, size_t(entry.numNotes)});
}

bool has_articulation(int32_t entry, int16_t definition) {
    ArticAssign mark;
    for (int16_t i = 0; mark.LoadArticAssign(entry, i); ++i)
        if (mark.articNum == definition) return true;
    return false;
}

}  // namespace

void MMInitArticPosition(const TENTRY& entry, ArticAssign& assignment, OVPU x, OVPU y, OVPU x_adjust,
                         OVPU y_adjust) {
    ARTICULATION definition;
    if (!definition.LoadArticulation(int16_t(assignment.articNum))) return;
    if (definition.has(kArticulationCentred)) x = centre_over_noteheads(entry, definition);
    if (definition.has(kArticulationAutoHeight)) y = OVPU(definition.first_offset());
    assignment.horzOffset = saturated<int16_t>((x + x_adjust).value);
    assignment.vertOffset = saturated<int16_t>((y + y_adjust).value);
}

void PlaceArticulation(const HENTRY& stored, ArticAssign& assignment, OVPU x, OVPU y) {
    TENTRY entry(stored);
    const ORVENAFONT& font = OrvenaFonts[kFontNoteheads];
    const float width =
        MetricsOf(font).GetCharWidth(GetNoteheadChar(entry), float(font.size * kOvpuPerPoint));
    entry.noteInfo.emplace_back().width = saturated<int16_t>(to_ofix(width).value);
    MMInitArticPosition(entry, assignment, x, y);
}

int16_t AttachArticulation(int32_t number, int16_t definition, OVPU x, OVPU y) {
    HENTRY entry;
    ARTICULATION mark;
    if (!entry.LoadEntry(number) || !mark.LoadArticulation(definition)) return -1;
    ArticAssign assignment;
    assignment.articNum = uint16_t(definition);
    PlaceArticulation(entry, assignment, x, y);
    assignment.InitStretch(mark);
    entry.flags |= kHasArticulations;
    entry.SaveEntry();
    return assignment.CreateArticAssign(number);
}

bool AddArticulation(const TMXREGION& region, int16_t definition) {
    return VisitSelectedEntries(region, [&](const TENTRY& entry) {
        if (is_struck(entry) && !has_articulation(entry.entnum, definition))
            AttachArticulation(entry.entnum, definition);
    });
}
