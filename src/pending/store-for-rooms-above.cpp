#include "engine/store/asks.h"

// The layout, which marks what has to be laid out again, isn't built yet.
void NoteLayoutChange(LayoutChange, int16_t, int32_t, int32_t, int16_t) {}

// The documents' windows, which show that there is something to save, aren't built yet.
void OrvenaDocumentDirtyFlagChanged(int16_t, EDIRTYFLAG) {}

// Playback, which keeps the times at which music sounds, isn't built yet.
void TimeChanged(bool, bool) {}

// Expressions can't be read yet: any may change the tempo.
bool HasTimedExpression(int32_t) { return true; }

// The layout, which knows what spacing options make sense, isn't built yet: they stay as they were read.
void CompleteLayoutOptions(LAYOUT_OPTIONS&) {}
