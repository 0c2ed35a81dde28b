#pragma once

#include <optional>

class QIODevice;

namespace platform {

struct DotsPerInch {
    double across = 72, down = 72;
};

// What a TIFF file says of its first picture; nothing when it says nothing, or is none. Needs random access.
std::optional<DotsPerInch> tiff_resolution(QIODevice& file);

}  // namespace platform
