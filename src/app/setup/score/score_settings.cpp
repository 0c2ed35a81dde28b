#include "app/setup/score/score_settings.h"

#include <algorithm>

#include "app/devices/host/virtual_instruments.h"
#include "app/editing/measures/measures.h"
#include "app/editing/measures/signatures.h"
#include "app/mixer/transport/lively.h"
#include "engine/engraving/expressions/tempo_marks.h"
#include "engine/layout/spacing/spacing.h"
#include "engine/records/staff_lists.h"
#include "engine/score/frames/cells.h"
#include "engine/score/marks/expression_assignments.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/pickup.h"
#include "engine/score/time/regions.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/options/options.h"

namespace {

bool SetupMeasures(int16_t count) {
    const int16_t present = CountMeasures();
    if (count < present)
        return MMDeleteRegion(MakeStackRegion(kScoreStaves, int16_t(count + 1), present), false);
    return count == present || AddMeasures({.count = count - present, .lay_out = false});
}

void remove_expressions_but_tempo_marks() {
    for (int16_t measure = 1; measure <= CountMeasures(); ++measure)
        for (int16_t inci = MeasExprAssign::CountMeasExprAssignIncis(measure); inci-- > 0;)
            if (!IsTempoMark(MeasExprAssign(measure, inci)))
                MeasExprAssign::DeleteMeasExprAssign(measure, inci);
}

}  // namespace

bool WizardTimeSig::SetupTimeSigInDoc() const {
    if (!type) return true;
    TIMESIG real(*type), shown;
    if (real == TIMESIG(kMetre2_2) || real == TIMESIG(kMetre4_4)) {
        gTimeSigDoAbrvCommon = gTimeSigDoAbrvCut = real.flags & kMetreAbbreviated;
        PackGlobals();
    }
    shown.DeepCopyTimeSig(real);

    return SetTimeSignature(real, shown, MakeStackRegion(kScoreStaves, 1, CountMeasures()));
}

void WizardKeySig::SetupKeySigInDoc() const {
    if (key) SetKeySignature(*key, 1, CountMeasures());
}

void WizardTempo::SetupTempoInDoc() const {
    if (!on || !IsInRange()) return;
    for (int16_t measure = 1; measure <= CountMeasures(); ++measure) RemoveTempoMarks(measure);
    SetTempoMark(1, 0, text, beat, beats_per_minute);
}

bool WizardPickupMeasure::SetupPickupMeasInDoc() const {
    if (!on || duration == GetPickupValue(1)) return true;
    const auto has_music = [](int16_t staff) { return GetLayerUsage(staff, 1) != 0; };
    if (std::ranges::any_of(RegionStaves(MakeStackRegion(kScoreStaves, 1, 1)), has_music) &&
        !AddMeasures({.before = 1, .lay_out = false}))
        return false;
    SetPickup(duration.value);
    ApplyAutomaticSpacing(1);
    return true;
}

bool SetupScoreSettings(const ScoreSettings& settings, bool delete_other_expressions) {
    SetUseReverb(true);
    if (!SetupMeasures(settings.measures) || !settings.metre.SetupTimeSigInDoc()) return false;
    settings.key.SetupKeySigInDoc();
    if (delete_other_expressions) remove_expressions_but_tempo_marks();
    if (!settings.pickup.SetupPickupMeasInDoc()) return false;
    settings.tempo.SetupTempoInDoc();
    return !LivelyPlaybackPlugin || LivelyPlaybackPlugin(kReassignSounds);
}
