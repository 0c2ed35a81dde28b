#include "app/editing/notes/entry_actions.h"

#include <utility>

#include "app/editing/mass_edit.h"
#include "engine/playback/settings/staff_play_spec.h"
#include "engine/score/frames/cells.h"
#include "engine/score/frames/frame.h"
#include "engine/score/pitch/key.h"
#include "engine/score/pitch/percussion.h"
#include "engine/score/pitch/transposition.h"
#include "engine/score/staves/staff.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/lyric_assignments.h"
#include "engine/transcription/spelling_hints.h"

namespace {

void set_stem(TENTRY& entry, const ENTACTION& action) {
    if (action.unfreezeStems) set_bits(entry.flags, kStemFrozen | kStemFlags, false);
    if (!action.freezeStemsUp && !action.freezeStemsDown) return;
    entry.flags |= kStemFrozen;
    set_bits(entry.flags, kStemUp, !action.freezeStemsDown);
}

// Spellings are chosen for the notes as they are shown.
void respell(TGRAF& frame, const FramePlace& place, const EKeySig& key) {
    FRAMEDEF shown;
    if (uDOTRANSPOSE) shown.FillFrameDef(place.staff, place.measure);
    frame.Transpose(shown.interval, shown.chromatic, key, key, false, false);
    RespellFrame(frame, key, key);
    frame.Transpose(shown.interval, shown.chromatic, key, key, true, false);
}

void change_pitches(TGRAF& frame, const FramePlace& place, const ENTACTION& action) {
    const EKeySig key(place.staff, place.measure);
    const auto [from, to] = place.span;
    bool changed = action.respell;
    for (int16_t i = 0; action.diatonic && i < frame.CountEntries(); ++i)
        if (TENTRY& entry = *frame.entry(i); place.span.holds(entry.elldur))
            changed |= entry.Transpose_TENTRY_Diatonic(action.diatonic, key, key, false, action.keepOriginals,
                                                       false);
    if (action.chromatic)
        changed |= frame.Transpose_TGF_Chromatic(from, to, int16_t(interval_steps(action.chromatic)),
                                                 int16_t(interval_alteration(action.chromatic)),
                                                 action.keepOriginals, key, key, false, false);
    if (action.respell) respell(frame, place, key);
    if (changed || action.checkAccidentals) frame.harm_const(place.staff, place.measure, false, &key, true);
}

bool has_syllable(const TENTRY& entry, const LYRBEAM_OPTIONS& options) {
    if (!(entry.flags & kHasLyrics)) return false;
    if (!options.tag) return LYRICS::ExistLyricAssignment(entry.entnum);
    return LYRICS().GetLyricAssignment(entry.entnum, 0, options.lyric, options.tag);
}

}  // namespace

bool edit_eEnts(const TMXREGION& region, const ENTACTION& action, int16_t layer) {
    ChangeFrames(region, layer, [&](TGRAF& frame, const FramePlace& place) {
        for (int16_t i = 0; i < frame.CountEntries(); ++i)
            if (place.span.holds(frame.entry(i)->elldur)) set_stem(*frame.entry(i), action);
        if (action.rebeam)
            frame.rebeam(action.beamMetre.value_or(TIMESIG(place.staff, place.measure)), place.span.from,
                         place.span.to, true, true);
        if (IsPercussionStaff(place.staff, place.measure, 0))
            FixDestFrameForPercussion(place.staff, place.measure, place.staff, place.measure, frame);
        else if (!action.leavesDrums || !PlaysDrums(place.staff))
            change_pitches(frame, place, action);
        return true;
    });
    for (const int16_t staff : RegionStaves(region))
        for (const int16_t measure : RegionMeasures(region))
            if (IsMirror(staff, measure)) return true;
    return false;
}

void RebeamRegion(const TMXREGION& region, const std::optional<TIMESIG>& metre) {
    for (const int16_t layer : LayersWithin(Reach::kSelection))
        edit_eEnts(region, {.active = true, .rebeam = true, .beamMetre = metre}, layer);
}

void lybeam_eEnts(const TMXREGION& region, const LYRBEAM_OPTIONS& options, int16_t layer) {
    ChangeFrames(region, layer, [&](TGRAF& frame, const FramePlace& place) {
        const TIMESIG metre(place.staff, place.measure);
        for (int16_t i = 0; i < frame.CountEntries(); ++i) {
            TENTRY& entry = *frame.entry(i);
            if (!place.span.holds(entry.elldur)) continue;
            const bool is_sung = has_syllable(entry, options);
            const bool on_beat =
                options.atBeats && metre.GetBeatStart(metre.FindBeat(entry.elldur)) == entry.elldur;
            set_bits(entry.flags, kBeamStart, is_sung || on_beat);
            set_bits(entry.flags2, kBeamStartProtected, is_sung);
        }
        return true;
    });
}

void FixDestFrameForPercussion(int16_t from_staff, int16_t from_measure, int16_t staff, int16_t measure,
                               LTGRAF& frame) {
    const STAFFSPEC definition(staff, measure, 0);
    if (!definition.is_percussion() && !IsPercussionStaff(from_staff, from_measure, 0)) return;
    const StPercussion mode(definition);
    const EKeySig key(staff, measure, &definition);
    if (!definition.is_percussion()) frame.harm_const(staff, measure, false, &key, true);
    frame.tgf_resec(key);
}
