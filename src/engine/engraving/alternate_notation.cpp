#include "engine/engraving/placing.h"

// Staves show their notes as they are written; slashes and rhythms don't take their place yet.
void SetupAlternateNotation(LTGRAF&, int16_t, int16_t, int16_t, const STAFFRANGELIST&, const TIMESIG&) {}
