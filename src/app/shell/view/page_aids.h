#pragma once

#include "platform/geometry.h"

class EPage;
namespace platform {
class Canvas;
}

namespace shell {

// What helps with the layout and is never printed, as far as the settings ask for it: the margins of a drawn
// page, and a padlock beside each system whose measures are locked.
void paint_page_aids(platform::Canvas& canvas, const EPage& page, const platform::Rect& paper);

}  // namespace shell
