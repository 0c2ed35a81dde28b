#pragma once

#include <cstdint>

#include "engine/records/entry_flags.h"
#include "engine/records/units.h"

class TGRAF;
struct TMXREGION;

// Rests that the program adds carry a mark in `flags2`, by which they are found again.
inline constexpr uint16_t kPadRest = kSplitFillRest;  // fills a measure up
inline constexpr uint16_t kPasteRest = kFillRest;     // holds a place while music is pasted

// ---- In a frame whose positions are known; an empty one starts at `start`. The rests can have any length:
// see ReduceEntries.

// A lone whole rest stands for its measure, however long that is.
bool IsWholeMeasureRest(const TGRAF& frame);
// Before the entry with this index, or at the end (-1).
void AddTgrafRests(TGRAF& frame, ODU duration, uint16_t mark, int16_t index = -1, ODU start = 0);
// Its open tuplets are filled, and it lasts as long as the second voice.
void CompleteFirstVoice(TGRAF& frame, uint16_t mark);
// Up to a position; whether there was room.
bool PadTgrafWithRests(TGRAF& frame, ODU end, uint16_t mark, ODU start = 0);
// Deletes the rests at the end that have one of the marks, and nothing that hangs on them.
void StripPadRests(TGRAF& frame, uint16_t marks);

// ---- In the score; all answer whether something changed

// The current layer. An empty measure stays empty: it shows a rest by itself.
bool FillMeasureWithRests(int16_t staff, int16_t measure);
// All measures that have music, as one undoable step; false also when the user cancels. For a paste also
// empty ones that come before music of their staff.
bool PadRegionWithRests(const TMXREGION& region, bool for_paste);
// The same without a paste; false only when the user cancels.
[[nodiscard]] bool FillRegionWithRests(const TMXREGION& region);
bool StripRegionPadRests(const TMXREGION& region, uint16_t marks);
