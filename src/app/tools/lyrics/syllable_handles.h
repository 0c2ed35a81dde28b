#pragma once

#include "app/tools/lyrics/current_lyric.h"
#include "app/tools/note_parts/part_records.h"
#include "app/tools/note_parts/switches.h"

// The syllables of one entry at a time have handles in the selection table: at their text, or at the end of
// their word extensions.

// From now on that entry's; 0: none.
void ShowLyricHandlesOf(int16_t staff, int16_t measure, int32_t entry);
// After the page was drawn. What was selected stays so.
void RebuildLyricHandles();
// Those of the entry at a click, if it has syllables.
void ShowLyricHandlesAt(EHPOINT place, bool nearest);

// Adds a record for each syllable in sight, and for each entry's alignment.
void LY_BuildHandles(DO_SEL_LYRICS which);
SELECTIONS* LyricSel_Find(int32_t entry, LyricName lyric);

inline LyricName LyricSel_GetName(const SELECTIONS& record) {
    return {record.tag, record.data[kLyricNumberWord]};
}
inline const LYRIC_SEL_AUX_INFO& LyricSel_GetInfo(const SELECTIONS& record) {
    return std::any_cast<const LYRIC_SEL_AUX_INFO&>(record.aux);
}
