#pragma once

#include "app/dialogs/handle.h"
#include "engine/records/units.h"

namespace platform {
class Canvas;
}

// The one blinking line of the text editors that the program paints itself. A new one replaces it, and it
// goes when a dialog's focus moves on. It rests while another program is in front.

// In an item with a display procedure, above what that paints; at (0, 0), and not shown yet.
void CreateCaret(ControlRef control, DUNIT width, DUNIT height);

// Shows the caret in its own way, on a view's overlay, say. It destroys the caret before it goes itself.
class CaretPoser {
public:
    virtual void PoseCaretOn() = 0;
    virtual void PoseCaretOff() = 0;

protected:
    ~CaretPoser() = default;
};
void CreateCaret(CaretPoser& poser);

// Without a caret these do nothing. One that is shown or moved is lit at once, so it is seen while typing.
void ShowCaret();
void SetCaretPos(DUNIT left, DUNIT top);
void DestroyCaret();

// For the items themselves; the caret of another one is left alone.
void DrawCaret(ControlRef control, platform::Canvas& canvas);
void ForgetCaret(ControlRef control);
