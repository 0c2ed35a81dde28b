#pragma once

class QSize;
class QWidget;

namespace platform {

// Desktops can enlarge all programs, or their letters alone. We follow as far as each of our windows still
// fits on the screen: else its buttons would lie beyond the edge.

// What the desktop's own scale has to be multiplied by. Nothing gets smaller than on a desktop that doesn't
// scale.
double scale_that_fits();

// Makes the application's letters smaller if need be, but not below their usual size.
void limit_letters();

// All that a dialog can take of its screen, without its frame.
QSize room_for_dialog(const QWidget& dialog);
// Whether that is too little for some of our dialogs.
bool on_small_screen(const QWidget& dialog);
// When one has opened or grown: what reaches beyond the screen comes back onto it.
void keep_on_screen(QWidget& dialog);

}  // namespace platform
