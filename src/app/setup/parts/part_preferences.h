#pragma once

#include <cstdint>

#include "app/setup/parts/part_spacing.h"

// How the layout of a new linked part is made. The program's settings keep it.
struct PartCreation {
    bool createMMRests = true;  // multimeasure rests
    MusicSpacingOptions musicSpacing = kSpacedByNotes;
    bool fitMusic = false;  // as many measures in each system as the next line says
    int16_t measPerSys = 4;
    bool mmRestsAsOne = true;  // counts a multimeasure rest as one measure
    bool spaceSysEvenly = true;
};
inline PartCreation gPartCreation;

// Lays out the current part, which is a linked one. Inside the caller's Edit.
void ApplyPartCreationPrefs();

// Lets a person change them. False after Cancel.
bool DoNewPartPrefsDialog();
