#include "app/settings/staves/asks.h"

// The dialogs that listen to MIDI are missing: no note is heard.
std::optional<int16_t> ListenForNoteChannel(WindowRef, int16_t) { return {}; }
