#pragma once

#include <cstdint>

#include "engine/records/region.h"

// A point that the mouse gave moves onto an entry of its staff, or onto the grid of the beats.

enum TMXMUSICPOINT_TYPE : int32_t { kStartPoint = 0, kEndPoint = 1, kDropPoint = 2 };

// To the next entry of any layer in sight, or to the end of the last one. With `snap` a start goes back to
// the entry that sounds at it.
void QuantizeMusicRegion(TMXMUSICPOINT& point, TMXMUSICPOINT_TYPE type, bool snap);
// To that entry or to the grid, whichever is nearer. `beat_offset` is where in a beat dropped music starts.
// An end lies behind what it includes.
void DoQuantizePoint(TMXMUSICPOINT_TYPE type, TMXMUSICPOINT& point, ODU beat_offset, bool snap);
// Both ends; where they meet, the region becomes the beat around them.
void DoQuantizeEndPoints(TMXREGION& region);

// Page view shows a rest of several measures as one: it is selected whole.
int16_t GetEndMeasure(int16_t measure);
void FixStartOfMMRests(TMXREGION& region);
