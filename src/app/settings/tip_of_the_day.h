#pragma once

#include <cstdint>

// Stored settings: whether a tip is shown at the start, and where the next one begins in the file of tips.
inline bool ShowTipsOnStartup = true;
inline int32_t TipFilePosition = 0;
