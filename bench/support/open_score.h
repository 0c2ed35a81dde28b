#pragma once

#include <cstdint>
#include <string>

namespace bench {

// A new document with a window, that holds a score as support::Score reads it, spaced and drawn.
void open_score(const std::string& text);
void open_orchestral_score(int16_t measures);

}  // namespace bench
