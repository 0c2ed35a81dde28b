#include "engine/store/asks.h"

// Playback, which keeps the times at which music sounds, isn't built yet.
void TimeChanged(bool, bool) {}

// The message bar, the tools and the pictures' selection aren't built yet: nobody looks on.
std::shared_ptr<void> KeepMessageBar() { return {}; }
void ShowInMessageBar(const std::string&) {}
void ReloadSelectedGraphics() {}

// The playback controls and the voicing of parts aren't built yet.
void PlaybackControls_AdjustContent() {}
bool UpdateForTimeChange(bool) { return false; }
void ResetInstrumentList() {}
void SetPartVoicingIsActive() {}

// Nothing can be played yet, and there is no message bar.
void RefreshPlaybackSettings() {}
void HardResetMessage() {}
