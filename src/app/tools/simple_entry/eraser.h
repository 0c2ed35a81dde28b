#pragma once

class EditedFrame;
struct MouseTarget;

// Takes away the accidental, dots, tuplet or tie under the mouse, else the note, else the entry in whose
// column it is; and saves the frame. False when nothing went.
bool EraseAt(EditedFrame& frame, const MouseTarget& target);
