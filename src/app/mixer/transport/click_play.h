#pragma once

#include <cstdint>
#include <vector>

#include "engine/records/points.h"
#include "engine/records/staff_lists.h"

// Playing from a place in the score, without the controls.

struct PlaybackPoint {
    uint16_t staffList = kStudioStaves;
    int16_t staff = 0;  // 0: all of the list
    int16_t measure = 0;

    // The measure at a place of the current view, or above or below it; beside the music, the first.
    bool SpacebarPlaybackHitTest(EHPOINT place);
};

// Plays until a click, or up to the end measure, which isn't played; 0: to the end.
void PLAY_now(int16_t staff, int16_t start_measure, int16_t end_measure, uint16_t staff_list,
              bool keep_scrolling);
inline void PLAY_now(const PlaybackPoint& point, bool keep_scrolling) {
    PLAY_now(point.staff, point.measure, 0, point.staffList, keep_scrolling);
}

// The notes that sound because the mouse is over them. This edition starts none.
struct PLAY_CURSOR_TGF {
    int16_t channel = 0;
    std::vector<uint8_t> keys = {};
    void UnPlayEntry();
};

struct PLAY_CURSOR_VARS {
    bool midiEngaged = false;  // it has started the MIDI system
    std::vector<PLAY_CURSOR_TGF> frames;
};
inline PLAY_CURSOR_VARS PlayCursor;
