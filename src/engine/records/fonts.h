#pragma once

#include <cstdint>

// Bits of ORVENAFONT::effects.
enum FontEffect : uint16_t {
    kFontBold = 1,
    kFontItalic = 2,
    kFontUnderline = 4,
    kFontStrikeout = 32,
    kFontAbsolute = 64,  // follows the view alone, not the scaling of staff or page
    kFontHidden = 128,   // shown on screen only, and lighter
    kFontFace = kFontBold | kFontItalic | kFontUnderline,  // what the glyphs themselves show
};

// The font of texts and music characters in a document. The id counts in the document's own font table,
// so that a document keeps its fonts by name; 0 is always the music font.
struct ORVENAFONT {
    int16_t id = 0;
    int16_t size = 0;  // points
    uint16_t effects = 0;
    bool operator==(const ORVENAFONT&) const = default;
};
static_assert(sizeof(ORVENAFONT) == 6);

inline constexpr int16_t kMusicFontID = 0;

// The document's standard fonts, by what they draw. All 45 are kept, those without a name here too.
enum EFONTIDX : int16_t {
    kFontMusic = 0,
    kFontKeySignatures = 1,
    kFontClefs = 2,
    kFontTimeSignatures = 3,
    kFontChords = 4,
    kFontChordAlterations = 5,
    kFontEndings = 6,
    kFontTuplets = 7,
    kFontTextBlocks = 8,
    kFontVerses = 9,
    kFontChoruses = 10,
    kFontSections = 11,
    kFontChordSuffixes = 14,
    kFontExpressions = 15,
    kFontFretboards = 17,
    kFontFlags = 18,
    kFontAccidentals = 19,
    kFontBarRepeats = 20,
    kFontBarRepeatNumbers = 21,
    kFontRests = 22,
    kFontRepeatDots = 23,
    kFontNoteheads = 24,
    kFontDots = 25,
    kFontTablature = 28,
    kFontOctaveUp = 29,
    kFontMeasureNumbers = 30,
    kFontStaffNames = 31,
    kFontShortStaffNames = 32,
    kFontOctaveDown = 34,
    kFontTwoOctavesUp = 35,
    kFontTwoOctavesDown = 36,
    kFontTrills = 37,
    kFontWavyLines = 38,
    kFontFullBends = 40,
    kFontBendNumbers = 41,
    kFontBendFractions = 42,
    kFontTimeSignaturesInParts = 43,
    kStandardFonts = 45,
};

// Those of a new document. Its first text font has the id 1.
inline constexpr ORVENAFONT StdOrvenaFonts[kStandardFonts] = {
    {0, 24, 0}, {0, 24, 0}, {0, 24, 0}, {0, 24, 0}, {1, 12, 0}, {0, 24, 0}, {1, 10, 0}, {1, 10, 3},
    {1, 12, 0}, {1, 12, 0}, {1, 12, 0}, {1, 12, 0}, {1, 14, 0}, {0, 0, 0},  {1, 12, 0}, {1, 12, 0},
    {1, 12, 2}, {1, 36, 0}, {0, 24, 0}, {0, 24, 0}, {0, 24, 0}, {0, 24, 0}, {0, 24, 0}, {0, 24, 0},
    {0, 24, 0}, {0, 24, 0}, {0, 24, 0}, {0, 24, 0}, {1, 11, 0}, {0, 24, 0}, {1, 10, 0}, {1, 12, 0},
    {1, 12, 0}, {1, 12, 0}, {0, 24, 0}, {0, 24, 0}, {0, 24, 0}, {0, 24, 0}, {0, 24, 0}, {1, 12, 0},
    {1, 12, 0}, {1, 12, 0}, {1, 12, 0}, {0, 24, 0}, {0, 24, 0},
};
