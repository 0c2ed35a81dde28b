#pragma once

#include <cstdint>
#include <set>

#include "engine/engraving/items/lines_around.h"

// The hyphens and word extensions of lyrics are smart shapes that follow from the syllables and their notes.
// Extensions that were placed by hand stay as they are. A staff of 0 means all; the calls belong inside an
// edit, store only what differs, and answer whether there was any such.

// Whether they follow each edit.
inline bool AutoUpdateSmartLyricShapes = true;

// With `force` also when they don't follow each edit.
bool UpdateHyphensAndWordExtensions(bool extensions, bool hyphens, int16_t staff, bool force);
// The same, but it looks only around some measures; layout/spacing/settled_lyrics.cpp calls it for those that
// an edit has changed, with the lyrics that had syllables there. Answers the measures whose syllables stand
// otherwise now.
std::set<int16_t> UpdateLyricLines(int16_t staff, int16_t first, int16_t last, const SungLyrics& lost = {});
bool DeleteHyphensAndWordExtensions(bool extensions, bool hyphens, int16_t staff);
// Whether the lyrics call for any, whatever the document's options say of smart shapes. Without lyrics both
// stay as they are.
void LookForHyphensAndWordExtensions(bool& extensions, bool& hyphens);
