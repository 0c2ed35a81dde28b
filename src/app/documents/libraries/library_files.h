#pragma once

#include <vector>

#include "app/dialogs/handle.h"

class ORVENAFILE;

// Libraries carry definitions from one document to another.

// Asks for the kinds and the file, and writes them from the current document.
void MakeTamsorLibrary(WindowRef parent);
// Asks for a library and adds what it holds to the current document, as one undoable step. False when
// cancelled.
bool LoadTamsorLibrary(WindowRef parent);

// The same without questions. Both tell the person what went wrong, and then leave all as it was.
bool SaveLibrary(ORVENAFILE& file, const std::vector<int16_t>& kinds);
bool LoadLibrary(const ORVENAFILE& file);
