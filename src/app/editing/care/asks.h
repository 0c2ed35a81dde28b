#pragma once

// What the care of documents needs of the rooms above.

// ---- app/devices
bool AllowMultipleAudioTracks();
