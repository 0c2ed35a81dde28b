#pragma once

#include <cstdint>

// More tags like those of tags.h.
enum SpacingTag : int16_t {
    kStaleSpacingTag = 304,  // measure, of a part that is spaced when it is laid out again
};
