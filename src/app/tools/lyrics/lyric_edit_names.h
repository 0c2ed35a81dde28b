#pragma once

#include "engine/utility/texts/texts.h"

// The undo names of what is done to lyrics.
inline constexpr int32_t kUndoLyricOptions = text_id(2900, 1), kUndoAssignSyllables = text_id(2900, 2),
                         kUndoTypeSyllable = text_id(2900, 3), kUndoDragSyllables = text_id(2900, 4),
                         kUndoDragExtensions = text_id(2900, 5), kUndoCloneLyric = text_id(2900, 6),
                         kUndoAdjustBaselines = text_id(2900, 7), kUndoDragBaseline = text_id(2900, 8),
                         kUndoShiftLyric = text_id(2900, 9), kUndoDeleteSyllables = text_id(2900, 10),
                         kUndoDeleteExtension = text_id(2900, 11), kUndoClearSyllables = text_id(2900, 12),
                         kUndoNudgeSyllables = text_id(2900, 13), kUndoNudgeExtensions = text_id(2900, 14),
                         kUndoPasteWords = text_id(2900, 15), kUndoLyricLines = text_id(2900, 17);
