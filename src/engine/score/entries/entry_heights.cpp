#include "engine/score/asks.h"
#include "engine/score/entries/entry.h"
#include "engine/score/pitch/percussion.h"
#include "engine/score/pitch/pitch.h"
#include "engine/score/staves/staff.h"
#include "engine/store/options/option_variables.h"

OVPU TENTRY::adjhval(uint16_t list, int16_t system, int16_t staff, int16_t measure, int16_t index, OVPU base,
                     const STAFFSPEC& definition, const EKeySig& key, int32_t* location) const {
    constexpr int kPercussionMiddleC = -10;
    const OVPU space = definition.GetLineSpacing();
    const auto height = [&](int position) { return space / 2 * position; };  // of a staff position

    OVPU over_base;
    if (is_rest() && flags & kFloatingRest) {
        over_base = height(definition.GetRestAdjust(duration));
    } else if (index < 0 || index >= numNotes) {
        return base;
    } else if (is_note() && noteheadMode == kTablature && size_t(index) < tabNoteInfo.size()) {
        over_base = -space * (tabNoteInfo[size_t(index)].string - 1);
    } else {
        const bool instruments = definition.is_percussion();
        const StPercussion mode(definition);
        if (is_rest()) SetPercussionOn(false);  // a rest stands for no instrument
        const int step = fetch_tcd(notes[index], FETCH_TCD_PARAMS(key, *this)) +
                         (GetPercussionOn() ? 0 : key.tonic_offset());
        const bool crosses =
            is_note() && doCROSSOVER && flags & kHasCrossStaffNotes && notes[index].has(kCrossStaffNote);
        if (crosses) {
            int32_t found = 0;
            const OVPU y = crosshadj(entnum, elldur, notes[index], height(step), staff, measure, list, system,
                                     clef, base, found);
            if (location) *location = found;
            return y;
        }
        const size_t shown_clef = size_t(clef >= 0 && clef < kClefs ? clef : int16_t(kTrebleClef));
        over_base = height(step + (instruments ? kPercussionMiddleC : ClefChart[shown_clef].middleC));
    }
    if (location) *location = definition.GetStaffLocation(over_base);
    return base + over_base;
}
