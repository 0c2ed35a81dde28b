#pragma once

#include "engine/utility/errors.h"

namespace clips {

// Thrown to end a paste, which is then taken back as a whole.
struct PasteFailure {
    static constexpr ORVENA_ERROR kCancelled = 0, kNoRoom = kRecordNotStored;
    ORVENA_ERROR error;
};

// Adds measures at the end of the score until this one exists.
void NeedMeasure(int measure);

}  // namespace clips
