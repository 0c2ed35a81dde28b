#include "engine/store/asks.h"

// Playback, which keeps the times at which music sounds, isn't built yet.
void TimeChanged(bool, bool) {}

// Pictures cannot be selected yet.
void ReloadSelectedGraphics() {}

// The playback controls and the voicing of parts aren't built yet.
void PlaybackControls_AdjustContent() {}
bool UpdateForTimeChange(bool) { return false; }
void ResetInstrumentList() {}
void SetPartVoicingIsActive() {}

// Nothing can be played yet.
void RefreshPlaybackSettings() {}
