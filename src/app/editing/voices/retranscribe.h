#pragma once

struct TMXREGION;

// The notes of the region's measures are written down anew, from how they were played and as the settings of
// transcription are now. Inside the caller's edit; false when the person cancelled.
[[nodiscard]] bool retranscribe(const TMXREGION& region);
