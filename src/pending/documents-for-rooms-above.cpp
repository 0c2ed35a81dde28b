#include "app/documents/asks.h"

// Playback isn't built yet: a new document has no instruments and no settings for recording.
void InitPlaybackOfNewDocument() {}
