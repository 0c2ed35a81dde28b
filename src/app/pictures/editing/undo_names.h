#pragma once

#include "engine/utility/texts/texts.h"

inline constexpr int32_t kUndoPictureAttributes = text_id(4700, 2), kUndoDragPicture = text_id(4700, 3),
                         kUndoDeletePicture = text_id(4700, 4), kUndoNudgePicture = text_id(4700, 5);
