#pragma once

#include <string>

#include "engine/graphics/paths/shape_path.h"

// The codes of a path's instructions: "so rm rl st".
inline std::string codes_of(const EGraphicsPath& path) {
    std::string codes;
    for (int32_t i = 0; i < path.CountShapeInstructions(); ++i) {
        const uint16_t code = path.instructions[i].code;
        codes += (codes.empty() ? "" : " ") + std::string{char(code >> 8), char(code)};
    }
    return codes;
}
