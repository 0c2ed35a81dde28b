#pragma once

#include <cstdint>

#include "platform/geometry.h"

// Places of windows that outlive the program.

// Where the first document's window opens, on the screen: as the front one stood when the settings were
// saved. Empty when that one filled the area of the documents, or when the area doesn't hold it any more.
platform::Rect GetDefaultDocWindowPosition();

// Windows that keep their places themselves, whether or not the settings are saved.
enum KeptWindow : int16_t { kPageMarginsWindow = 2001, kMovieWindow = 2002 };
void SaveWinPos(KeptWindow window, const platform::Rect& frame);
// False, and the frame as it was, when none is stored.
bool LoadWinPos(KeptWindow window, platform::Rect& frame);
