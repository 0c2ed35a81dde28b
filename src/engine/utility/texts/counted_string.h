#pragma once

#include <cstdint>
#include <string_view>

// Counted strings: a length byte, then at most 255 bytes of text, as stored records and plug-ins have them.
// Their buffers hold 256 bytes. What doesn't fit is cut off between two characters.

inline std::string_view pstr_text(const uint8_t* counted) {
    return {reinterpret_cast<const char*>(counted) + 1, counted[0]};
}

void pstrcpy(uint8_t* to, std::string_view text);
void pstrcat(uint8_t* to, std::string_view text);
inline void pstrcpy(uint8_t* to, const uint8_t* from) { pstrcpy(to, pstr_text(from)); }
inline void pstrcat(uint8_t* to, const uint8_t* from) { pstrcat(to, pstr_text(from)); }
// Appends the number in decimal digits.
void appendi2pstr(uint8_t* to, int16_t number);

// Turn a text that ends with a NUL into a counted string in place, and back; the buffer has room for one
// byte more than the text. The first answers the buffer, the second the length.
uint8_t* ectops(char* text);
int32_t eptocs(uint8_t* counted);
