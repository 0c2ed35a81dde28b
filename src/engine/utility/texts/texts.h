#pragma once

#include <cstdint>
#include <string>

#include "platform/texts.h"

using platform::text_id;

// A user-visible text by its number, text_id(LIST, INDEX): UTF-8, empty when there is none.
std::string HardGetString(int32_t id);

// The same into a buffer of `size` bytes, cut between two characters and ended by a NUL; answers the buffer,
// or null for a size of 0.
char* HardGetString(int32_t id, char* text, int size);

// The same as a counted string: a length byte and at most 255 bytes, into a buffer of 256.
void HardGetPString(int32_t id, uint8_t* text);
