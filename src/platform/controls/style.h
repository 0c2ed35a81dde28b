#pragma once

// For the platform room alone.

class QStyle;

namespace platform {

// How the items of dialogs look: flat, in the colours of look.h, the one that has the keys with a ring.
QStyle* make_control_style();

}  // namespace platform
