#pragma once

#include <cstdint>

// What the program remembers about chord symbols and about the editors of fretboards.

inline int16_t ChordAnalysisMode = 4;  // kept; nothing analyses chords
inline bool ShowAllChrdHandles = true;

inline int32_t FretStylePerc = 300, FretEditPerc = 300;  // of the previews
inline bool FretEditMaximized = false, ChDefMaximized = false;
inline int16_t FretEditToolMode = 8, FretEditToolID = 706;  // the closed dot
