#pragma once

#include <vector>

#include "platform/files/files.h"

// In front of the files of a request, which have whole paths: they are printed instead of opened.
inline constexpr const char* kPrintRequest = "--print";

// Files that come from outside: the command line, a second start, a drop. They are opened from the event
// loop, once no dialog, menu or drag is in the way. One that is open already comes to the front.
void RequestOpening(const std::vector<platform::FilePath>& files);

// What follows the start-up, from the event loop: recovery copies are offered, the files are opened, and when
// that leaves nothing to work on, the start-up action of the settings is done. A program that was started
// only to print ends after that, and saves no settings.
void BeginWork(const std::vector<platform::FilePath>& files);
