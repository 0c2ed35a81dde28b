#pragma once

#include <string>

namespace support {

// Every record of the current document, one a line: two states are the same when the texts are.
std::string all_records();

// What is wrong with the way the document's music hangs together, one a line: records that name an entry, a
// note, a frame, a staff or an item of a measure that is gone, entries outside of all frames, broken chains,
// flags that announce nothing.
std::string lost_records();

}  // namespace support
