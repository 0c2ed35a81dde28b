#include "app/documents/asks.h"
#include "app/shell/document_asks.h"

// Playback isn't built yet: a new document has no instruments and no settings for recording.
void InitPlaybackOfNewDocument() {}

// There are no plug-ins yet.
void TellPlugInsOfClosing(int16_t) {}
