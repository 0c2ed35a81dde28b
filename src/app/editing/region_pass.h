#pragma once

#include <cstdint>

struct LayerSwap;
struct MMMem;
struct TMXREGION;

// Carries out what a MMMem says, measure by measure, in the layers that are shown. False when the person
// cancelled.

// First all is transcribed anew. Then its entry action, or else beaming to lyrics, converting mirrors,
// implode and explode; then spacing, and last the layers change places. Inside the caller's Edit.
[[nodiscard]] bool MMEditEdit(const TMXREGION& region, const MMMem& what, const LayerSwap* swap = nullptr);

// Clears its kinds of items; the entries go too when its entry action is active, and rests take their time
// unless the gap is to be closed. One undoable step, or a piece of the caller's.
[[nodiscard]] bool MMEditErase(const TMXREGION& region, const MMMem& what, int32_t undo_name,
                               bool close_gap = false);
