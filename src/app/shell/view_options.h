#pragma once

#include <cstdint>

#include "engine/records/colors.h"

// The settings of all views of the music.

inline bool PageInRows = false;  // page view shows the following pages too
inline bool TaskDoneChime = true;
inline int16_t CustomViewPercent[3] = {100, 200, 75};

// What lies behind the pages, or what they are made of.
struct BackgroundRegValues {
    // Of pictures, which this program has none of; kept for the settings file.
    bool useGraphic = true, tile = true, useBuiltInGraphic = true;
    HCOLOR colour = ECOLOR_WHITE;
    bool operator==(const BackgroundRegValues&) const = default;
};
// With this colour the desk is that of the program's look, light or dark.
inline constexpr HCOLOR kUsualDeskColor{0xCC00, 0xCC00, 0xCC00};
inline BackgroundRegValues WinBackSettings{.colour = kUsualDeskColor}, PaperBackSettings;
