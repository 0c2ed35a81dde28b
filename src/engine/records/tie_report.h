#pragma once

#include "engine/records/points.h"

// The curve of a drawn tie: its ends, and the two points that bend it.
struct TIEREPORT {
    EPOINT start, control1, control2, end;
    bool operator==(const TIEREPORT&) const = default;
};
