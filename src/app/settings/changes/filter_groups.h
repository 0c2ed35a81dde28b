#pragma once

#include <cstdint>
#include <map>
#include <vector>

// The check boxes of the filter for copied items, by their item numbers.
enum FilterBox : int16_t {
    ID_MMEIT_ARTICS = 6,
    ID_MMEIT_BEAMEXT = 7,
    ID_MMEIT_CHORDS = 8,
    ID_MMEIT_DOT = 10,
    ID_MMEIT_LYRICS = 12,
    ID_MMEIT_STAFFEXPRS = 13,
    ID_MMEIT_NOTEPERC = 14,
    ID_MMEIT_PERFDATA = 15,
    ID_MMEIT_SECBEAM = 16,
    ID_MMEIT_SLURS = 17,
    ID_MMEIT_STEMALT = 18,
    ID_MMMIT_MIDIEXPRS = 19,
    ID_MMMIT_EXTRASPACE = 20,
    ID_MMMIT_KEYSIG = 22,
    ID_MMMIT_EXPRS = 23,
    ID_MMMIT_MENOENCL = 24,
    ID_MMMIT_WIDTH = 25,
    ID_MMMIT_POSI = 26,
    ID_MMMIT_PAGEBREAK = 28,
    ID_MMMIT_REPEATS = 29,
    ID_MMMIT_SMART = 30,
    ID_MMMIT_SPLITS = 31,
    ID_MMMIT_SYSTEMBREAK = 33,
    ID_MMMIT_TIMEDIL = 34,
    ID_MMMIT_TEXT = 35,
    ID_MMIT_MARKINGS = 36,
    ID_MMEIT_TIE = 37,
    ID_MMIT_TEXTITEMS = 38,
    ID_MMIT_SPECIAL = 39,
    ID_MMIT_MIDIDATA = 40,
    ID_MMIT_MEASURESTACK = 41,
    ID_MMMIT_BARLINES = 47,
};

// For each box that stands for a group, its members. This edition has no such dialog.
const std::map<FilterBox, std::vector<FilterBox>>& FilterDlgBoxes();
