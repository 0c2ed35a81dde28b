#include "engine/text/asks.h"

// PostScript isn't written yet.
bool BeginTextObject(const FORMATTED_TEXT_BLOCK&, OVPU, OVPU) { return false; }
void EndTextObject() {}
