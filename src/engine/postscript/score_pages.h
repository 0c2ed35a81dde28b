#pragma once

#include <cstdint>

#include "engine/postscript/placement.h"
#include "engine/records/rectangles.h"

class PSOutFile;

// Draws a page of the current document into the file, with these staves and in black, as it is printed.
// Nothing shows outside of the region, in OVPU of the page; null is all of it. False when nothing more can be
// written.
bool WriteScorePage(PSOutFile& file, uint16_t list, int16_t page, const psPageInfo& paper,
                    const ERECT* region = nullptr);

// The paper with the size of that page.
psPageInfo with_page(psPageInfo paper, int16_t page);
