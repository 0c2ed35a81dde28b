#pragma once

#include <cstdint>

#include "engine/records/folder_kinds.h"

// Opens a document that came with the program in the desktop's program for it. Its name, its folder within
// that of the program (0: none) and what is told when it can't be opened (0: nothing) are texts by number.
bool LaunchAndOpenDocument(int32_t name, int32_t folder, int32_t failure, EFOLDER kind);

bool ShowQuickStartVideo();
inline bool showQuickStartVideo = true;  // a stored setting: whether the Help menu offers it
