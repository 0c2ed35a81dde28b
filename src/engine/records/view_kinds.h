#pragma once

#include <cstdint>

// How a window shows the music.
enum TMXVIEW : int32_t {
    kPageView = 0,
    kScrollingView = 1,  // one endless system
    kLayerMapView = 2,   // a square for each staff in each measure
    kStudioView = 3,     // scroll view with the tap-tempo staff and the audio track
};

constexpr bool is_endless(TMXVIEW kind) { return kind == kScrollingView || kind == kStudioView; }
