#pragma once

#include <optional>

#include "engine/utility/files/file_object.h"
#include "platform/drawing/images.h"

// The first page of a score on disk, in the colours of the screen. The score is open only while it is drawn,
// and the current document stays current. Nothing when it can't be read; the person was told why.
std::optional<platform::Image> PictureOfFirstPage(const ORVENAFILE& file, float percent);
