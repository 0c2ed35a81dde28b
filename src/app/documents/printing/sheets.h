#pragma once

#include <cstdint>

#include "platform/drawing/printing.h"

struct TPrintSettings;

// Where the next image of a page goes: its top left corner in points from that of the sheet, y downwards.
struct PageImage {
    double left = 0, top = 0;
    int32_t percent = 100;
};

// Both counters begin at 0 and are advanced. The page needs another sheet while `tile` isn't 0 again, and the
// sheet takes another page while `slot` isn't. Sizes are in points.
PageImage SetupSpecialEffects(const TPrintSettings& options, double page_width, double page_height,
                              const platform::Paper& paper, int32_t& tile, int32_t& slot);

// Crop marks, registration marks and the label, as far as the options want them, around the page that is
// drawn.
void DrawPageMarks(const TPrintSettings& options, int16_t page);
