#pragma once

#include <cstdint>

// What a drawing pass draws.
enum DrawFlag : uint16_t {
    kDrawChords = 0x0001,
    kDrawLyrics = 0x0002,
    kDrawSmartShapes = 0x0004,  // and measure expressions
    kDrawNoteExpressions = 0x0008,
    kDrawArticulations = 0x0010,
    kDrawStaves = 0x0020,  // lines, barlines, repeats, brackets, names
    kApplyStemAlterations = 0x0040,
    kDrawEntries = 0x0080,  // clefs, keys, metres and ossias too
    kDrawStems = 0x0200,    // flags, dots, rests and tuplets too
    kDrawFretboards = 0x0400,
    kDrawMeasureNumbers = 0x1000,
    kDrawPageItems = 0x8000,  // texts and graphics
};
inline uint16_t DrawFlags = 0xB6FF;

// The scales at which a staff is drawn, in hundredths of a percent.
struct STAFF_ASPECT {
    int32_t horizontal = 10000, vertical = 10000;
    bool operator==(const STAFF_ASPECT&) const = default;
};

// What hangs on an entry's stem.
enum STEMTYPE : int16_t {
    kPlainStem = 0,
    kBeamStartStem = 1,
    kBeamInsideStem = 2,
    kBeamEndStem = 3,
    kFlaggedStem = 4,
};
