#pragma once

#include <cstdint>

// Delete what fretboards are defined by. When the document uses it, the person is asked first. False: it is
// kept, or there is none.

bool AskToDeleteInstrument(uint16_t number);
bool AskToDeleteFretStyle(uint16_t number, uint16_t replacement);
