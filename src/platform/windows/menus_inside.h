#pragma once

#include "platform/windows/menus.h"

class QPoint;
class QWidget;

namespace platform {

// As choose_from, at a place on the screen.
Command choose_at(Menu& menu, QWidget* parent, QPoint place);

}  // namespace platform
