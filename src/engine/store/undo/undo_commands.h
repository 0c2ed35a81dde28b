#pragma once

#include <cstdint>
#include <string>

// The commands Undo and Redo, and the texts of their menu items.

// Both bring the document to where it stood just before a step, whichever way that is. 0 stands for the last
// step that was done, or for one more than the next that can be redone. False while an edit is open, and when
// there is nothing to undo or redo.
bool TamsorUndo(uint32_t step = 0);
bool TamsorRedo(uint32_t step = 0);

// The item's text. False when it names no step: then there is none, or the item is disabled.
bool GetUndoString(std::string& text, bool disabled = false);
bool GetRedoString(std::string& text, bool disabled = false);

// Shows in the message bar which step is undone or redone.
void BuildMessageBarUndoString(const std::string& step_name, bool redoing);

// After an edit was taken back.
void RefreshAfterCancel();
