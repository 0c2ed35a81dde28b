#pragma once

#include <cstdint>

// At an interval, a copy of every open document is saved: into the auto-save folder when one is chosen, else
// beside the document. The documents stay as changed as they were.

// Turns it on, with an interval in ticks; 0 turns it off.
void SetupAutoBackup(int32_t interval, bool now);
// Stops the timer; with `disable` the setting goes off too. Answers the setting.
bool ClearAutoBackup(bool disable);
bool GetDoAutoBackup();
int32_t GetAutoSaveInterval();

// Pauses nest. A backup that falls due in one is made when the last has ended.
void PauseAutoBackup(bool pause);

class StPauseAutoBackup {
public:
    StPauseAutoBackup() { PauseAutoBackup(true); }
    ~StPauseAutoBackup() { PauseAutoBackup(false); }
    StPauseAutoBackup(const StPauseAutoBackup&) = delete;
    StPauseAutoBackup& operator=(const StPauseAutoBackup&) = delete;
};
