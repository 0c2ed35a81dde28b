#pragma once

#include <cstdint>

#include "engine/utility/errors.h"

class ORVENAFILE;
class RecordIntake;

// Reads a document of the first releases into the current one. Such a file has a header of its own, then
// sections of whole blocks of 512 bytes: other records, details, entries; then two texts. Nothing is
// compressed, and nothing says in which byte order the file is: it shows by the sizes of the sections.
//
// `skip_flags` are those for ConvertOldFile. The file object learns its byte order.
ORVENA_ERROR ReadOldestDocument(ORVENAFILE& file, uint8_t& skip_flags);
