#include "engine/utility/abort.h"

#include "platform/event.h"
#include "platform/event_loop.h"

using platform::Event;
using platform::EventKind;

bool abortEDIT(uint16_t flags) {
    constexpr uint32_t kPause = 12;  // ticks
    static uint32_t next = 0;
    if (!(flags & (kAbortByClick | kAbortByKeys)) || TickCount() < next) return false;
    next = TickCount() + kPause;
    bool aborted = false;
    platform::run_waiting([&](const Event& event) {
        const bool stops = event.key == platform::kEscapeKey || (event.command() && event.character == '.');
        if (event.kind == EventKind::mouse_down && flags & kAbortByClick) aborted = true;
        if (event.kind == EventKind::key_down && flags & kAbortByKeys && stops) aborted = true;
        return true;
    });
    return aborted;
}
