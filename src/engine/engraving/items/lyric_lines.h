#pragma once

#include <cstdint>
#include <vector>

// The hyphens and word extensions of lyrics are smart shapes that follow from the syllables and their notes.
// Extensions that were placed by hand stay as they are. A staff of 0 means all; the calls belong inside an
// edit, store only what differs, and answer whether there was any such.

// Whether they follow each edit.
inline bool AutoUpdateSmartLyricShapes = true;

// With `force` also when they don't follow each edit.
bool UpdateHyphensAndWordExtensions(bool extensions, bool hyphens, int16_t staff, bool force);
// After the notes or syllables of some measures have changed: the same, but it looks only around those.
void UpdateLyricLines(const std::vector<int16_t>& staves, int16_t first, int16_t last);
bool DeleteHyphensAndWordExtensions(bool extensions, bool hyphens, int16_t staff);
// Whether the lyrics call for any, whatever the document's options say of smart shapes. Without lyrics both
// stay as they are.
void LookForHyphensAndWordExtensions(bool& extensions, bool& hyphens);
