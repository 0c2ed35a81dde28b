#pragma once

// For the platform room alone.

#include <QColor>

#include "platform/windows/look.h"

class QApplication;

namespace platform {

// Gives the program its style and the colours that the desktop asks for.
void dress(QApplication& application);

inline QColor toolkit_color(Color color) { return QColor(color.red, color.green, color.blue, color.alpha); }

}  // namespace platform
