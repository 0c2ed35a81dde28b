#include "engine/store/options.h"

// The variables of the document's options don't exist yet: there is nothing to read into.
void UnpackGlobals() {}
