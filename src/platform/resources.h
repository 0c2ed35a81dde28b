#pragma once

#include <cstdint>
#include <string_view>

namespace platform {

// The bytes of a file of resources/ that the build packed into the program, by its name below that folder:
// "fonts/NAME.otf". Nothing is copied or read; the bytes live as long as the program and begin at a
// multiple of 16. data() is null when there is no such file.
std::string_view resource(std::string_view name);

// The bytes of a resource that tools/resources/FAMILY.py packed under a number.
std::string_view resource(std::string_view family, int32_t number);

}  // namespace platform
