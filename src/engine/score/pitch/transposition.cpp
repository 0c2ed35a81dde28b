#include "engine/score/pitch/transposition.h"

#include <algorithm>
#include <utility>

#include "engine/score/pitch/clefs.h"
#include "engine/score/pitch/key.h"
#include "engine/score/pitch/key_tables.h"
#include "engine/score/pitch/percussion.h"
#include "engine/score/pitch/pitch.h"
#include "engine/store/options/option_variables.h"
#include "engine/utility/files/byte_order.h"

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

STAFF_TRANSPOSITION STAFF_TRANSPOSITION::without_key() const {
    if (is_chromatic()) return *this;
    // From C to the tonic of the key that C major becomes.
    const EKeySig concert;
    const int semitones =
        EKeySig(linear_key(kMajor, key_change())).ConvertHarmonicValueToMIDIKeyNumber(interval()) -
        concert.ConvertHarmonicValueToMIDIKeyNumber(0);
    return by_chromatic(interval(), semitones - concert.interval(interval()));
}

void STAFF_TRANSPOSITION::SetDefaultSimplifyKey() {
    constexpr std::pair<int, int> kUsual[] = {{-3, 2}, {-2, -1}, {-1, 3}, {1, 4}, {2, 1},
                                              {2, 8},  {3, -2},  {3, 5},  {3, 12}};
    const bool usual = !is_chromatic() && std::ranges::count(kUsual, std::pair(key_change(), interval()));
    set_bits(word, kKeepsKeyCount, !usual);
}
void STAFF_TRANSPOSITION::ReverseBytes() { reverse_words(word); }

void TransposeDiatonic(ENOTE& note, int steps, const FETCH_TCD_PARAMS& params) {
    int16_t alteration;
    const int16_t step = fetch_tcd(note, params, &alteration);
    AssembleTCD(note, step + steps, alteration);
}

void TransposeChromatic(ENOTE& note, int steps, int alteration, const EKeySig& key,
                        const FETCH_TCD_PARAMS& params) {
    constexpr int kDouble = 2;  // the most that an accidental alters
    const StPercussion off(false);
    const int sound =
        params.key.ConvertNoteToMIDIKeyNumber(note, params) + params.key.interval(steps) + alteration;
    int harmonic = fetch_tcd(note, params) + params.key.tonic_offset() + steps;
    int altered = 0;
    for (int tries = 0;; ++tries) {
        altered = sound - key.ConvertHarmonicValueToMIDIKeyNumber(harmonic);
        const int accidental = altered + key.GetAlteration(harmonic);
        if (std::abs(accidental) <= kDouble || tries == 3) break;
        harmonic += accidental > 0 ? 1 : -1;
    }
    PackTCD(note, harmonic - key.tonic_offset(), altered);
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
    const int folds = (key_accidentals(key) + transposition.key_change() - key_accidentals(shown)) /
                      GetKeyTables(shown, true).divisions;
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
