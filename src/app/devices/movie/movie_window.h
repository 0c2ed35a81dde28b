#pragma once

#include <cstdint>

#include "app/dialogs/handle.h"
#include "platform/files/files.h"

// The window of the film that belongs to the front document, which can go with the music: each follows the
// other. No command of this edition opens it. Without the window, or without a film in it, nothing here does
// anything. Times of the music are ms from the top of the score.

void ShowMovieWindow(bool show);
bool IsMovieWindowVisible();
EDLG GetMovieEDLG();  // null while there is none

// The current document's film from now on.
void SetMovieFile(const FSSpec& path);

bool GetMovieSync();
bool SetMovieSync(bool on);  // answers whether it was on
// Whether there is a film that goes with the music.
bool DoSync();

void MovieGoToTime(int32_t time);
int32_t GetMovieTime(bool& playing);
