// What engine/graphics asks of engine/files, which isn't built yet: no file can be read or written.

#include "engine/graphics/asks.h"
#include "engine/utility/errors.h"

int32_t read_file_header(ORVENAFILE&) { return kFileNotRead; }
int32_t write_file_header(ORVENAFILE&, uint32_t) { return kFileNotWritten; }
