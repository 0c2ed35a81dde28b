#pragma once

#include "app/shell/tool_messages.h"

// Moving and deleting the lines behind held words: smart shapes, or without UseSmartWordExtensions lengths in
// the syllables' assignments.

// When the mode begins, and after the page was drawn.
void ShowWordExtensionHandles();
void LyWordExt_MouseClickTask(const TM_MOUSECLICK_DATA& click);
bool LyWordExt_KeyDownTask(const TM_KEYDOWN_DATA& key);
