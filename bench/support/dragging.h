#pragma once

#include "platform/geometry.h"

namespace platform {
class View;
}

namespace bench {

// Milliseconds from one movement of a drag to the next, with the painting of each. It begins on a handle.
double time_of_drag_step(platform::View& view, platform::Point from);

}  // namespace bench
