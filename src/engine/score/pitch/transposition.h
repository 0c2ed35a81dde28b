#pragma once

#include <cstdint>

#include "engine/records/bits.h"
#include "engine/records/note.h"
#include "engine/records/units.h"
#include "engine/score/time/time_signature.h"

class EKeySig;
struct FETCH_TCD_PARAMS;

// An interval is a number of scale steps, or, chromatic, steps in the low byte and an alteration in the high
// one. A minor third up is 2 steps, -1.
constexpr int16_t chromatic_interval(int steps, int alteration) {
    return int16_t(uint8_t(steps) | uint8_t(alteration) << 8);
}
constexpr int interval_steps(int16_t chromatic) { return int8_t(chromatic); }
constexpr int interval_alteration(int16_t chromatic) { return int8_t(chromatic >> 8); }

// How a staff writes what sounds, in one word.
struct STAFF_TRANSPOSITION {
    uint16_t word = 0;

    static constexpr uint16_t kChromatic = 0x2000;      // the key signature stays
    static constexpr uint16_t kKeepsKeyCount = 0x4000;  // clear: the shown key is simplified
    static constexpr uint16_t kShowsOtherClef = 0x8000;

    bool is_none() const { return word == 0 || (is_chromatic() && get_field<0, 12>(word) == 0); }
    bool is_chromatic() const { return (word & kChromatic) != 0; }
    int16_t chromatic() const { return int16_t(get_signed_field<0, 12>(word)); }  // a chromatic interval
    int interval() const { return get_signed_field<6, 6>(word); }                 // steps
    int key_change() const { return get_signed_field<0, 6>(word); }  // accidentals added to the key

    static STAFF_TRANSPOSITION by_key(int interval, int key_change);
    static STAFF_TRANSPOSITION by_chromatic(int steps, int alteration);
    // The same interval for a staff without key signatures: each altered note gets its own sign.
    STAFF_TRANSPOSITION without_key() const;
    // Simplifies the key where instruments are usually written so.
    void SetDefaultSimplifyKey();
    void ReverseBytes();
    bool operator==(const STAFF_TRANSPOSITION&) const = default;
};

// A key with that many accidentals more.
uint16_t TransposeKeySig(uint16_t key, int16_t change, bool simplify);
// The key that a staff shows, and how far its notes move.
uint16_t TransposeStaffKey(uint16_t key, STAFF_TRANSPOSITION transposition, int16_t& interval,
                           bool& chromatic);
bool GetSimplifyKeyHoldOctave();
void SetSimplifyKeyHoldOctave(bool on);

void TransposeDiatonic(ENOTE& note, int steps, const FETCH_TCD_PARAMS& params);
// From the key of the parameters into another one, or the same.
void TransposeChromatic(ENOTE& note, int steps, int alteration, const EKeySig& key,
                        const FETCH_TCD_PARAMS& params);

// What a staff shows its music with in a measure.
struct FRAMEDEF {
    int16_t clef = 0;
    uint16_t key = 0;
    int16_t interval = 0;
    bool chromatic = false;
    TIMESIG metre;

    void FillFrameDef(int16_t staff, int16_t measure);
};
