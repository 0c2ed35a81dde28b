#pragma once

#include <cstdint>
#include <string>

namespace platform {
class Window;
}

// ---- app/settings

// Lets the person choose one of the document's chord suffixes; 0 when cancelled.
uint16_t ChooseChordSuffix(platform::Window* over);
// The same in place of one that was typed, UTF-8, and that the document doesn't have. 0 also when the person
// would rather not.
uint16_t ChooseOtherChordSuffix(platform::Window* over, const std::string& typed);
