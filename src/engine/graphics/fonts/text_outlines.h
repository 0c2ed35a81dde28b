#pragma once

#include <string_view>

#include "engine/records/points.h"
#include "engine/utility/rotation.h"
#include "platform/drawing/path.h"

// The outlines of a text in the font of the context, as one path on the canvas: what drawing it there fills.
// Character codes as in EGC_StringWide. `end`, if given, gets the place of a character after it.
platform::Path Text2Paths(std::u16string_view text, FPOINT at, const EROTATION& rotation = {},
                          FPOINT* end = nullptr);
