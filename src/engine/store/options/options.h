#pragma once

#include <cstddef>
#include <cstdint>

// The options of the current document lie in variables (option_variables.h) while it is current, and in its
// records. These calls bring one up to the other.

// After options were changed. Undoing the step reads them again.
void PackGlobals();
// When a document is left or saved: nothing to undo, and nothing new to save.
void PackGlobalsUnlogged();
// Those without a record take the values of a new document.
void UnpackGlobals();
void ResetGlobals();

// The options that each part of the score has for itself.
void PackPartGlobals();
void UnpackPartGlobals();
void ResetPartGlobals();
// Whose they are: an StCurrentPart leaves them in use.
int16_t PartOfOptions();

// Fills the buffer from the records that begin with inci 0. Answers how many bytes there were; without any
// the buffer stays as it is.
size_t UnpackOtherBank(uint16_t cmper, int16_t tag, void* buffer, size_t length);
