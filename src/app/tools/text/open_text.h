#pragma once

#include <functional>

#include "app/shell/tool_messages.h"
#include "app/tools/selection.h"

class EDIT_TEXT_BLOCK_SESSION;

// The one text block that is edited where it stands. Meanwhile the page is without it, and the editor shows
// it.

// False, and nothing changes, when it or its block is missing or another field won't give up the keys.
bool OpenEditText(const SelectionKey& key);
// From the second press of a double click on: a drag gives the new block a frame. It hangs on the nearest
// measure if asked to, else on the page.
void CreateAndEditText(const TM_MOUSECLICK_DATA& click, bool in_measure);

bool IsTextOpen();
bool IsTextBeingEdited(const SelectionKey& key);
// Calls `use` at the editor's scaling and answers what it does; false without an editor.
bool WithOpenText(const std::function<bool(EDIT_TEXT_BLOCK_SESSION&)>& use);

// After the page was drawn, scrolled or turned: the editor follows its block, or closes.
void PlaceOpenText();
// Stores it, without a step of its own; it stays open.
void SaveEditText();
// Stores it: all since it was made or opened is one step. An emptied block is deleted. Answers whether the
// block was new and is gone again.
bool CloseEditText();

// One step that changes the records of selected blocks: of the editor if one is open, else of the document.
void ChangeTextBlocks(int32_t undo_name, const std::function<void()>& change);
