#pragma once

#include "engine/records/points.h"
#include "engine/records/rectangles.h"

// The page as it is drawn, in OVPU with all scaling and zoom, and the device. Hard places are dots as long as
// the page isn't scrolled: the window's origin isn't in them.

EHPOINT page_to_hard(EPOINT page);
EHPOINT page_to_device(EPOINT page);
EPOINT device_to_page(EHPOINT device);
ERECT device_to_page(const EHRECT& device);

// Dots of the device as a length on the page.
OFIX dots_on_page_x(DUNIT dots);
OFIX dots_on_page_y(DUNIT dots);
