#include "engine/store/asks.h"

// The layout, which marks what has to be laid out again, isn't built yet.
void NoteLayoutChange(LayoutChange, int16_t, int32_t, int32_t, int16_t) {}

// The documents' windows, which show that there is something to save, aren't built yet.
void OrvenaDocumentDirtyFlagChanged(int16_t, EDIRTYFLAG) {}
