#pragma once

#include "engine/containers/notice.h"

namespace notices {

// The program is up, and about to open its first documents. A listener may ask the person something.
inline Notice<> work_begins;

}  // namespace notices
