#pragma once

#include <cstdint>
#include <optional>

#include "engine/score/time/time_signature.h"

class LTGRAF;
struct TMXREGION;

// Which clefs of a clip are pasted.
enum PastedClefs : int32_t { kPasteNoClefs = 0, kPasteClefChanges = 1, kPasteAllClefs = 2 };

// What is done to every entry of a region.
struct ENTACTION {
    bool active = false;
    int16_t diatonic = 0;        // steps
    int16_t chromatic = 0;       // a chromatic_interval
    bool keepOriginals = false;  // the transposed notes are added to them
    bool leavesDrums = false;    // staves that play drums keep their pitches
    bool respell = false;        // whole measures
    bool checkAccidentals = false;
    bool unfreezeStems = false, freezeStemsUp = false, freezeStemsDown = false;
    bool rebeam = false;
    std::optional<TIMESIG> beamMetre{};  // none: that of the measure
    PastedClefs clefs = kPasteNoClefs;
};

// In one layer. Percussion isn't transposed. True when mirrors were met, which stay as they are.
bool edit_eEnts(const TMXREGION& region, const ENTACTION& action, int16_t layer);

// Beams start at the beats, in all layers that an edit reaches; without a metre at those of each measure.
void RebeamRegion(const TMXREGION& region, const std::optional<TIMESIG>& metre = {});

struct LYRBEAM_OPTIONS {
    int16_t tag = 0;    // kVerseTag, kChorusTag or kSectionTag; 0 = any lyric
    int16_t lyric = 0;  // its number; 0 = any
    bool atBeats = false;
};
// Beams start at each syllable, and stay so when the measure is beamed again.
void lybeam_eEnts(const TMXREGION& region, const LYRBEAM_OPTIONS& options, int16_t layer);

// Notes that came to a percussion staff, or from one, get the accidentals and seconds of their new staff.
void FixDestFrameForPercussion(int16_t from_staff, int16_t from_measure, int16_t staff, int16_t measure,
                               LTGRAF& frame);
