#include "app/mixer/transport/asks.h"

// There are no movies yet.
bool IsMovieSynced() { return false; }
void MovieGoToTime(int32_t) {}
bool SetMovieSync(bool) { return false; }
