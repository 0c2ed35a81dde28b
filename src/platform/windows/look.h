#pragma once

#include <cstdint>

#include "platform/geometry.h"

namespace platform {

class Font;

// The colours of the program's windows, light or dark as the desktop is. Pages of music are white in both.
struct Look {
    bool dark;
    Color desk;   // behind the documents
    Color panel;  // palettes, bars, dialogs
    Color field;  // where one types and chooses
    Color text;
    Color faint;   // text that is disabled or less important
    Color line;    // borders
    Color accent;  // what is chosen
    Color on_accent;
};

const Look& look();

// Puts the other colours in place for the rest of the run.
void set_dark(bool dark);

// The letters of the program's own windows, in dots: the desktop's, or one of resources/styles, which follow
// them. A style that isn't there is the desktop's.
Font text_style(int16_t number = 0);

}  // namespace platform
