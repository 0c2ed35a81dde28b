#pragma once

#include "app/dialogs/handle.h"

// All answer whether they were confirmed; the settings are changed then.

// The smallest note value, tuplets and syncopations.
bool QuantSettingsDialog(WindowRef parent);
// For MIDI data that are pasted.
bool TranscribeMidiFromClipboardDlg(WindowRef parent);

// In this edition these two ask nothing. The first switches the reading of tempo on.
bool TranscribeMidiToNewFileDlg(WindowRef parent);
inline bool MidiFileTypeDialog(WindowRef) { return true; }
