#pragma once

#include <string>
#include <vector>

namespace platform {

// The texts of one menu as the toolkit takes them: "&" before the letter or digit that chooses each, as far
// as these go round, and "&&" for a "&" of the text.
std::vector<std::string> with_letters(const std::vector<std::string>& texts);

}  // namespace platform
