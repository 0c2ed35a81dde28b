#pragma once

#include "app/shell/item_messages.h"
#include "app/tools/tuplets/tuplet_handles.h"
#include "engine/score/entries/tuplets.h"
#include "platform/windows/menus.h"

// Each is one undoable step. None adds or removes an entry: the measure may be short afterwards. That it has
// no room for its notes is told, and all stays as it was.

// Both ask for the ratio. The first answers the new tuplet's index, or -1.
int16_t NewTuplet(int32_t entry, int16_t staff, int16_t measure);
void EditTuplet(const TupSelection& tuplet);

void ResetTuplet(const TupSelection& tuplet);
void DeleteTuplet(const TupSelection& tuplet);

// Answers what was chosen; nothing is done yet.
platform::Command TP_ContextMenu(const TupSelection& tuplet, EHPOINT place);
void DoTP_ContextMenuCommand(platform::Command command, const TupSelection& tuplet);

// While the press on its handle is handled.
void DragTuplet(const TupSelection& tuplet, EHPOINT start);
void TP_DoNudge(const TupSelection& tuplet, int32_t arrow);

// The selection tool moves the picture, and this stores where it ends.
class TupletDragHelper : public TmxDragHelper {
public:
    explicit TupletDragHelper(const TupSelection& tuplet) : tuplet_(tuplet) {}
    bool StartDrag(EHPOINT) override { return true; }
    bool EndDrag(EHPOINT start, EHPOINT end, bool moved) override;

private:
    const TupSelection tuplet_;
};
