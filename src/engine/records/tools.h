#pragma once

#include <cstdint>

// The tools that a person edits a score with. Numbers that aren't named here belong to the buttons of their
// palettes: simple entry from 100, smart shapes from 201, special tools from 500.
enum TMXTOOLID : int32_t {
    TTID_None = -1,
    TTID_Staff = 0,
    TTID_Measure = 2,
    TTID_KeySignature = 4,
    TTID_TimeSignature = 5,
    TTID_SimpleEntry = 6,
    TTID_BriskEntry = 7,
    TTID_Flowtake = 8,
    TTID_Repeat = 10,
    TTID_Expression = 11,
    TTID_Articulation = 13,
    TTID_Chord = 14,
    TTID_Tuplet = 15,
    TTID_Mirror = 16,
    TTID_SpecialTools = 17,
    TTID_NoteMover = 18,
    TTID_SmartShapes = 20,
    TTID_Tempo = 21,
    TTID_Lyric = 22,
    TTID_Resize = 23,
    TTID_Clef = 25,
    TTID_PageLayout = 26,
    TTID_Text = 28,
    TTID_Ossia = 30,
    TTID_MIDI = 32,
    TTID_Zoom = 33,
    TTID_HandGrabber = 34,
    TTID_Graphics = 35,
    TTID_Selection = 36,
    kTieAdjustTool = 514,
};
