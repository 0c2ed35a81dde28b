#pragma once

#include <vector>

#include "engine/records/rectangles.h"

class FORMATTED_TEXT_BLOCK;
struct OverlayItem;

// What shows around a text while it is edited: things for the Overlay of its view.

// The frame around the block. With `outset` it stands clear of the text by a gap that is as wide at each
// zoom.
EHRECT GetHaloRect(const FORMATTED_TEXT_BLOCK& text, bool outset);
// An edge is doubled where the block has a width or a height of its own.
std::vector<OverlayItem> HaloItems(const FORMATTED_TEXT_BLOCK& text, const EHRECT& halo);

// A thin frame around each insert. One that goes on on the next line is open there.
std::vector<OverlayItem> InsertFrames(const FORMATTED_TEXT_BLOCK& text);
