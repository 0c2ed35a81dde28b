#include "app/editing/shape_places.h"
#include "app/pictures/foreign/import_document.h"
#include "engine/score/entries/entry.h"
#include "engine/score/marks/smart_shape_marks.h"
#include "engine/score/measures/beat_chart.h"
#include "engine/score/measures/measure.h"
#include "engine/score/pages/separations.h"
#include "engine/store/options/option_variables.h"

namespace ImportDocumentLibrary {

namespace {

// Measures between its ends get a record of their own for it.
uint16_t store_shape(const SMARTSHAPE& shape) {
    const int16_t first = shape.start.point.measure, last = shape.end.point.measure;
    if (!shape.start.point.staff || !MSPEC::Exist(first) || !MSPEC::Exist(last)) return 0;
    const uint16_t number = CreateSmartShape(shape);
    if (number) ResyncSmartShape(number);
    return number;
}

SSTERMSEG end_on_measure(int16_t staff, int16_t measure, OVPU x, OVPU y) {
    const OVPU music = OVPU(MSPEC(measure).width) - OVPU(GetFrontMusicSepar(DefMusSepar, measure)) -
                       OVPU(GetBackMusicSepar(DefMusSepar, measure));
    const ODU time = OvpuToOdu(music, x, staff, measure, kFromMusicStart | kAlsoBeforeMeasure);
    SSTERMSEG end{.point = {staff, measure, time.value}, .adjustment = {.y = saturated<int16_t>(y.value)}};
    end.adjustment.flags.set_on(true);
    return end;
}

}  // namespace

uint16_t ImportDocument::CreateOduBasedSmartShape(int16_t id, int16_t first, OVPU x, OVPU y, int16_t last,
                                                  OVPU end_x, OVPU end_y, PRESET_SMART_SHAPE kind) {
    const int16_t in = staves.Staff2Inst(id);
    SMARTSHAPE shape(kind, 0);
    shape.start = end_on_measure(in, first, x, y);
    shape.end = end_on_measure(in, last, end_x, end_y);
    return store_shape(shape);
}

uint16_t ImportDocument::CreateEntryBasedSmartShape(int16_t id, int16_t first, int32_t entry, int16_t last,
                                                    int32_t end_entry, PRESET_SMART_SHAPE kind) {
    const int16_t in = staves.Staff2Inst(id);
    SMARTSHAPE shape(kind, 0);
    shape.flags |= kShapeOnEntries;
    shape.SetEntryStartPt({in, first, entry});
    shape.SetEntryEndPt({in, last, end_entry});
    const uint16_t number = store_shape(shape);
    for (const int32_t held : {entry, end_entry})
        if (TENTRY* music = number ? FindEntryByNumber(id, measure, held) : nullptr)
            music->flags2 |= kHasSmartShapes;
    return number;
}

}  // namespace ImportDocumentLibrary
