#pragma once

#include <cstdint>

// ---- app/mixer: the playback controls, which a movie that goes with the music drives. They show when they
// were hidden; false when there are none.

bool PlayOrPauseMusic();
bool GoToMusicAt(int32_t milliseconds);  // from the top of the score
// Moves the movie to where they stand.
void MovieWindowResync();
