#include "engine/files/asks.h"

// Placed pictures and movies aren't built yet: no file is known as one.
EFILE_TYPE IdentifyGraphicFile(const ORVENAFILE&, std::string_view) { return kUnknownFile; }
bool CanOpenMovie(const ORVENAFILE&) { return false; }
