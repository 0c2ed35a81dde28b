#pragma once

#include "engine/utility/errors.h"

class ORVENAFILE;
class OrvenaFileHeader;

// Documents as text that people and other machines can read. Records, entries and texts stand in sections, a
// record a line: its two-character code, its numbers, then its values. Linked parts and pictures aren't in
// it.
//
//     ^others
//     ^Pp(1) 2304 3168 0 0 0 0

// Reads such a file, open and of either form, into the current document as it lies there. The header tells
// its versions. Files of first releases have the older form, which today's program opens; nothing opens the
// current one. `lost_records` is set when the file ends before its texts do.
ORVENA_ERROR ReadOXF(ORVENAFILE& file, OrvenaFileHeader& header, bool current_form, bool& lost_records);

// Writes the current document, whose options are packed, in the current form into a file that is open for
// writing; with `texts_only` nothing but its texts.
ORVENA_ERROR WriteOXF(ORVENAFILE& file, bool report_progress, bool texts_only);
