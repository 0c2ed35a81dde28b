#pragma once

#include <cstdint>
#include <filesystem>

#include "engine/records/colors.h"

// The settings of all views of the music.

inline bool PageInRows = false;  // page view shows the following pages too
inline bool TaskDoneChime = true;
inline int16_t CustomViewPercent[3] = {100, 200, 75};

// What lies behind the pages, or what they are made of.
struct BackgroundRegValues {
    // The built-in pictures are plain, so tiles and a stretched one look the same. A person's own file is
    // only kept; the colour shows in its place.
    bool useGraphic = true, tile = true, useBuiltInGraphic = true;
    std::filesystem::path graphicFile = {};
    HCOLOR colour = ECOLOR_WHITE;
    bool operator==(const BackgroundRegValues&) const = default;
};
inline BackgroundRegValues WinBackSettings{.colour = {0xCC00, 0xCC00, 0xCC00}}, PaperBackSettings;
