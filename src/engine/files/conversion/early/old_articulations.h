#pragma once

#include <cstdint>

struct OTHERBLOCK;

// What articulations did to the sound lay in their first record, as a ratio in the second release.

void ConvertArticDefRecord(OTHERBLOCK& first_record);
// Puts it where today's articulations have it, and gives an old one its alternate symbol.
void ConvertArticDefBank(int16_t number);
