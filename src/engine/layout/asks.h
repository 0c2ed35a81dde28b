#pragma once

#include <cstdint>

class EPage;

// ---- app/shell

enum UpdateFlag : uint16_t {
    kUpdateModeBits = 0x0003,  // an UpdateMode of the view; 0 draws the music anew

    kUpdateSelection = 0x0004,      // no record has changed: other notes are selected
    kUpdateCurrentWindow = 0x0008,  // that one alone
    kUpdateOtherWindows = 0x0010,   // all but the selected one
    kUpdateAllDocuments = 0x8000,

    kUpdateSoon = 0x0000,
    kUpdateNow = 0x1000,
    kUpdateCancel = 0x3000,  // what was asked for and isn't drawn yet
    kUpdateActionBits = 0x3000,
};

// Asks for the music to be drawn in the windows of the current document, or in those that the flags name.
void NewUpdateMusicView(uint16_t flags);

// The number of pages may have changed.
void RecalcPageScrollMax();

// ---- app/pictures: draw the placed pictures of the current page

void DrawPageGraphics(const EPage& page);
void DrawMeasureBasedGraphics(int16_t staff, int16_t measure);
