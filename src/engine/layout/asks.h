#pragma once

#include <cstdint>

// ---- app/shell

// Asks for the music to be drawn anew in all windows that show it.
void NewUpdateMusicView(uint16_t flags);
