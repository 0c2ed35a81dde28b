#pragma once

#include "engine/files/conversion/old_tie_options.h"
#include "engine/records/tie_options.h"

// Whether old ties keep the form that they were drawn with, or get one that follows from their length.
enum TieConversion : int16_t { kTiesKeepTheirForm = 0, kTiesFollowLength = 1 };
inline TieConversion gTieConversionType = kTiesKeepTheirForm;

// Takes them out of the records that had room for them.
TIE_GLOBALS_37 ExtractTieGlobals37();
// Makes the document's tie options of them.
void Convert380_TieGlobals(const TIE_GLOBALS_37& old);
