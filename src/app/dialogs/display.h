#pragma once

#include <cstdint>
#include <functional>
#include <memory>

#include "app/dialogs/handle.h"
#include "app/dialogs/messages.h"
#include "engine/records/points.h"
#include "engine/records/rectangles.h"

namespace platform {
class Canvas;
class View;
struct Rect;
}  // namespace platform

// Items that the program paints, and where it answers the mouse and the keys: "drawn" in a dialog's file.

// Gets the messages of its item. Places are within the item. What it doesn't handle it answers with
// DefCntlProc.
using DisplayProcedure = intptr_t (*)(ControlRef control, unsigned message, intptr_t wParam, intptr_t lParam,
                                      void* data);

enum ECNTL_CLASSID : int16_t { kDisplayWindow = 0, kToolPaletteWindow = 1, kTableWindow = 2 };

// Hands an item over to a procedure, which gets WM_CREATE at once; answers the item. An item of another kind
// stays as it is.
ControlRef CreateDlgDisplayWnd(EDLG dialog, int16_t item, DisplayProcedure procedure, void* data,
                               ECNTL_CLASSID class_id = kDisplayWindow);

// The same for an item that only shows something. It is painted on the dialog's background, from (0, 0) on,
// and a click on it comes to the dialog as WM_LBUTTONDOWN.
using UserItemProcedure = std::function<void(platform::Canvas& canvas, const EHRECT& rect)>;
void SetDialogUserItemProc(EDLG dialog, int16_t item, UserItemProcedure paint);

// The same for an item that is a view, and gets no messages.
void SetDlgItemView(EDLG dialog, int16_t item, std::unique_ptr<platform::View> view, bool takes_focus);

// For the layer, before these items go: their procedures get MC_PRE_DESTROY and WM_DESTROY, once, and nothing
// afterwards. `silent`: not even those, since their data are gone.
enum class Farewell : uint8_t { told, silent };
void end_displays(EDLG dialog, int16_t first, int16_t last, Farewell farewell = Farewell::told);

EHRECT device_rect(const platform::Rect& rect);

// White paper below the painting; 0 to everything else.
intptr_t DefCntlProc(ControlRef control, unsigned message, intptr_t wParam, intptr_t lParam);

intptr_t SendCntlMessage(ControlRef control, unsigned message, intptr_t wParam, intptr_t lParam);
intptr_t SendDlgItemMessage(EDLG dialog, int16_t item, unsigned message, intptr_t wParam, intptr_t lParam);

// Where a WM_PAINT or WM_ERASEBKGND paints, from the item's top left corner.
inline platform::Canvas& paint_canvas(intptr_t lParam) {
    return *reinterpret_cast<platform::Canvas*>(lParam);
}

// The place in a mouse message.
void GET_WM_MOUSE_PNT(intptr_t wParam, intptr_t lParam, EHPOINT* point);

// From a WM_LBUTTONDOWN on, the item gets every movement as WM_MOUSEMOVE until the button is up. `held` says
// whether it holds the mouse; `previous` who had it.
bool TmxCntlCaptureMouse(ControlRef control, ControlRef* previous, bool* held);
bool TmxCntlReleaseMouse(ControlRef previous, bool* held);

// The item's own size, from (0, 0) on; false when there is no item.
bool GetCntlClientRect(ControlRef control, EHRECT& rect);

// Has the item, or a part of it, painted anew, soon; at once with UpdateControl and RedrawControl.
void InvalidateCntlRect(ControlRef control, const EHRECT* part, bool erase);
void UpdateControl(ControlRef control);
void RedrawControl(ControlRef control, bool erase);
void UpdateDlgControl(EDLG dialog, int16_t item, bool erase, bool now);
inline void FlushDlgItem(EDLG dialog, int16_t item) { UpdateDlgControl(dialog, item, false, true); }
