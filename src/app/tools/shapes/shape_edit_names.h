#pragma once

#include "engine/utility/texts/texts.h"

inline constexpr int32_t kUndoNameEditShape = text_id(4200, 1), kUndoNameDeleteShape = text_id(4200, 2),
                         kUndoNameAddShape = text_id(4200, 3), kUndoNameNudgeShape = text_id(4200, 4),
                         kUndoNameMoveShapes = text_id(4200, 9), kUndoNameShapeDirection = text_id(4200, 10),
                         kUndoNameResetShape = text_id(4600, 63);
inline constexpr int32_t kUndoNameDragExtensionShape = text_id(4200, 11),
                         kUndoNameNudgeExtensionShape = text_id(4200, 12),
                         kUndoNameResetExtensionShape = text_id(2900, 18);
