#pragma once

// For the platform room alone.

#include <QCursor>

#include "platform/windows/cursors.h"

namespace platform {

// The arrow for numbers without a cursor.
QCursor cursor_of(int number);

}  // namespace platform
