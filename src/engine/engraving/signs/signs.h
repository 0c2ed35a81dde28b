#pragma once

#include <cstdint>

#include "engine/records/units.h"

class EKeySig;
struct ACCIALTER;
struct CLEFDEF;
struct ERECT;
struct STAFFSPEC;
struct TIMESIG;

// Signs made of music characters. Each answers where it ends, also when it is only measured. y is the height
// of the staff's reference position, the top line of five.

enum SignMode : bool { kMeasureSign = false, kDrawSign = true };

// Its left edge at x.
OVPU drawclef(const CLEFDEF& clef, OVPU x, OVPU y, int16_t percent, OVPU line_spacing, SignMode mode);
// The room that a change needs, at its size in percent.
OVPU GetClefChangeWidth(int16_t clef, int16_t percent);

// The accidental of a note at height y.
struct AccidentalSign {
    int16_t amount = 0;      // 0 is a natural
    bool leftwards = false;  // laid out from x to the left, and answers the left end
    bool parentheses = false;
    bool ofKeySignature = false;
    OVPU offset;                            // moves the ink, not the answer
    const ACCIALTER* alteration = nullptr;  // its character and font; size and offsets are the caller's

    // What was drawn.
    OVPU left, right;
    uint16_t character = 0, ordinaryCharacter = 0;
};
OVPU DrawAccidental(AccidentalSign& sign, OVPU x, OVPU y, const EKeySig& key, SignMode mode);

// These count the document's distances before and after the sign in, but not in the rectangle.
OVPU DrawKeySignature(const EKeySig& key, OVPU x, OVPU y, int16_t clef, const STAFFSPEC& definition,
                      const EKeySig* previous, SignMode mode, ERECT* drawn = nullptr);
OVPU DrawTimeSig(const TIMESIG& metre, OVPU x, OVPU y, const STAFFSPEC& definition, SignMode mode,
                 ERECT* drawn = nullptr);
