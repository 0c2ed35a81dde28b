#pragma once

#include <optional>
#include <string>

#include "engine/playback/time/timing.h"

// What playback needs of the rooms above; for the MIDI system see midi/asks.h. Main thread only.

// ---- app/dialogs

// To be read and copied.
void ShowLongText(const std::string& title, const std::string& text);

// ---- app/mixer

// Asked after notices::playback_starts.
bool PlayCursorFollows();

// ---- app/devices

// Where a movie that plays with the music ends, from the top of the score; nothing without one.
std::optional<RTU> GetSyncedMovieEnd();

bool GetUseVirtualInstruments();
