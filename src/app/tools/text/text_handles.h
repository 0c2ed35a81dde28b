#pragma once

#include <vector>

#include "app/shell/item_messages.h"
#include "app/tools/text/text_assignment.h"

// Each text block on the page has a handle at the point that it hangs on. What is done to the selected ones
// is one step; no editor may be open.

// `hidden`: none shows.
void BuildTextBlockHandles(bool hidden);
SELECTIONS* FindTextHandle(const SelectionKey& key);
// That one alone.
void SelectTextHandle(const SelectionKey& key);
std::vector<TextAssignment> SelectedTexts();

// From a press on a handle until its release.
void DragSelectedTextBlocks(EHPOINT start);
void NudgeSelectedTextBlocks(int32_t arrow);
// Their blocks stay in the document.
void DeleteSelectedTextBlocks();

// For a drag that the selection tool follows.
class TextBlockDragHelper : public TmxDragHelper {
public:
    bool StartDrag(EHPOINT) override { return true; }
    bool TrackCallBack(EHPOINT total) { return total_ = total, true; }
    bool EndDrag(EHPOINT start, EHPOINT end, bool moved) override;

private:
    EHPOINT total_ = {};
};
