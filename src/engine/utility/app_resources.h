#pragma once

#include <cstdint>
#include <string_view>

#include "platform/files/files.h"

struct ECOLOR;

// The colour that resources/colors holds under this number. False, and black, when there is none.
bool GetRGBResource(int32_t number, ECOLOR& color);

// A packed file of resources/ as a file on disk, for those who can read nothing else: "movies/empty.mov".
// Empty when there is no such file or it can't be written. It goes when the program ends.
FSSpec GetResourceFSSpec(std::string_view name);
