#include "engine/score/entry.h"
#include "engine/score/percussion.h"
#include "engine/score/pitch.h"
#include "engine/score/staff.h"
#include "engine/store/option_variables.h"

// On a percussion staff steps count from here, whatever the clef.
constexpr int kPercussionMiddleC = -10;

OVPU TENTRY::adjhval(uint16_t, int16_t, int16_t, int16_t, int16_t index, OVPU base,
                     const STAFFSPEC& definition, const EKeySig& key, int32_t* location) const {
    const OVPU half_space = definition.GetLineSpacing() / 2;
    const bool floats = is_rest() && (flags & kFloatingRest);
    OVPU y = base;
    if (floats) {
        y += definition.GetRestAdjust(duration) * half_space;
    } else if (index >= 0 && index < numNotes) {
        if (noteheadMode == kTablature && size_t(index) < tabNoteInfo.size()) {
            y -= (tabNoteInfo[size_t(index)].string - 1) * definition.GetLineSpacing();
        } else {
            const bool percussion = GetPercussionOn();
            const StPercussion as_note(percussion && is_note());
            const int middle_c = percussion ? kPercussionMiddleC : ClefChart[size_t(clef)].middleC;
            const int tonic = percussion ? 0 : key.tonic_offset();
            y += (fetch_tcd(notes[index], FETCH_TCD_PARAMS(key, *this)) + tonic + middle_c) * half_space;
        }
    }
    if (location) *location = definition.GetStaffLocation(y - base);
    return y;
}
