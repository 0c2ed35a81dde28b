#include "app/dialogs/asks.h"

// The MIDI devices are missing.
std::unique_ptr<PatchDevicePopups> MakePatchDevicePopups(EDLG, int16_t, int16_t, int16_t) { return nullptr; }
