#pragma once

#include <cstddef>
#include <span>

#include "platform/drawing/images.h"

struct EpsFile;

// What other programs of this machine make of picture files. Empty where one is missing or fails.

// A PICT file. Its bitmaps can be read, but neither its lines nor its texts.
platform::Image DecodePict(std::span<const std::byte> file);
// What a printer would make of the program.
platform::Image RunEps(const EpsFile& eps);
