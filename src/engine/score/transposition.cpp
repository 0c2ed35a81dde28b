#include "engine/score/transposition.h"

#include <algorithm>

#include "engine/score/clefs.h"
#include "engine/score/key.h"
#include "engine/store/option_variables.h"

STAFF_TRANSPOSITION STAFF_TRANSPOSITION::by_key(int interval, int key_change) {
    STAFF_TRANSPOSITION transposition;
    set_field<6, 6>(transposition.word, interval);
    set_field<0, 6>(transposition.word, key_change);
    return transposition;
}

STAFF_TRANSPOSITION STAFF_TRANSPOSITION::by_chromatic(int steps, int alteration) {
    STAFF_TRANSPOSITION transposition{kChromatic};
    set_field<0, 12>(transposition.word, chromatic_interval(steps, alteration));
    return transposition;
}

uint16_t TransposeKeySig(uint16_t key, int16_t change, bool simplify) {
    if (!is_linear_key(key)) return key;
    const int accidentals = key_accidentals(key) + change;
    if (simplify) return WrapKey(linear_key(key_mode(key), accidentals));
    return linear_key(key_mode(key), std::clamp(accidentals, -14, 14));
}

uint16_t TransposeStaffKey(uint16_t key, STAFF_TRANSPOSITION transposition, int16_t& interval,
                           bool& chromatic) {
    interval = 0;
    chromatic = !transposition.is_none() && transposition.is_chromatic();
    if (transposition.is_none()) return key;
    if (chromatic) {
        interval = transposition.chromatic();
        return 0;
    }
    const bool simplify = !(transposition.word & STAFF_TRANSPOSITION::kKeepsKeyCount);
    const uint16_t shown = TransposeKeySig(key, int16_t(transposition.key_change()), simplify);
    interval = int16_t(transposition.interval());
    if (!is_linear_key(key)) return shown;
    // G sharp became A flat, a step higher.
    const int folds = (key_accidentals(key) + transposition.key_change() - key_accidentals(shown)) / 12;
    if (simplify) interval = int16_t(interval + folds);
    // Old documents show notes an octave off where the fold carries the tonic over C.
    if (simplify && folds && !gSimplifyKeyHoldOctave) {
        const int before =
            EKeySig(TransposeKeySig(key, int16_t(transposition.key_change()), false)).toneCentre;
        const int after = EKeySig(shown).toneCentre;
        if (folds > 0 && after < before) interval -= 7;
        if (folds < 0 && after > before) interval += 7;
    }
    return shown;
}

bool GetSimplifyKeyHoldOctave() { return gSimplifyKeyHoldOctave; }
void SetSimplifyKeyHoldOctave(bool on) { gSimplifyKeyHoldOctave = on; }

void FRAMEDEF::FillFrameDef(int16_t staff, int16_t measure) {
    clef = GetTransposedClef(staff, measure, 0);
    key = GetKeySig(staff, measure, true, &interval, nullptr, nullptr, &chromatic);
    metre.SetTimeSig(staff, measure);
}
