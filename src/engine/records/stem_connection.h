#pragma once

#include <cstdint>

// Where stems meet the notehead of one music character, in OFIX at 100%.
struct STEMCONNECT {
    int16_t font = 0;       // 0: the document's music font
    int16_t character = 0;  // 0 ends the table
    int16_t upStemVert = 0, downStemVert = 0;
    int16_t upStemHorz = 0, downStemHorz = 0;
    bool operator==(const STEMCONNECT&) const = default;
};
static_assert(sizeof(STEMCONNECT) == 12);

inline constexpr int kStemConnections = 128;  // the length of the document's table
inline constexpr STEMCONNECT StdStemConnections[kStemConnections] = {{0, 192, 768, -768, 0, 0}};
