#pragma once

#include <algorithm>
#include <array>

#include "engine/records/clef_chart.h"
#include "engine/records/fonts.h"
#include "engine/records/units.h"

// The options of a document that go with the shapes of its music font. The arrays count the flags: single,
// added, double and straight, each up and then down.
struct MusicFontMetrics {
    std::array<OFIX, 8> flagHorz, flagVert;
    OVPU flagSeparation, flagExtra;
    std::array<uint16_t, 8> flagCharacters;
    std::array<OVPU, 5> restDrops;  // from the eighth on
    OVPU restWidthAdjust, doubleWholeVertAdjust;
    OFIX stemLift;
    OVPU accidentalAdd;
    OVPU dotOffset, dotUpFlagOffset, dotFirstOffset;

    bool operator==(const MusicFontMetrics&) const = default;
};

// Where a size is kept in a byte.
constexpr int16_t usable_font_size(int32_t points) { return int16_t(std::clamp<int32_t>(points, 1, 255)); }

// A copy of the document's standard fonts and of what depends on them, to be changed and put back.
struct DEFAULT_FONT_DATA {
    std::array<ORVENAFONT, kStandardFonts> fonts;
    std::array<CLEFDEF, kClefs> clefs;
    MusicFontMetrics metrics = {};

    void LoadDefaultFontData();
    void SaveDefaultFontData() const;  // the caller packs the options
    // The document's font 0 takes the name of this one at once; all else changes in the copy only. A font
    // that the program doesn't know leaves the metrics as they are. Signs keep their size beside the notes.
    void SetDefaultMusicFont(const ORVENAFONT& font);

    bool operator==(const DEFAULT_FONT_DATA& other) const { return metrics == other.metrics; }
};

// Warns when nothing is known of the shapes of the document's music font.
void ValidateFontAnnotation();
