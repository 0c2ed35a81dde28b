#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "platform/drawing/path.h"

// What a Type 1 font is made of. Lengths are in its own units, y upwards.
struct Type1Font {
    struct Character {
        uint8_t code = 0;
        std::string name = {};
        double advance = 0;
        platform::Path outline = {};
    };
    std::string name, version = {}, copyright = {};
    int units_per_em = 1000;
    std::vector<Character> characters = {};
    platform::Path missing = {};  // what shows in place of any other character
    double missing_advance = 0;
};

// The font as a program of PostScript. Characters of the same name are one.
std::string WriteType1Font(const Type1Font& font);
