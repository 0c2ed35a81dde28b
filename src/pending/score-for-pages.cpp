#include "engine/score/pages.h"

// Pages can't be read yet.
bool PAGESPEC::LoadPageSpec(int16_t) { return false; }
