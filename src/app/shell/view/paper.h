#pragma once

#include <cstdint>

#include "engine/records/points.h"
#include "platform/geometry.h"

namespace platform {
class Canvas;
}

namespace shell {

// Width and height of a page of the current part; of one that isn't laid out, those of the page format.
EPOINT page_size(int16_t page);

void paint_desk(platform::Canvas& canvas, const platform::Rect& area);
void paint_paper(platform::Canvas& canvas, const platform::Rect& area);
// Paper that lies on the desk, with its shadow.
void paint_sheet(platform::Canvas& canvas, const platform::Rect& paper);

}  // namespace shell
