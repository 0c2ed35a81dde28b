#include "app/mixer/transport/asks.h"

// Nothing records yet: the button for it is dim.
bool CanRecord() { return false; }
void EngageFlowtake(bool) {}

// There are no movies yet.
bool IsMovieSynced() { return false; }
void MovieGoToTime(int32_t) {}
bool SetMovieSync(bool) { return false; }
