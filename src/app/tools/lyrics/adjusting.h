#pragma once

#include <functional>

#include "app/shell/item_messages.h"
#include "app/shell/tool_messages.h"
#include "engine/score/marks/lyrics.h"

// What is done to the syllables whose handles are selected, one step each.

void ChangeSelectedSyllables(int32_t undo_name, const std::function<void(LYRDATA&)>& change);
// So many dots as a distance in the staff that has the handles.
EPOINT DotsInLyricStaff(EHPOINT dots);
// Arrows nudge, Backspace and Del delete, Clear takes the offsets away; false for other keys.
bool LyAdjust_KeyDownTask(int32_t virtual_key);
void LyAdjust_MouseClickTask(const TM_MOUSECLICK_DATA& click);

// For the selection tool, which moves the picture meanwhile.
class LyricDragHelper : public TmxDragHelper {
public:
    bool StartDrag(EHPOINT) override { return true; }
    bool EndDrag(EHPOINT start, EHPOINT end, bool moved) override;
};
