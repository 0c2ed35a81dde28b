#pragma once

#include "engine/containers/notice.h"

namespace notices {

// The dialog that asks where to save opens, or has closed.
inline Notice<bool> save_dialog_is_open;

}  // namespace notices
