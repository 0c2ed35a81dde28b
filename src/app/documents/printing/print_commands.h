#pragma once

#include <cstdint>

class Document;
struct TPrintSettings;

// Prints with the tool out of the way, and tells the person of an error, which is answered too; a cancel is
// none. With `preset` no dialog is shown, and the usual printer takes the job. `flags` are PrintFlags.
int16_t DoPrintScore(Document& document, const TPrintSettings* preset, uint16_t flags);

// Tells the person that an extracted part can't be printed as parts; false when none is shown.
bool RefusesExtractedPart();
