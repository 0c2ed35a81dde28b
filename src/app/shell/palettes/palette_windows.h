#pragma once

#include <cstdint>

#include "engine/records/tools.h"

class PaletteView;

// The windows of the tools' palettes. They stand from start to end; closing one only hides it. One without a
// tool to offer is never shown.

// Null while it doesn't stand.
PaletteView* GetToolPalette(int16_t palette);

// After a change of what a tool's IsButtonOn or OffersButton answers, of the layer or of the part's voicing.
void RefreshPalettes();

// A tool of the main palette was chosen, or left: its own palettes come and go as the settings say.
void ShowHideSubWindows(TMXTOOLID tool, bool show);

// Whether choosing a tool always shows its palettes, or only those that closed with it.
inline bool autoOpenPalettes = true;
