#include "app/editing/notes/tablature.h"

#include "app/editing/mass_edit.h"
#include "engine/layout/asks.h"
#include "engine/score/frames/frame.h"
#include "engine/score/pitch/fretted_instruments.h"
#include "engine/score/pitch/key.h"
#include "engine/score/staves/staff.h"
#include "platform/texts.h"
#include "texts/2200-region-edits.h"

namespace {

bool place_on_strings(TGRAF& frame, const FramePlace& place, int16_t fret) {
    const EKeySig key(place.staff, place.measure);
    STAFFSPEC staff(place.staff, place.measure, 0);
    bool placed = false;
    for (int16_t i = 0; i < frame.CountEntries(); ++i) {
        TENTRY& entry = *frame.entry(i);
        staff.ReloadStaffSpec(place.measure, entry.elldur);
        if (!place.span.holds(entry.elldur) || !staff.is_tablature()) continue;
        const int16_t lowest = fret == kFretOfStaff ? int16_t(staff.tab_default_fret()) : fret;
        KCFretInst(uint16_t(staff.fretInstrument))
            .PlaceEntry(entry, key, lowest, true, int16_t(staff.tab_capo()));
        placed = true;
    }
    return placed;
}

}  // namespace

bool IsPointInTabStaff(const TMXMUSICPOINT& point) {
    const int16_t staff = GetInst(point);
    return staff && STAFFSPEC(staff, point.measure, point.odu).is_tablature();
}

bool RegionContainsTablature(const TMXREGION& region) {
    for (const int16_t staff : RegionStaves(region))
        for (const int16_t measure : RegionMeasures(region))
            if (STAFFSPEC(staff, measure, RegionSpan(region, measure).from).is_tablature()) return true;
    return false;
}

void ChangeLowestFret(const TMXREGION& region, int16_t fret, bool redraw) {
    Edit edit(kUndoLowestFret);
    for (const int16_t layer : LayersWithin(Reach::kSelection))
        ChangeFrames(region, layer, [fret](TGRAF& frame, const FramePlace& place) {
            return place_on_strings(frame, place, fret);
        });
    if (edit.end() && redraw) NewUpdateMusicView(kUpdateSoon);
}
