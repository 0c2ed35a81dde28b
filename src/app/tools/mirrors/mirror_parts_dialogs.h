#pragma once

#include <cstdint>

// What a mirror frame shows of its entries. Both dialogs store their choice, within the caller's Edit.

// Picks the notes that stay, in one of the frame's lists; 0 makes a new one. False after Cancel.
bool SelectiveMirrorDialog(int16_t staff, int16_t measure, uint16_t frame, int16_t& list);
// Picks the entries with which beams start. False without any, and after Cancel.
bool MirrorBeamsDialog(int16_t staff, int16_t measure, uint16_t frame);
