#pragma once

#include <cstdint>

#include "engine/records/fonts.h"

// How fretboard diagrams look.
struct FretStyleData {
    // In OFIX, the high word first.
    struct Distance {
        int16_t high = 0;
        uint16_t low = 0;
    };

    int16_t showsLastFret = 1;
    int16_t reserved = 0;
    int16_t whiteFingerNumbers = 0;
    int16_t closedShape = 0, openShape = 0, mutedShape = 0, barreShape = 0, customShape = 0;  // 0: drawn
    int16_t frets = 4;  // of new diagrams
    Distance stringGap{0, 900}, fretGap{0, 1404};
    Distance stringWidth{0, 125}, fretWidth{0, 134}, nutWidth{0, 376};
    Distance fretNumberY{0, 320}, fretNumberX{0, 192};
    Distance handleX, handleY;
    Distance whiteout;  // of the string around a finger number without a marker
    ORVENAFONT fretNumberFont{1, 9, 0}, fingerNumberFont{1, 5, 0};
    Distance fingerNumberX, fingerNumberY{0, 80};
    int16_t reserved2[3] = {};
    char name[48] = {};
    char fretNumberText[24] = {};  // behind the number
};
static_assert(sizeof(FretStyleData) == 156);
