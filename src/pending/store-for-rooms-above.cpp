#include "engine/store/asks.h"

// The documents' windows, which show that there is something to save, aren't built yet.
void OrvenaDocumentDirtyFlagChanged(int16_t, EDIRTYFLAG) {}

// Playback, which keeps the times at which music sounds, isn't built yet.
void TimeChanged(bool, bool) {}

// The message bar, the tools and the pictures' selection aren't built yet: nobody looks on.
std::shared_ptr<void> KeepMessageBar() { return {}; }
void ShowInMessageBar(const std::string&) {}
void ReloadSelectedGraphics() {}

// Windows, menus and playback aren't built yet: nothing shows the document.
void RecalcMeasureScrollMax() {}
void RecalcPageScrollMax() {}
void PlaybackControls_AdjustContent() {}
bool UpdateForTimeChange(bool) { return false; }
void ResetInstrumentList() {}
void SetPartVoicingIsActive() {}
void ShowCurrentPart(int16_t) {}

// Nothing can be played yet, and there is no message bar.
void RefreshPlaybackSettings() {}
void HardResetMessage() {}
