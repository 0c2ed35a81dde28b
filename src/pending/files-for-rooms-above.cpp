#include "engine/files/asks.h"
#include "engine/utility/files/file_object.h"

// Movies aren't built yet: no file is known as one.
bool CanOpenMovie(const ORVENAFILE&) { return false; }
