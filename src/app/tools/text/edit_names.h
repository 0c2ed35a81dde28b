#pragma once

#include "engine/utility/texts/texts.h"

// The undo names of what is done to texts.
inline constexpr int32_t kUndoCreateText = text_id(3700, 1), kUndoEditText = text_id(3700, 2),
                         kUndoDragText = text_id(3700, 3), kUndoDeleteText = text_id(3700, 4),
                         kUndoNudgeText = text_id(3700, 5), kUndoWordWrap = text_id(3700, 7),
                         kUndoTextFont = text_id(3700, 8), kUndoTextSize = text_id(3700, 9),
                         kUndoTextStyle = text_id(3700, 10), kUndoClearText = text_id(3700, 14),
                         kUndoTyping = text_id(3700, 15), kUndoTextInsert = text_id(3700, 17),
                         kUndoJustification = text_id(3700, 18), kUndoTextAlignment = text_id(3700, 21),
                         kUndoCutText = text_id(3700, 26), kUndoPasteText = text_id(3700, 27),
                         kUndoSaveText = text_id(3700, 28);
