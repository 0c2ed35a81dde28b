#pragma once

#include <cstdint>

namespace bench {

// A new document with a window, that holds the orchestral score, spaced and drawn.
void open_orchestral_score(int16_t measures);

}  // namespace bench
