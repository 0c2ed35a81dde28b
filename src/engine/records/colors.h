#pragma once

#include <cstdint>

// Components from 0 to 0xFFFF. The fourth is the opacity: 0xFFFF covers.
struct ECOLOR {
    uint16_t red = 0, green = 0, blue = 0, alpha = 0xFFFF;
    bool operator==(const ECOLOR&) const = default;
};
static_assert(sizeof(ECOLOR) == 8);

using HCOLOR = ECOLOR;  // as stored records hold it

inline constexpr ECOLOR ECOLOR_BLACK{0, 0, 0};
inline constexpr ECOLOR ECOLOR_DARK_GRAY{0x4000, 0x4000, 0x4000};
inline constexpr ECOLOR ECOLOR_GRAY{0x7FFF, 0x7FFF, 0x7FFF};
inline constexpr ECOLOR ECOLOR_LIGHT_GRAY{0xC000, 0xC000, 0xC000};
inline constexpr ECOLOR ECOLOR_WHITE{0xFFFF, 0xFFFF, 0xFFFF};
inline constexpr ECOLOR ECOLOR_RED{0xFFFF, 0, 0};
inline constexpr ECOLOR ECOLOR_GREEN{0, 0x7FFF, 0};
inline constexpr ECOLOR ECOLOR_BRIGHT_GREEN{0, 0xFFFF, 0};
inline constexpr ECOLOR ECOLOR_MUTED_GREEN{0x7FFF, 0xFFFF, 0x7FFF};
inline constexpr ECOLOR ECOLOR_BLUE{0, 0, 0xFFFF};
inline constexpr ECOLOR ECOLOR_PALE_BLUE{0, 0xFFFF, 0xFFFF};
inline constexpr ECOLOR ECOLOR_YELLOW{0xFFFF, 0xFFFF, 0};
inline constexpr ECOLOR ECOLOR_MUTED_YELLOW{0xFFFF, 0xCF00, 0x0F00};
inline constexpr ECOLOR ECOLOR_VIOLET{0xFFFF, 0, 0xFFFF};
inline constexpr ECOLOR ECOLOR_PURPLE{0xC000, 0, 0xC000};
inline constexpr ECOLOR ECOLOR_ORANGE{0xFFFF, 0x7FFF, 0};
