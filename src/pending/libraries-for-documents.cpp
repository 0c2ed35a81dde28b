#include "engine/libraries/definitions/asks.h"

// The dialogs of libraries aren't built yet: a definition that is in use stays, without a word.
FateOfUses AskWhatBecomesOfUses(platform::Window*, int16_t, int32_t) { return {}; }
void TellElementIsUsedInShape() {}
