#include "app/dialogs/timers.h"

#include "app/dialogs/asks.h"
#include "app/dialogs/dialog.h"
#include "engine/records/rounding.h"
#include "platform/windows/windows.h"

namespace {

void fire(platform::Window& window, int16_t id) {
    if (IsTamsorDialog(&window))
        SendWndMessage(&window, WM_TIMER, id, 0);
    else if (window.is_document())
        SendTimerToTool(id);
    else
        window.stop_timer();
}

}  // namespace

int16_t SetTimer(WindowRef window, int16_t id, uint32_t milliseconds) {
    const int interval = saturated<int32_t>(int64_t(milliseconds));
    return window && window->start_timer(interval, [window, id] { fire(*window, id); }) ? id : int16_t(0);
}

bool KillTimer(WindowRef window, int16_t) { return window && window->stop_timer(); }
