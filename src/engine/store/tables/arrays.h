#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "engine/store/tables/keys.h"

// Arrays and texts that are longer than one record: cut into the incis that follow one another from `first`
// on, the last one filled up with zeros.

// Without data there are zeros. With `truncate` the incis behind the array are deleted. Answers the inci
// after the last one written.
int16_t SaveArrayToOthers(int16_t tag, uint16_t cmper, int16_t first, const void* data, size_t length,
                          bool truncate = true);
// Fills the buffer, with zeros where there is nothing; answers how many bytes there were.
size_t LoadArrayFromOthers(int16_t tag, uint16_t cmper, int16_t first, void* buffer, size_t length);
int16_t SaveArrayToDetails(int16_t tag, uint16_t cmper1, uint16_t cmper2, int16_t first, const void* data,
                           size_t length, bool truncate = true);
size_t LoadArrayFromDetails(int16_t tag, uint16_t cmper1, uint16_t cmper2, int16_t first, void* buffer,
                            size_t length);

// Texts end at their first zero.
void SaveStringToOthers(int16_t tag, uint16_t cmper, int16_t first, std::string_view text);
std::string LoadStringFromOthers(int16_t tag, uint16_t cmper, int16_t first);
void SaveStringToDetails(int16_t tag, uint16_t cmper1, uint16_t cmper2, int16_t first, std::string_view text);
std::string LoadStringFromDetails(int16_t tag, uint16_t cmper1, uint16_t cmper2, int16_t first);

// Numbers up to the first 0, at most so many: with that 0 when it was reached, and without it.
std::vector<int16_t> LoadTwobyteArrayFromOthers(int16_t tag, uint16_t cmper, int16_t first, size_t most);
std::vector<int16_t> LoadTwobyteList(int16_t tag, uint16_t cmper, int16_t first, size_t most);
