#pragma once

#include "engine/records/region.h"

struct MIDIACTION;

// Edits of how a selected region is played. They run inside the caller's Edit; one that answers false was
// cancelled, and the caller lets its Edit go without ending it.

[[nodiscard]] bool EditMidi(const TMXREGION& region, const MIDIACTION& action);
// Deletes the events of the action's kind; notes are played as they are written, with the document's
// velocity.
[[nodiscard]] bool ClearMidi(const TMXREGION& region, const MIDIACTION& action);
// Puts the data of the action's kind also where the region's copy would stand. Notes take that of the notes
// at the same time. Tempos aren't copied.
void CopyMidi(const TMXREGION& region, const TMXMUSICPOINT& destination, const MIDIACTION& action);
