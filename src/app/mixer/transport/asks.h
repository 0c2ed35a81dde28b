#pragma once

#include <cstdint>

// What the playback controls and their dialogs need of the rooms above.

// ---- app/midi

// Records what a person plays, until she ends it: from the controls' current measure on, or from the cell
// that a tool has pointed to.
void EngageFlowtake(bool from_controls);

// ---- app/devices

// Whether a movie goes with the music. Its times are ms from the top of the score.
bool IsMovieSynced();
void MovieGoToTime(int32_t time);
// Answers whether it was on.
bool SetMovieSync(bool on);
