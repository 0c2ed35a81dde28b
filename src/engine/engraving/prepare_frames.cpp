#include "engine/engraving/notes/meeting_voices.h"
#include "engine/engraving/notes/rests.h"
#include "engine/engraving/notes/shared_accidentals.h"
#include "engine/engraving/placing.h"
#include "engine/engraving/staff_frames.h"
#include "engine/score/frames/cells.h"
#include "engine/score/frames/frame_records.h"
#include "engine/score/frames/layers.h"
#include "engine/score/measures/measure.h"
#include "engine/score/pitch/key.h"
#include "engine/score/staves/staff.h"
#include "engine/score/time/time_signature.h"

constexpr ODU kFrom = 0, kTo = ODU::max();

uint16_t STGRAF::PrepTgrafsForDrawing(const GFHOLD& from, STAFFRANGELIST& definitions, const EKeySig& key,
                                      const TIMESIG& metre, const MusicPlace& place) {
    const STAFFSPEC& definition = definitions.GetStaffSpec(0);
    const MSPEC record(measure);
    const MeasSpecData& spacing = place.spacing ? *place.spacing : record;
    LayerAttributesList layers;
    layers.LoadLayerAttributesList();
    int16_t interval = 0;
    bool chromatic = false;
    const EKeySig shown(GetKeySig(staff, measure, true, &interval, &record, &definition, &chromatic));

    uint16_t used = 0;
    for (int16_t i = 0; i < kLayers; ++i) {
        TGRAF& music = frames[i];
        music = TGRAF();
        if (!place.allLayers && !GetShowLayer(i, &layers[i])) continue;
        GFHOLD loaded = from;
        const uint16_t number = music.fetch_GHFRAME(staff, measure, i, true, &loaded, false, &definition);
        if (!number)
            music = TGRAF();
        else if (from.flags & kMirrorCell)
            music.ApplyFrameAttributes(number, staff, measure, metre, key, false);

        if (from.flags & kCellHasClefList)
            music.InitClefsFromClefList(uint16_t(from.clef), kFrom, kTo);
        else
            music.InitClefs(GetTransposedClef(staff, measure, 0, nullptr, &definition, nullptr, &from), kFrom,
                            kTo);
        if (interval) music.Transpose(interval, chromatic, key, shown, false, true);
        music.tgf_resec(shown);
        music.harm_const(staff, measure, false, &shown, true);
        music.SetupNoteheadFont(definition, kFrom, kTo);
        for (const STAFFSPECRANGE& part : definitions) {
            const TimesInMeasure times(part.range, measure);
            if (part.definition.is_tablature())
                music.SetupTablature(part.definition, shown, measure, times.from, times.to);
            else if (part.definition.SetShapeNotes())
                music.SetupShapeNotes(times.from, times.to);
        }
        music.ApplyLayerAttributes(staff, measure, i, kFrom, kTo, definition, from, layers, shown, true);
        music.HideIgnoredEntries(kFrom, kTo);
        SetupAlternateNotation(music, staff, measure, i, definitions, metre, shown);
        if (!music.CountEntries()) continue;
        used |= uint16_t(1 << i);
        music.SetupStaffClefHval(0, system, staff, measure, definition, shown, place.reference, kFrom, kTo);
    }
    if (!used) return 0;

    // Before the places: grace notes stand clear of the accidentals behind them.
    ShareAccidentals(*this, shown);
    MoveRestsOffNotes(*this, layers, metre, shown);
    for (TGRAF& music : frames) {
        if (!music.CountEntries()) continue;
        scale_pos(music, place, metre, spacing.flags1 & kEvenSpacing, spacing.positioning(), measure, shown);
        const bool piece = place.from != OVPU::max();
        if (place.width > 0 && !piece && IsMeasureRest(music, metre)) CentreMeasureRest(music, place.width);
        if (piece)
            music.IgnoreMeasureSplit(
                0, OVPU(scaled((place.to - place.from).value, place.width.value, place.naturalWidth.value)),
                place.to >= place.naturalWidth);
    }
    PartMeetingVoices(*this);
    return used;
}
