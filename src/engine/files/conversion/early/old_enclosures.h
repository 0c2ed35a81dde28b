#pragma once

#include <cstdint>
#include <string>

#include "engine/records/fonts.h"
#include "engine/score/marks/enclosure.h"

// What was drawn around a text: as wide as the text, and as high as a ratio said.
struct OLDENCLSPEC {
    int16_t horzOffset = 0, vertOffset = 0;
    int16_t margin = 0;
    int16_t numerator = 0, denominator = 0;
    int16_t lineWidth = 0;  // 1/100 OVPU
};
static_assert(sizeof(OLDENCLSPEC) == 12);

// Stores today's enclosure in its place: of a text expression or of a text repeat, by the tag, whose old
// flags name the form.
void ConvertENCLSPECrecord(int16_t owner, int16_t tag, const OLDENCLSPEC& old);

// In OVPU.
int32_t text_width(const std::string& text, const ORVENAFONT& font);
// The same enclosure around a text of this width.
ENCLSPEC converted_enclosure(const OLDENCLSPEC& old, uint16_t form, int32_t text_width,
                             const ORVENAFONT& font);
