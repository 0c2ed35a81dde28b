#pragma once

namespace platform {

// Desktops can enlarge all programs, or their letters alone. We follow as far as each of our windows still
// fits on the screen: else its buttons would lie beyond the edge.

// What the desktop's own scale has to be multiplied by. Nothing gets smaller than on a desktop that doesn't
// scale.
double scale_that_fits();

// Makes the application's letters smaller if need be, but not below their usual size.
void limit_letters();

}  // namespace platform
