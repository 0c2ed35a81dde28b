#pragma once

#include <memory>
#include <vector>

#include "engine/records/points.h"
#include "engine/records/rectangles.h"
#include "platform/windows/view.h"

class MusicView;

// What the view of the music needs from rooms above, which define these functions.

// ---- app/editing

// Where the selection shows on the current page, as that is drawn.
std::vector<ERECT> SelectedMusicOnPage();

// ---- the playback controls

// While a person picks where playback starts or ends, the mouse has this shape; else 0.
int16_t GetPlayCursor();
void TurnOffPlayCursor();
// Plays from the music at a place in the current view; false where there is none.
bool ClickPlay(EHPOINT place);

// The column of mixer strips that a studio view has at its left, each level with its staff.
class StaffStrips : public platform::View {
public:
    virtual double wished_width() const = 0;
    virtual void follow_view() = 0;  // it was scrolled or zoomed, or shows another kind
};
std::unique_ptr<StaffStrips> MakeStaffStrips(MusicView& view);
