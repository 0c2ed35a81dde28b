#pragma once

#include <cstdint>

#include "engine/utility/errors.h"

class ORVENAFILE;

// Writes the whole current document into a file that is open for writing. Excluded tags stand in lists that
// end with 0, or null. The file holds every picture's place, since records name pictures by their order: one
// whose data can't be read is written empty, and `lost_pictures` counts them.
ORVENA_ERROR WriteBinaryFile(ORVENAFILE& file, const int16_t* excluded_others = nullptr,
                             const int16_t* excluded_details = nullptr, bool skip_entries = false,
                             int* lost_pictures = nullptr);
